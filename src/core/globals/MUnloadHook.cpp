#include "core/globals/MUnloadHook.h"

#include "core/ShieldEntry.h"
#include "core/threading/MLock.h"

namespace {

// Neither has a destructor: other globals may hold a hook.
constinit MLock g_HooksLock;
constinit MUnloadHook* g_FirstHook GUARDED_BY(g_HooksLock) = nullptr;

}  // namespace

MUnloadHook::MUnloadHook(std::function<void()> work) : m_work(std::move(work)) {
  const MLockGuard guard(&g_HooksLock);
  m_next = g_FirstHook;
  g_FirstHook = this;
}

MUnloadHook::~MUnloadHook() {
  const MLockGuard guard(&g_HooksLock);
  MUnloadHook** link = &g_FirstHook;
  while (*link != this) link = &(*link)->m_next;
  *link = m_next;
}

void MUnloadHook::RunAll() {
  const MLockGuard guard(&g_HooksLock);
  for (MUnloadHook* hook = g_FirstHook; hook; hook = hook->m_next) ShieldEntry("MUnloadHook", hook->m_work);
}
