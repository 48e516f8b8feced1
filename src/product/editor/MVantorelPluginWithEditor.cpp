#include "product/editor/MVantorelPluginWithEditor.h"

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
  static_assert(alignof(MVantorelPluginWithEditor) <= __STDCPP_DEFAULT_NEW_ALIGNMENT__);
  plugin->presetSwitch.SetStepper({});  // which loads into all of the plug-in
  // Its dialogs can be waited for only from outside the window thread.
  plugin->DestroyEditor();
  const auto destroy = [plugin] { plugin->~MVantorelPluginWithEditor(); };
  if (!RunOnWindowThread(destroy)) destroy();
  ::operator delete(plugin);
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
  m_editorControl = std::move(control);
}

void MVantorelPluginWithEditor::DestroyEditor() {
  if (!m_editorControl) return;
  ShieldEntry("MAudioPlugin::DestroyEditor", [&] {
    RunOnWindowThread([&] { m_editorControl->Detach(); });
    LeaveModalLoops(*m_editorControl);
    RunOnWindowThread([&] {
      m_editorControl->Destroy();
      m_editorControl.reset();
    });
  });
  // The process is ending, and the window manager has gone first: without it no control can be deleted.
  static_cast<void>(m_editorControl.release());
  editor = nullptr;
}
