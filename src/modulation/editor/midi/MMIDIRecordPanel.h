// A panel of the MIDI settings: the list of the controllers or of the note controllers, and the settings of the
// selected one. This is what both have; the window adds the rest to GetSource and GetValues.
#pragma once

#include <bitset>

#include "gui/controls/MPanel.h"
#include "modulation/midi/MMIDIControl.h"
#include "widgets/lists/MListBox.h"
#include "widgets/values/MBindings.h"

class MButton;

class MMIDIRecordPanel final : public MPanel {
 public:
  using Records = std::function<MMIDIRecord&(int32_t index)>;

  MMIDIRecordPanel(MControl* parentControl, const MString& panelName, const MString& listName, MModulationOwner& owner,
                   Records records);

  // The groups "MIDI" and "Values", each with a grid.
  MControl& GetSource() const { return *m_source; }
  MControl& GetValues() const { return *m_values; }
  // A slider for a place in the range of the selected record's parameter.
  MControlValue& AddPlace(const MString& controlName, MPluginParameter MMIDIRecord::*place, double defaultPlace);
  // For the selected record's settings; they are refreshed with the panel.
  MBindings bindings;

  int32_t GetSelected() const { return m_selected; }
  void Select(int32_t index, bool learn);
  // Whether the record learns what has come. It goes on with that until another one is selected.
  bool Learn(int32_t index);

  void Actualise() override;

 private:
  void ShowList();
  void OnChooseParameter();

  MModulationOwner& m_owner;
  Records m_records;
  int32_t m_selected = 0;
  int32_t m_parameter = 0;  // of the selected record
  std::bitset<MMIDIControl::kCount> m_learning;
  std::bitset<MMIDIControl::kCount> m_learned;  // those of them that have received something

  MStringListBox* m_list = nullptr;
  MButton* m_parameterButton = nullptr;
  MCaptionButton* m_learnButton = nullptr;
  MControl* m_source = nullptr;
  MControl* m_values = nullptr;
  std::vector<MControl*> m_places;
};

// The switch "Learn" in a panel's caption.
MCaptionButton& AddLearnSwitch(MControl& panel);
