// Shows a direction as a hand in a circle, which the left button points at the mouse. The vector has the length 1 or is
// zero; its y grows downwards. What the user changes posts the changeEvent.
#pragma once

#include "gui/controls/MControl.h"

class MVector2DEditor : public MControl {
 public:
  // With a vector, which must outlive it, it edits that one. Its own starts as zero.
  MVector2DEditor(MControl* parent, const MString& name, MPointD* vector = nullptr);

  MPointD GetValue() const { return *m_vector; }
  void SetValue(MPointD value);
  // Edits another vector from now on; with null, its own.
  void Bind(MPointD* vector);

  void LoadFromXML(MXMLItem& element) override;  // "value" is "x,y" or "x;y"
  MSize GetMinimalContentSize() override;
  void Paint(MDrawer& drawer) override;
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  MPoint GetCentre() const;
  void SetFromMouse(MPoint point);

  MPointD m_own;
  MPointD* m_vector;
};
