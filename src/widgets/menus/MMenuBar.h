// A row of entries, each of which opens a pop-up menu below itself or, without one, acts as a button. Once a menu is
// open, the mouse and the arrow keys go from one menu to the next. It is the XML element "menubar".
#pragma once

#include "gui/controls/MControl.h"
#include "widgets/menus/MMenuItem.h"

class MMenu;

struct MOnMenuParams {
  MEventProcessor* processor = nullptr;
  MObject* sender = nullptr;
  MMenu* menu = nullptr;    // null when an entry of the bar itself was clicked
  MObject* item = nullptr;  // the MMenuItem that was chosen, or that MMenuBar::Item
};

class MMenuBar : public MControl {
 public:
  class Item : public MObject {
   public:
    Item(MContentDataRef content, std::unique_ptr<MMenu> menu);
    // The menu may be null, and may be deleted before the entry.
    explicit Item(MContentDataRef content, MMenu* borrowedMenu = nullptr);
    ~Item() override;

    bool enabled = true;
    MUserData userData;
    MEvent<MOnNotifyParams> notifyEvent;  // posted when an entry without a menu is clicked

    const MContentDataRef& GetContent() const { return m_content; }
    MMenu* GetMenu() const { return m_menu; }

   private:
    friend class MMenuBar;
    class ItemCorrector;

    MContentDataRef m_content;
    MMenu* m_menu;
    bool m_ownsMenu = false;
    MSize m_size;
  };

  MMenuBar(MControl* parentControl, const MString& barName);
  ~MMenuBar() override;

  MEvent<MOnMenuParams> menuEvent;  // posted

  Item& AddItem(std::unique_ptr<Item> item);
  const MOwnedList<Item>& GetItems() const { return m_items; }

  // The highlighted entry, -1 for none. While a menu is open, that of the new entry takes its place.
  int32_t GetCurrent() const { return m_current; }
  void SetCurrent(int32_t index);

  MRect GetItemRect(int32_t index) const;
  int32_t ItemAt(int32_t x, int32_t y) const;  // -1 for none

  // --- MControl

  // Every sub-element "item" adds an entry, and its own items make the menu.
  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;

 protected:
  virtual void PaintItem(MDrawer& drawer, int32_t index, const MRect& rect);

 private:
  void ComputeItemSizes(int32_t height);
  MRect GetTextRect(MRect itemRect) const;
  void PaintEntry(MDrawer& drawer, int32_t index);
  MMenu* GetCurrentMenu() const;
  void OpenItemMenu();
  int32_t ItemUnder(const MSystemEvent& event) const;
  void OnPress(const MSystemEvent& event);
  bool OnKey(const MSystemEvent& event);
  void OnMenuClosed(MMenu* menu, MModalValue code);

  MOwnedList<Item> m_items;
  int32_t m_current = -1;
  bool m_menuMode = false;  // the current entry's menu is meant to be open
};
