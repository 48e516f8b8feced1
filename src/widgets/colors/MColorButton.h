// Buttons that show a colour. The second kind lets the user change it in a colour editor, and posts its changeEvent
// for every step of that, and again when the editor closes.
//
//   grid.Add<MColorSelectButton>("color", &area.color).changeEvent.Connect(this, [this] { Invalidate(); });
#pragma once

#include "widgets/buttons/MButton.h"

class MColorButton : public MButton {
 public:
  // A variable must outlive the button.
  MColorButton(MControl* parentControl, const MString& buttonName, const MValueRef<MColor>& color = {});

  MColor GetShownColor() const { return m_color.Get(); }
  // Takes a colour, or another variable; posts nothing.
  void SetColor(const MValueRef<MColor>& color);

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override { return {ScaleX(32), ScaleY(16)}; }
  void Paint(MDrawer& drawer) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  MBoundVariable<MColor> m_color;
};

class MColorSelectButton : public MColorButton {
 public:
  MColorSelectButton(MControl* parentControl, const MString& buttonName, const MValueRef<MColor>& color = {});

 private:
  void SelectColor();
  void Change(MColor color);
};
