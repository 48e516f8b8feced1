// A row of tabs. Each may have a page, which shows while its tab is selected. The tabs either share the width equally,
// or are as wide as their contents and scroll, with a button at each end and a menu of all of them.
//
//   auto& tabs = window.AddLayout<MLayoutTop>().Add<MTabSet>("tabs", MTabSet::FitAllButtons);
//   auto& pages = window.AddLayout<MLayoutSwitch>();
//   tabs.AddTab(Translate("Normal"), &pages.Add<MContainer>("Normal"));
//   tabs.AddTab(Translate("Follower"), &pages.Add<MContainer>("Follower"));
//   tabs.SetSelection(&m_mode);
#pragma once

#include <memory>
#include <vector>

#include "gui/content/MContentDataRef.h"
#include "widgets/MWeakControl.h"
#include "widgets/tabs/MChoiceStrip.h"

class MButton;
class MMenu;

class MTabSet : public MChoiceStrip {
 public:
  enum Fit : bool { Scrolling = false, FitAllButtons = true };

  MTabSet(MControl* parent, const MString& name, bool fitAllButtons = Scrolling);
  ~MTabSet() override;

  // The page stays its parent's. A width of 0 stands for that of the content. The content is drawn as it is: in fitted
  // tabs a text looks best with MContentDataRef::kCentered.
  void AddTab(MContentDataRef content, MControl* page = nullptr, int32_t width = 0);
  void SetFitAllButtons(bool fit);
  void EnsureTabVisible(int32_t index);

  int32_t GetItemCount() const override { return static_cast<int32_t>(m_tabs.size()); }
  MRect GetItemRect(int32_t index) const override { return GetTabRect(index); }
  // In own coordinates. Neighbours overlap, and a tab may lie outside the area.
  MRect GetTabArea() const { return clientRect; }
  MRect GetTabRect(int32_t index) const;
  MRect GetTabContentRect(const MRect& tab) const;
  int32_t TabIndexAt(int32_t x, int32_t y) const { return ItemIndexAt(x, y); }

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  uint8_t GetStretchDirections() override { return m_fitsAll ? MStretchNone : MStretchBoth; }
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  bool IsFramedWhenFocused() override { return true; }
  // Shows the page of the selected tab, and hides the others.
  void Actualise() override;
  void FillHelp(MXMLItem& help) override;
  // The shortcuts of the page that shows work while the tab set has the focus.
  bool PreprocessEvent(MControl* child, const MSystemEvent& event) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;

 protected:
  virtual void PaintTabContent(MDrawer& drawer, int32_t index, const MRect& rect);
  virtual void ShowTabMenu();

 private:
  struct Tab {
    MContentDataRef content;
    MWeakControl page;
    int32_t width;  // of the content
    bool isWidthFixed;
  };
  // What a tab has beside its content.
  struct Margins {
    int32_t left;
    int32_t right;
    int32_t overlap;

    int32_t Both() const { return left + right; }
    int32_t Step() const { return left + right - overlap; }
  };

  Margins GetMargins() const;
  MControl* GetSelectedPage() const;
  void OnSelectionChange() override;
  void ShowSelectedPage();
  MButton& AddScrollButton(MLayout& side, const MString& buttonName, MStdIcon icon, void (MTabSet::*scroll)());
  void UpdateScrollButtons();
  void OnScrollLeft();
  void OnScrollRight();
  void OnMenuItemChosen();
  void PaintTab(MDrawer& drawer, int32_t index);

  std::vector<Tab> m_tabs;
  bool m_fitsAll;
  int32_t m_scrollOffset = 0;  // pixels to the left
  bool m_isActualising = false;
  MButton& m_leftButton;
  MButton& m_rightButton;
  std::unique_ptr<MMenu> m_menu;
};
