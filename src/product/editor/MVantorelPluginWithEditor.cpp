/*
 * Creates and removes the editor on the window thread, after making sure that the window manager
 * runs, and puts off the plug-in's end while a dialog still stands in its code. Deletion takes the
 * editor off the screen and asks LeaveEditor whether the code is free. Then it either destroys the
 * plug-in or puts it on a list that each later deletion goes through again. Destroy runs the
 * destructor and frees the memory, since a destroying operator delete has to do both itself.
 */
#include "product/editor/MVantorelPluginWithEditor.h"

#include <mutex>
#include <vector>

#include "core/ShieldEntry.h"
#include "core/text/Translate.h"
#include "graphs/InstallGraphs.h"
#include "gui/style/MStyle.h"
#include "gui/system/ShowWarningMessage.h"
#include "gui/system/windowManagerThread.h"
#include "platform/windows/windowThread.h"
#include "plugin/module/MWindowsModule.h"
#include "plugin/module/library.h"
#include "presets/editor/swatchPresetBar.h"
#include "product/editor/MCustomEditor.h"
#include "styles/userSettings.h"
#include "widgets/InstallWidgets.h"

MVantorelPluginWithEditor::MVantorelPluginWithEditor() = default;

MVantorelPluginWithEditor::~MVantorelPluginWithEditor() {
  presetSwitch.SetStepper({});
  DestroyEditor();
}

void MVantorelPluginWithEditor::operator delete(MVantorelPluginWithEditor* plugin, std::destroying_delete_t) {
  static constinit std::mutex mutex;
  static std::vector<MVantorelPluginWithEditor*> heldUp;  // by a dialog of one that the host still has

  plugin->presetSwitch.SetStepper({});  // which loads into all of the plug-in
  // Its dialogs can be waited for only from outside the window thread.
  const bool isFree = plugin->LeaveEditor();
  if (isFree) {
    plugin->Destroy();
  } else {
    plugin->m_module.emplace();  // the host interface's own use ends now
    RunOnWindowThread([&] { plugin->hostAdapter = nullptr; });
  }
  const std::lock_guard lock(mutex);
  // The plug-in of this call joins the list only after this pass, so it isn't tried twice in one
  // deletion.
  std::erase_if(heldUp, [](MVantorelPluginWithEditor* earlier) {
    const bool isFreeNow = earlier->LeaveEditor();
    if (isFreeNow) earlier->Destroy();
    return isFreeNow;
  });
  if (!isFree) heldUp.push_back(plugin);
}

void MVantorelPluginWithEditor::Destroy() {
  // The class's operator new asks for memory without naming an alignment, so only the default one
  // is guaranteed.
  static_assert(alignof(MVantorelPluginWithEditor) <= __STDCPP_DEFAULT_NEW_ALIGNMENT__);
  const auto destroy = [this] { this->~MVantorelPluginWithEditor(); };
  // Where there is no window thread to run it, the destructor runs on the calling thread.
  if (!RunOnWindowThread(destroy)) destroy();
  ::operator delete(this);
}

bool MVantorelPluginWithEditor::InitializeMWindows() {
  auto& module = static_cast<MWindowsModule&>(*g_Module);
  bool hasDisplay = false;
  const auto makeStyle = [&] {
    hasDisplay = true;
    module.deleteWindowManager = StopWindowManager;
    InstallWidgets();
    InstallSwatchPresetBar();
    InstallGraphs();
    return CreateUserStyle(module.GetDataPath());
  };
  if (StartWindowManager(&module, makeStyle)) return true;
  // makeStyle sets hasDisplay as its first step, so a failure before it was called returns false
  // without a message, and a later one shows the warning.
  if (hasDisplay) {
    ShowWarningMessage(
        Translate("Could not load required resources. The software hasn't been installed correctly. Please reinstall "
                  "the software and contact our support if it won't help."));
  }
  return false;
}

bool MVantorelPluginWithEditor::CreateEditor() {
  return ShieldEntry("MAudioPlugin::CreateEditor", false, [&] {
    return !editor && InitializeMWindows() && RunOnWindowThread([&] { CreateEditorControl(); });
  });
}

void MVantorelPluginWithEditor::CreateEditorControl() {
  g_CloseWindowsOnFocusLoss = true;
  auto control = std::make_unique<MCustomEditor>(*this, g_Module->name);
  try {
    control->Create();
  } catch (...) {
    control->Destroy();
    throw;
  }
  // Stored only after Create has succeeded, so a failed attempt leaves no half-built editor in the
  // member.
  m_editorControl = std::move(control);
}

bool MVantorelPluginWithEditor::LeaveEditor() {
  return ShieldEntry("MAudioPlugin::LeaveEditor", true, [&] {
    if (!m_editorControl) return true;
    RunOnWindowThread([&] { m_editorControl->Detach(); });
    return LeaveModalLoops(*m_editorControl);
  });
}

void MVantorelPluginWithEditor::DestroyEditor() {
  if (!m_editorControl) return;
  ShieldEntry("MAudioPlugin::DestroyEditor", [&] {
    LeaveEditor();
    RunOnWindowThread([&] {
      m_editorControl->Destroy();
      m_editorControl.reset();
    });
  });
  // The process is ending, and the window manager has gone first: without it no control can be deleted.
  static_cast<void>(m_editorControl.release());
  // CreateEditor refuses while this is set, so it has to be cleared before an editor can be
  // created again.
  editor = nullptr;
}
