// A row or a column of equal cells of which one is selected: a switch among a few alternatives. The cells are added
// one by one, or are the choices of a value, which then follows the selection.
//
//   auto& view = panel.Add<MSelector>("ViewType");
//   for (const char* name : {"Normal", "1/3 oct", "1 oct"}) view.AddItem(Translate(name));
//   view.SetSelection(&settings.viewType);
#pragma once

#include <vector>

#include "gui/content/MControlValue.h"
#include "widgets/tabs/MChoiceStrip.h"

class MSelector : public MChoiceStrip {
 public:
  MSelector(MControl* parent, const MString& name, MValueHolder value = {});
  ~MSelector() override;

  bool vertical = false;
  bool gradientHighlight = false;  // the selected cell is filled, not only tinted
  bool alwaysTinted = false;       // as it is anyway while it has the focus

  void AddItem(const MContentDataRef& content);
  // Replaces all cells by the choices of the value, which may be missing.
  void SetValue(MValueHolder value);
  MValue* GetValue() const { return m_value.Get(); }

  int32_t GetItemCount() const override { return static_cast<int32_t>(m_items.size()); }
  // Empty for a cell that isn't there.
  MRect GetItemRect(int32_t index) const override;

  MSize GetMinimalContentSize() override;
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  // Takes the selection from the value.
  void Actualise() override;
  MStdCursor GetCursorAt(int32_t, int32_t, MCursor**) override { return MStdCursor::Link; }

 private:
  void OnSelectionChange() override;

  std::vector<MContentDataRef> m_items;
  MValueHolder m_value;
};
