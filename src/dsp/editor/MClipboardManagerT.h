// Carries the settings of one object through the clipboard: the small sibling of a preset manager. Its owner is a
// window, whose caption gets the buttons:
//
//   MClipboardManagerT<Band> m_clipboard{band, lock, "EqBand"};
//   m_clipboard.AttachButtons(*this);
//   m_clipboard.changedEvent.Connect(this, [this] { ... });
//
// The object has `Store(const MXMLExchange&)`. The lock is held only while it is copied. Window thread.
#pragma once

#include "core/MException.h"
#include "core/threading/MLock.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/system/clipboard.h"
#include "io/xml/MXMLExchange.h"

template <class T>
class MClipboardManagerT : public MEventTarget {
 public:
  // The name is that of the clipboard's format and of the XML element. The lock may be null.
  MClipboardManagerT(T& object, MSynchronizer* lock, const MString& name)
      : m_object(object), m_lock(lock), m_name(name) {}

  void AttachButtons(MControl& owner) {
    owner.AddCaptionButton("copy", MStdIcon::ClipboardCopy).clickEvent.Connect(this, [this] { OnCopy(); });
    MCaptionButton& paste = owner.AddCaptionButton("paste", MStdIcon::ClipboardPaste);
    paste.clickEvent.Connect(this, [this] { OnPaste(); });
    paste.separated = true;
  }

  void OnCopy() {
    MXMLItem item(m_name);
    Read().Store({true, &item});
    SaveXMLItemToClipboard(RegisterClipboardFormatByName(m_name), item);
  }

  // Does nothing when the clipboard holds something else.
  void OnPaste() {
    MXMLItem item;
    try {
      LoadXMLItemFromClipboard(RegisterClipboardFormatByName(m_name), item);
    } catch (const MException&) {
      return;
    }
    T pasted = Read();
    pasted.Store({false, &item});
    Write(pasted);
  }

  MEvent<MOnNotifyParams> changedEvent;  // posted when the object has got other settings

 private:
  T Read() const {
    const MLockGuard guard(m_lock);
    return m_object;
  }
  void Write(const T& settings) {
    {
      const MLockGuard guard(m_lock);
      m_object = settings;
    }
    changedEvent.Post(&g_EventProcessor, {nullptr, this});
  }

  T& m_object;
  MSynchronizer* const m_lock;
  const MString m_name;
};
