// The product's editor, and the steps that a user takes in the windows of modulators and multiparameters alike.
#pragma once

#include "support/ProductEditorTest.h"
#include "support/windows/choosing.h"
#include "support/windows/typing.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/lists/MListBox.h"
#include "widgets/values/valueControls.h"

// Collects the steps shared by the tests of both kinds of window. The helpers work through
// controls, so a test also goes the way from the click to the plug-in, while Modulator and
// MultiParameter give the records to compare with.
class ModulationEditorTest : public ProductEditorTest {
 protected:
  MLFO& Modulator(int32_t index = 0) { return plugin.modulation.modulators[index]; }
  MMultiParameter& MultiParameter(int32_t index = 0) { return plugin.modulation.multiParameters[index]; }

  // Beside the controls that stand on a button.
  Spot Face(const MString& button) { return {Find(Editor(), button), Find(Editor(), button).GetWidth() / 2, 8}; }
  // The reference is good only until the window is closed.
  MControl& OpenWindowOf(const MString& button) {
    Click(Face(button));
    return TopWindow();
  }

  void AnswerSelector(const MString& parameter) {
    // Call this before the click that opens the selector. The lambda runs later, so it keeps a
    // copy of the name and not the reference.
    WhenModal([=, this](MControl& selector) {
      Click(RowSpot(*FindAll<MStringListBox>(selector).at(0), parameter));
      Click(FindByText(selector, "Ok"));
    });
  }
  void Choose(MControl& switcher, const MString& choice) {
    Click(switcher);
    ChooseFromMenu(*this, {choice});
  }
  // Makes the first target the output gain, and ticks it.
  void TargetOutputGain(MControl& window) {
    // The row can be ticked only once the selector has put the output gain into the list.
    AnswerSelector("Output gain");
    Click(Find(window, "Target/Parameter"));
    Click(CheckBoxSpot(Find<MStringListBox>(window, "List"), "Output gain"));
  }
  void SetInterval(MControl& window, const MString& from, const MString& to) {
    // The mode comes first, so that the two texts are entered as the ends of the interval.
    Choose(Find(window, "RangeMode"), "Interval");
    TypeValue(*this, Find(window, "ParameterSettings/Value"), from);
    TypeValue(*this, Find(window, "ParameterSettings/MaxValue"), to);
  }
  void AddTarget(MControl& window, const MString& parameter) {
    AnswerSelector(parameter);
    Click(Find(window, "List/add"));
  }

  int32_t OutputGainIndex() { return plugin.FindParameterByID("Output gain"); }
  MString OutputGain() { return plugin.GetParameterValueName(OutputGainIndex()); }
};
