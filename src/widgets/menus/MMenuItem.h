// An entry of a pop-up menu: what it shows, the value that the menu answers for it, and perhaps a submenu.
// It belongs to the menu it is added to.
#pragma once

#include <memory>
#include <optional>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "widgets/lists/MListBoxItem.h"

class MMenu;

class MMenuItem : public MObject, public MListBoxItemBaseWithFeatures {
 public:
  using Icon = std::optional<MStdIcon>;
  static constexpr std::nullopt_t kNoIcon = std::nullopt;

  // The content as it is, without a column for icons.
  MMenuItem(MContentDataRef content, int32_t itemValue);
  // The texts of these three are markup. The bitmap must outlive the entry.
  MMenuItem(const MString& text, Icon icon, int32_t itemValue);
  MMenuItem(const MString& title, const MString& description, Icon icon, int32_t itemValue);
  MMenuItem(const MString& text, const MBitmap* bitmap, int32_t itemValue);
  ~MMenuItem() override;

  int32_t value;
  bool isSeparator = false;  // a line between groups of entries
  MUserData userData;
  // Posted when the entry is chosen, with the entry as its sender.
  MEvent<MOnNotifyParams> notifyEvent;

  MContentDataRef GetContent() const { return m_content; }

  // An entry with a submenu opens it, and can't be chosen itself.
  MMenu* GetSubmenu() const { return m_submenu; }
  MMenu& SetSubmenu(std::unique_ptr<MMenu> submenu);
  void SetSubmenu(MMenu* borrowed);  // it must outlive the entry

 private:
  MContentDataRef m_content;
  MMenu* m_submenu = nullptr;
  std::unique_ptr<MMenu> m_ownedSubmenu;
};

// An entry that is nothing but its text, which is shown as it stands. The drop-down of a combo edit is made of them.
class MTextMenuItem : public MMenuItem {
 public:
  explicit MTextMenuItem(const MString& itemText) : MMenuItem(itemText, 0), text(itemText) {}

  MString text;
};
