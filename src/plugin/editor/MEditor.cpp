#include "plugin/editor/MEditor.h"

#include "core/ShieldEntry.h"
#include "gui/controls/MWindowData.h"
#include "gui/controls/controlLists.h"
#include "gui/system/MWindowProc.h"
#include "gui/system/MWindows.h"
#include "platform/windows/windows.h"

MAudioPlugin::MEditor::MEditor(MAudioPlugin& plugin, const MString& editorName)
    : MControl(nullptr, editorName), m_plugin(plugin) {
  flags.mainWindow = true;
  g_HandEvent.Connect(this, &MEditor::OnHand);
  flags.autoSaveState = flags.closeOnEscape = flags.closeOnFocusLoss = false;
}

// --- Contents

void MAudioPlugin::MEditor::Create() {
  LoadTabletMode();
  CreateWindow(nullptr, "", {.hostFlag = 1});
  SetCaptionButtons(MCaptionHelp);
  CreateEditorContents();
  PrepareEditor();
  m_connection.KeepSizes();
  m_plugin.editor = &m_connection;
  m_plugin.hostedEditor = &m_connection;
}

void MAudioPlugin::MEditor::Destroy() {
  Detach();
  m_plugin.editor = nullptr;
  m_plugin.hostedEditor = nullptr;
  flags.realized = false;
  ClearContents();
}

void MAudioPlugin::MEditor::RebuildEditor() {
  CloseOwnedWindows();
  flags.realized = false;
  ClearContents();
  CreateEditorContents();
  PrepareEditor();
  m_connection.KeepSizes();
  if (!IsOpened()) return;
  m_plugin.SetEditorOpened(true);  // the effect's new controls have not heard it
  Actualise();
  TellHostOfSize();
}

void MAudioPlugin::MEditor::ClearContents() {
  DestroyEditorContents();
  DeleteChildren();
  ClearCaptionButtons();
}

void MAudioPlugin::MEditor::PrepareEditor() {
  SetMinClientSize(m_plugin.defaultEditorWidth, m_plugin.defaultEditorHeight);
  minimalSizeX = minimalSizeY = sizeX = sizeY = 0;
  MWindowSize& size = GetWindowData().size;
  int32_t wanted[2], zoom[] = {size.GetZoom().width, size.GetZoom().height};
  m_plugin.GetDefaultSize(wanted, zoom);
  size.Choose({{wanted[0], wanted[1]}, {zoom[0], zoom[1]}});
  flags.minimalSizeComputed = false;
  LayoutWindow();
}

void MAudioPlugin::MEditor::Actualise() {
  refreshEvent.Raise({nullptr, this});
  Relayout();
}

void MAudioPlugin::MEditor::OnTimer() {
  if (!IsOpened()) return;
  const auto isButtonHeld = [] { return g_Windows->GetWindowSystem().GetMouseKeyState() & MModifierButtons; };
  // A window that went while the button was held has not heard of its release.
  if (m_edits && !isButtonHeld()) SetHandOn(false);
  // Once a second: hosts tell nobody that their window is on another monitor, and some place it after it was opened.
  const bool isTimeToLook = GetTickCount64() % 1000 < kTickMs;
  if (isTimeToLook && GetWindowData().size.IsOutdated() && !isButtonHeld()) UpdateMinimalSize();
  ShieldEntry("MAudioEffectPluginToAudioPluginAdapter::ProcessUpdate", [&] { m_plugin.ProcessUpdate(); });
  tickEvent.Raise({nullptr, this});
  TellHostOfSize();  // contents that need more room take it without a word
}

// What the user's hand changes is one edit of each parameter, whichever editor of the module it is on. Controls tell
// the host while they move; it hears here of whatever else has come of it.
void MAudioPlugin::MEditor::SetHandOn(bool isHandOn) {
  if (!IsOpened() || m_edits.has_value() == isHandOn) return;
  if (isHandOn) {
    m_edits.emplace(m_plugin, nullptr);
  } else {
    m_edits.reset();
  }
  if (m_plugin.hostAdapter) m_plugin.hostAdapter->HoldEdits(isHandOn);
}

// --- In the host's window

void MAudioPlugin::MEditor::Attach(HWND host) {
  m_hostWindow = host;
  m_sizeOfHost = GetSize();
  AttachToHostWindow(host);
  m_plugin.SetEditorOpened(true);
  m_plugin.StartEditorUpdates();
  Actualise();
  OpenWindow();
  SetTimer(kTickMs);
  m_connection.KeepSizes();
}

void MAudioPlugin::MEditor::Detach() {
  if (!IsOpened()) return;
  KillTimer();
  SetHandOn(false);
  m_plugin.SetEditorOpened(false);
  m_plugin.StopEditorUpdates();
  hostClosedEvent.Raise({nullptr, this});
  // The other windows come back with the editor.
  ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) {
    const bool isPopup = owned.flags.inputWhileInactive;
    if (isPopup) owned.CloseTree();
  });
  HideWindow();
  AttachToHostWindow(m_hostWindow = 0);
}

void MAudioPlugin::MEditor::CloseOwnedWindows() {
  ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) { owned.CloseTree(); });
}

// --- Size

void MAudioPlugin::MEditor::TakeHostSize(MSize size) {
  m_sizeOfHost = size;
  TakeSize({std::max(size.width, minimalSizeX), std::max(size.height, minimalSizeY)});
  g_Windows->GetWindowSystem().SetWindowSize(*this, GetSize());  // some hosts make ours as small as their own
  TellHostOfSize();
}

void MAudioPlugin::MEditor::TakeSize(MSize size) {
  m_isTakingSize = true;
  SetSize(size);
  m_isTakingSize = false;
}

// The user drags the corner: the host is asked first, and the editor grows with its window.
void MAudioPlugin::MEditor::OnWindowResized(MSize oldSize, MSize newSize) {
  if (m_isTakingSize) return;
  if (!flags.dragging || !IsOpened()) return TellHostOfSize();
  TakeSize(oldSize);
  const int32_t widthAndHeight[] = {newSize.width, newSize.height};
  if (m_plugin.hostAdapter) m_plugin.hostAdapter->ChangeEditorSize(widthAndHeight);
}

void MAudioPlugin::MEditor::TellHostOfSize() {
  m_connection.KeepSizes();
  if (!IsOpened() || GetSize() == m_sizeOfHost) return;
  m_sizeOfHost = GetSize();
  const int32_t widthAndHeight[] = {m_sizeOfHost.width, m_sizeOfHost.height};
  if (m_plugin.hostAdapter) m_plugin.hostAdapter->ChangeEditorSize(widthAndHeight);
}

void MAudioPlugin::MEditor::ResizeHostWindow() {
  if (m_hostWindow) ::ResizeHostWindow(m_hostWindow, GetWidth() + 1, GetHeight() + 1);
}

// --- Configuration

void MAudioPlugin::MEditor::SetDefaultSizeToCurrent() {
  const auto& [size, zoom] = GetWindowData().size.GetChoice();
  const int32_t widthAndHeight[] = {size.width, size.height}, zoomXAndY[] = {zoom.width, zoom.height};
  m_plugin.SetDefaultSize(widthAndHeight, zoomXAndY);
}

void MAudioPlugin::MEditor::LoadTabletMode() {
  g_TabletMode = MLocale::ParseInt64(GetConfigurationAttribute("TabletMode", g_TabletMode ? "1" : "0"), 10) != 0;
}

void MAudioPlugin::MEditor::SaveTabletMode() { SetConfigurationAttribute("TabletMode", g_TabletMode ? "1" : "0"); }
