// The editor that every effect has: a control for each of its parameters, in groups and columns as the records ask, and
// room for whatever the effect builds itself. Records that are meant for it go into a second panel of this kind, the
// window "Advanced settings".
#pragma once

#include <map>

#include "gui/controls/MPanel.h"
#include "plugin/effect/MPluginParameter.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MLayoutGrid;
class MLayoutSwitch;
class MPluginHost;
class MPluginParameters;
class MScroller;

struct MOnPluginParameterChangeParams {
  MEventProcessor* processor = nullptr;
  MPluginParameters* panel = nullptr;
  MObject* sender = nullptr;
  int32_t index = 0;
};

class MPluginParameters : public MPanel {
 public:
  MPluginParameters(MControl* parentControl, const MString& panelName, bool framed = Unframed, bool scrollable = false);
  ~MPluginParameters() override;

  // Builds the controls, and lets the effect build its own. The host must live until Clear, or another one, or null.
  void SetPlugin(MPluginHost* host, bool advanced = false);
  // Closes the effect's editor too. Answers whether the focus was among the controls.
  bool Clear();

  // Shows the value as it is now, and tells nobody.
  void UpdateParameter(int32_t index);
  // The same for all of them, and for what is enabled.
  void Actualise() override;
  void Realign() override;

  // Posted for every edit.
  MEvent<MOnPluginParameterChangeParams> parameterChangeEvent;

 protected:
  // The user has edited the parameter, here or in the effect's own editor.
  virtual void OnParameterChanged(int32_t /*index*/) {}

 private:
  // A switch in a caption: a group's own, or one of those that follow it.
  struct CaptionSwitch {
    MCaptionButton* button;
    MControl* group;
    int32_t index;
  };
  // Where the next control goes.
  struct Cursor {
    MControl* container;
    MLayoutGrid* grid = nullptr;
    MLayout* band = nullptr;    // of groups side by side
    MControl* group = nullptr;  // the latest
  };

  MPluginParameter& GetRecord(int32_t index) const;
  const MParameterLook::Variant& GetVariant(int32_t index) const;
  bool IsShown(int32_t index) const;
  std::vector<int32_t> GetOrder() const;

  void BuildAreas();
  void BuildControls();
  void StartGrid(Cursor& cursor, int32_t columns);
  void AddGroup(Cursor& cursor, int32_t index);
  void AddCaptionSwitch(MControl& group, int32_t index, const MString& buttonName, const MContentDataRef& content);
  void AddButton(MLayoutGrid& grid, int32_t index);
  void AddAdvancedWindow();

  void ShowCaptionSwitches();
  void OnEdited(int32_t index, MObject* sender);
  void OnListNotify(MOnItemParams<int32_t>* params);

  MPluginHost* m_host = nullptr;
  MPluginParameters* m_main = this;  // of the advanced window: the panel that it belongs to
  bool m_isAdvanced = false;
  MValueControlKind m_kind = MValueControlKind::Knob;
  std::unique_ptr<MBindings> m_bindings;

  MScroller* m_scroller = nullptr;
  MControl* m_fillContainer;
  MLayoutSwitch* m_pages;
  MControl* m_target = nullptr;  // that container, or the scroller's
  MControl* m_parameterArea = nullptr;
  MControl* m_userArea = nullptr;  // the effect's

  std::map<int32_t, MControl*> m_controls;
  std::vector<CaptionSwitch> m_captionSwitches;
  std::unique_ptr<MPluginParameters> m_advanced;
};

// The panel in a plug-in's editor: the host hears of every edit.
class PluginParametersExt final : public MPluginParameters {
 public:
  PluginParametersExt(MControl* parentControl, const MString& panelName, MPluginHost& host);

 private:
  void OnParameterChanged(int32_t index) override;

  MPluginHost& m_effectHost;
};
