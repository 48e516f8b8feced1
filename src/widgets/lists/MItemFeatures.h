// What every item of a list box, a menu or a tree has: whether it can be used, and its check box.
#pragma once

#include "core/text/MString.h"
#include "gui/style/faces.h"
#include "values/styleParts.h"

class MStyle;
class MXMLItem;

class MItemFeatures {
 public:
  bool enabled = true;
  bool hasCheckBox = true;  // it is only shown where the control has `itemChecks`

  MCheckBoxState GetCheck() const { return m_check; }
  void SetCheck(MCheckBoxState state) { m_check = state; }

 protected:
  // "check", "hascheckbox" and "enabled".
  void LoadFeaturesFromXML(MXMLItem& element);

 private:
  MCheckBoxState m_check = MCheckBoxState::Off;
};

// The state that a stored number stands for.
MCheckBoxState CheckStateFromNumber(int32_t number);
// What a click makes of a state: grayed counts as checked.
inline MCheckBoxState ToggledCheckState(MCheckBoxState state) {
  return state == MCheckBoxState::Off ? MCheckBoxState::On : MCheckBoxState::Off;
}

// A number of rows or columns. It is limited so that its product with a size in pixels stays small.
void ReadCountAttribute(MXMLItem& element, const MString& name, int32_t least, int32_t& field);

// A row height of the style without the zoom, which lists and trees apply themselves.
int32_t GetUnzoomedRowHeight(const MStyle& style, MStdMetric metric);
