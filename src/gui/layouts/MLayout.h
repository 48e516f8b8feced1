// Places some of a control's children, and tells how much room they need.
//
//   auto& buttons = window.AddLayout<MLayoutBottom>();
//   buttons.Add<MButton>("ok", Translate("Ok"));      makes a child of the window and places it
//   buttons.AddControls(cancel, help);                places children that are there already
//
// A control owns its layouts and applies them in order, from the outside in: each takes its share of the rectangle that
// is still free and hands on the rest. What the last one leaves goes to the client control. Layouts belong to the
// window's thread and have no lock of their own.
#pragma once

#include <utility>

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "graphics/MRect.h"
#include "gui/controls/MControl.h"

class MXMLItem;

// What the layouts of one control need together. Each adds its own to what those before it have said.
struct MLayoutNeeds {
  // Taken by the strips along the edges, with their gaps.
  int32_t usedWidth = 0;
  int32_t usedHeight = 0;
  // What must be left inside the strips.
  int32_t innerWidth = 0;
  int32_t innerHeight = 0;
  // The gap behind the last strip of an edge, as far as it is spare when nothing stands inside.
  int32_t gapLeft = 0;
  int32_t gapTop = 0;
  int32_t gapRight = 0;
  int32_t gapBottom = 0;

  void ClearGaps() { gapLeft = gapTop = gapRight = gapBottom = 0; }
  bool operator==(const MLayoutNeeds&) const = default;
};

class MLayout : public MObject {
 public:
  // Which size of a control counts. Both measures include the control's layout borders.
  class SizeComputer {
   public:
    virtual int32_t GetWidth(const MControl& control) const = 0;
    virtual int32_t GetHeight(const MControl& control) const = 0;

   protected:
    ~SizeComputer() = default;
  };
  class MinimalSizeComputer final : public SizeComputer {
   public:
    int32_t GetWidth(const MControl& control) const override;
    int32_t GetHeight(const MControl& control) const override;
  };
  class CurrentSizeComputer final : public SizeComputer {
   public:
    int32_t GetWidth(const MControl& control) const override;
    int32_t GetHeight(const MControl& control) const override;
  };

  // Layouts are made by MControl::AddLayout, which keeps them.
  explicit MLayout(MControl* owner) : m_owner(owner) {}
  ~MLayout() override;
  MLayout(const MLayout&) = delete;
  MLayout& operator=(const MLayout&) = delete;

  int32_t spacing = 0;  // pixels between the controls, on top of the style's
  // Unless negative, the layout borders of every control that is added from now on.
  int32_t defaultBorderX = -1;
  int32_t defaultBorderY = -1;

  // --- Filling

  // A new child of the owner, placed by this layout. The arguments are those of MControl::Add.
  template <class Control, class... Arguments>
  Control& Add(Arguments&&... arguments) {
    Control& control = m_owner->Add<Control>(std::forward<Arguments>(arguments)...);
    AddControl(control);
    return control;
  }
  // The control must be a child of the owner that no other layout holds.
  virtual void AddControl(MControl& control);
  template <class... Controls>
  void AddControls(Controls&... controls) {
    (AddControl(controls), ...);
  }
  // The control stays a child of the owner. Throws when the layout doesn't hold it.
  void RemoveControl(MControl& control) { Remove(control); }

  MControl& GetOwner() const { return *m_owner; }
  const MList<MControl*>& GetControls() const { return m_controls; }

  // --- From XML: the layout's own element, and that of a control which has just been added

  virtual void LoadFromXML(MXMLItem& element);
  virtual void LoadPlacement(MControl& control, MXMLItem& element);

  // --- What the owner asks

  // Places the controls, and answers what is left of the rectangle.
  virtual MRect Arrange(const MRect& free);
  virtual void ComputeMinimalSize(MLayoutNeeds& needs);
  void ComputeCurrentSize(MLayoutNeeds& needs);
  // In which directions the controls can use more room.
  virtual uint8_t GetStretchDirections() const;

 protected:
  virtual void ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer);
  void Insert(MControl& control);
  virtual void Remove(MControl& control);
  // Between two controls: 0 while there are none.
  int32_t GetGap() const;
  int32_t GetStyleGap() const;  // the same, with or without controls

  MControl* const m_owner;
  MList<MControl*> m_controls;
};
