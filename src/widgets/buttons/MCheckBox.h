// A box that is off, on or grayed, to the left of its content. A click or Enter toggles it and posts its changeEvent.
//
//   column.Add<MCheckBox>("loop", Translate("Loop"), &settings.loop, [this] { OnLoopChanged(); });
//   if (column.Add<MCheckBox>("all", Translate("All"), true).IsChecked()) ...
#pragma once

#include <array>
#include <functional>
#include <vector>

#include "gui/content/MControlContent.h"
#include "gui/style/faces.h"
#include "values/MValueRef.h"

class MCheckBoxGroup;

// A state, or the variable that holds it: a byte with the values of MCheckBoxState, or a flag, which is never grayed.
struct MCheckStateRef : MValueRef<uint8_t> {
  using MValueRef::MValueRef;
  MCheckStateRef(MCheckBoxState state) : MValueRef(static_cast<uint8_t>(state)) {}
  template <std::same_as<bool> Flag>
  MCheckStateRef(Flag* flag) : MValueRef(reinterpret_cast<uint8_t*>(flag)), isFlag(flag != nullptr) {}

  bool isFlag = false;
};

class MCheckBox : public MControlContent, public MCheckBoxFace {
 public:
  // Stands for one state in place of the style's picture, and must outlive the box.
  struct Image {
    const MBitmap* bitmap = nullptr;
    uint8_t opacity = 255;
  };

  // A variable must outlive the box.
  MCheckBox(MControl* parent, const MString& name, MContentDataRef content = "", const MCheckStateRef& state = {},
            std::function<void()> onChange = {});
  ~MCheckBox() override;

  bool threeState = false;           // a click goes from off to on to grayed
  std::array<Image, 3> stateImages;  // in the order of MCheckBoxState

  MCheckBoxState GetState() const;
  bool IsChecked() const { return GetState() == MCheckBoxState::On; }
  // Takes a state, or another variable; posts nothing. In a group, every change turns this box on and the others off.
  void BindState(const MCheckStateRef& state);
  void SetChecked(bool checked) { BindState(checked); }
  // What a click does.
  void Toggle();

  // Throws for what is no state.
  Image GetStateImage(MCheckBoxState state) const;

  Look GetCheckBoxLook() const override;
  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  int32_t ComputePlasticSize(MPlasticGiven given, int32_t extent) override;
  void AdjustClientRect(MRect& client, MRect& inner) override;
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t, int32_t, MCursor**) override { return MStdCursor::Link; }
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  friend class MCheckBoxGroup;

  uint8_t ClampState(int32_t state) const;
  int32_t GetBoxWidth() const;

  MBoundVariable<uint8_t> m_state;
  bool m_isBoundToFlag;
  int32_t m_defaultState;  // for a saved state that doesn't tell
  MCheckBoxGroup* m_group = nullptr;
};

// A check box whose caption is a bold title above an explanation. Both are rich-text markup.
class MCheckBoxWithInfo : public MCheckBox {
 public:
  MCheckBoxWithInfo(MControl* parent, const MString& name, const MString& title, const MString& info,
                    const MCheckStateRef& state = {}, std::function<void()> onChange = {});
};

// Makes radio buttons of check boxes: one of them is on. It doesn't own them, and may go before or after them.
class MCheckBoxGroup {
 public:
  MCheckBoxGroup() = default;
  ~MCheckBoxGroup();
  MCheckBoxGroup(const MCheckBoxGroup&) = delete;
  MCheckBoxGroup& operator=(const MCheckBoxGroup&) = delete;

  // The box is turned off when another one is on already.
  MCheckBox& Add(MCheckBox& box);
  void Select(MCheckBox& box);
  MCheckBox* GetSelected() const { return m_selected; }  // may be null

 private:
  friend class MCheckBox;

  void Remove(MCheckBox& box);

  std::vector<MCheckBox*> m_boxes;
  MCheckBox* m_selected = nullptr;
};
