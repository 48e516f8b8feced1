// A pop-up menu: a list box that is a window of its own, opens at the mouse pointer and closes with the user's choice.
//
//   MMenu menu;
//   menu.AddEntry(Translate("Copy"), MStdIcon::ClipboardCopy, kCopy);
//   menu.AddEntry(Translate("Paste"), MStdIcon::ClipboardPaste, kPaste).enabled = canPaste;
//   menu.ShowModal(this);
//   switch (menu.GetResultValue()) ...
//
// Show returns at once; the owner then keeps the menu and reads the result in a handler of its `closeEvent`. A menu
// that is too long for the screen gets more columns. Window thread only.
#pragma once

#include "widgets/lists/MListBoxT.h"
#include "widgets/menus/MMenuItem.h"

class MMenuBar;

extern template class MListBoxT<MMenuItem>;

class MMenu : public MListBoxT<MMenuItem> {
 public:
  static constexpr int32_t kNothingChosen = -1;

  explicit MMenu(MControl* ownerControl = nullptr, const MString& menuName = {});
  ~MMenu() override;

  // --- Entries; see MMenuItem

  MMenuItem& AddEntry(MContentDataRef content, int32_t value);
  MMenuItem& AddEntry(const MString& text, MMenuItem::Icon icon, int32_t value);
  MMenuItem& AddEntry(const MString& title, const MString& description, MMenuItem::Icon icon, int32_t value);
  // An entry with a new, empty submenu.
  MMenu& AddSubmenu(const MString& text, MMenuItem::Icon icon = MMenuItem::kNoIcon);
  void AddSeparator();

  // --- Showing

  // Ok when an entry with a value other than kNothingChosen was chosen, else Cancel.
  MModalValue ShowModal(MControl* ownerControl) override;
  void Show(MControl* ownerControl) override;
  // For a menu bar, which hears of the end through MSystemEvent::MenuClosed and then hides the menu.
  void ShowAt(MPoint screenPoint, MMenuBar& bar);
  void HideWithSubmenus();

  // Choices in submenus are answered by the menu that was shown.
  int32_t GetResultValue() const { return m_resultValue; }
  MMenuItem* GetChosenItem() const { return m_chosenItem; }

  MMenu* GetOpenSubmenu() const { return m_openSubmenu; }
  MMenu& GetRootMenu();

  // --- MControl

  // Every sub-element "item" adds an entry, and its own items make a submenu.
  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  void AdaptSize() override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;

 protected:
  void PaintItemContent(MDrawer& drawer, const MContentDataRef& content, MRect rect, int32_t index) override;
  void SelectItemByUser(const MSystemEvent& event, int32_t index) override;

 private:
  int32_t GetMarkerColumnWidth() const;
  void PrepareToShow(MControl* styleSource, MPoint screenPoint);
  void OnSelectionChanged(MOnNotifyParams* params);
  void OpenItemSubmenu();
  void OpenSubmenu(MMenu* submenu);
  bool OnMenuKey(const MSystemEvent& event);
  void LeaveToTheLeft(const MSystemEvent& event);
  void LeaveToTheRight(const MSystemEvent& event);
  void OnActivationLost(const MControl* nextWindow);
  void ExecuteCurrent();
  void Cancel();
  void CloseMenu(MModalValue code);

  MMenuItem* m_chosenItem = nullptr;
  int32_t m_resultValue = kNothingChosen;
  bool m_hasMarkerColumn = false;  // for the arrows of entries with a submenu
  bool m_scrolls = false;          // too large for the screen even in columns
  bool m_isUp = false;

  // The chain of menus that are on the screen together. None owns another through these.
  MMenu* m_parentMenu = nullptr;
  MMenu* m_openSubmenu = nullptr;
  MMenuBar* m_menuBar = nullptr;
};

// A menu whose entries are all of one class that derives from MMenuItem.
template <class Item>
class MMenuT : public MMenu {
 public:
  using MMenu::MMenu;

  Item* GetChosenItem() const { return dynamic_cast<Item*>(MMenu::GetChosenItem()); }
};
