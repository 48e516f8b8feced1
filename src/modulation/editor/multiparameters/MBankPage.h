// The page of a multiparameter's window for the mode "Banks": a column for each bank, with its buttons and the value
// that it holds for each target.
#pragma once

#include "gui/controls/MContainer.h"
#include "modulation/editor/MModulationEditor.h"
#include "modulation/editor/targets/MTargetPanel.h"

class MScroller;

// Its number is lit as far as the multiparameter's value is near it.
class MBankColumn final : public MContainer {
 public:
  MBankColumn(MControl* parentControl, const MString& number);

  uint8_t GetHighlight() const { return m_highlight; }
  void SetHighlight(uint8_t level);

 private:
  class Label;

  Label& m_label;
  uint8_t m_highlight = 0;
};

class MBankPage final : public MContainer {
 public:
  using TargetPanel = MTargetPanel<MMultiParameterParameter>;

  MBankPage(MControl* parentControl, const MString& pageName, MModulationEditor& editor,
            MMultiParameter& multiParameter, TargetPanel& targets);

  // Follows the targets and the number of banks. Actualise only fetches the values.
  void Refresh();
  void Actualise() override;

 private:
  void AddCommands(MLayout& row);
  void AddColumn(MLayout& row, int32_t bank);
  void ShowBankPosition();

  void OnSaveBank(int32_t bank);
  void ShowProcessMenu(int32_t bank, MControl& button);
  void OnSort(bool descending);
  void OnAutoGain();

  MModulationEditor& m_editor;
  MMultiParameter& m_multiParameter;
  TargetPanel& m_targets;
  MBindings m_bankCount{&m_editor.plugin.processingLock, [this] { m_editor.RefreshCaptions(); }};
  MBindings m_values{&m_multiParameter.GetLock()};

  MScroller* m_scroller = nullptr;
  std::vector<MBankColumn*> m_columns;
  std::vector<int32_t> m_parameters;  // of the targets for which the columns have a value
};
