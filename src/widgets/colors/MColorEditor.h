// A panel for picking a colour: from a palette, in a field, by its components, as hexadecimal text, from the clipboard
// or from presets. All of them follow each other, and the room that they leave shows the colour. What the user changes
// posts the changeEvent. Window thread only.
#pragma once

#include "gui/controls/MPanel.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/colors/MColorEditorField.h"
#include "widgets/values/MBindings.h"

class MEdit;
class MTracker;

class MColorEditor : public MPanel {
 public:
  // A variable is edited in place, and must outlive the editor.
  MColorEditor(MControl* parentControl, const MString& editorName, const MValueRef<MColor>& color = {});

  MColor GetRGBColor() const { return m_color.Get(); }
  // Takes a colour, or another variable; posts nothing.
  void SetColor(const MValueRef<MColor>& color);

  // Both do nothing when they fail.
  void CopyToClipboard();
  void PasteFromClipboard();

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override { return {ScaleX(32), ScaleY(32)}; }
  void Paint(MDrawer& drawer) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  void CreateCaptionButtons();
  void CreatePalette();
  void CreateRGBRows(MLayout& grid);
  void CreateHSVRows(MLayout& grid);
  MTracker& AddTracker(MLayout& grid, const MString& trackerName);

  void ShowColor();
  void Change(MColor color);
  void OnFieldChange();
  void OnHexEdited();

  MBoundVariable<MColor> m_color;
  MHueSaturationValue m_hsv;

  MBindings m_trackers;
  MCheckBoxGroup m_modes;
  MColorEditorField* m_field = nullptr;
  MEdit* m_hexEdit = nullptr;
};
