// The seven bands as a table: a row for each, with its switch, its filter type and sliders for its main settings.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "dsp/editor/equalizer/MBandEditor.h"
#include "product/editor/MCollapsiblePanel.h"

class MBandsPanel final : public MCollapsiblePanel {
 public:
  // The band editor may go before the panel, once no more events are delivered to it.
  MBandsPanel(MControl* parentControl, const MString& panelName, MBandEditor<OmbrellProcessor>& editor);
  ~MBandsPanel() override;

 private:
  class Row;

  void AddCommand(const char* title, const char* help, const std::function<void()>& command);
  void ChangeAll(const std::function<void(OmbrellProcessor&)>& change);

  MBandEditor<OmbrellProcessor>& m_editor;
  std::vector<std::unique_ptr<Row>> m_rows;
};
