/*
 * Sets up labels as passive controls outside the tab order; the drawing is left to
 * MControlContent.
 */
#include "widgets/labels/MStatic.h"

MStatic::MStatic(MControl* parent, const MString& name, MContentDataRef content, bool stretch)
    : MControlContent(parent, name, std::move(content)) {
  flags.tabStop = false;
  flags.passive = true;
  controlType = MControlType::Static;
  if (!stretch) layoutRatioX = 0;
  SetStyleDefaultSize();
}

MStaticMultiLine::MStaticMultiLine(MControl* parent, const MString& name, const MString& text, int32_t textFlags)
    : MStaticMultiLine(parent, name, MContentDataRef(text, textFlags & ~MTextSingleLine)) {}

// No text flags are applied here, so whether a ready content wraps depends on the content itself.
MStaticMultiLine::MStaticMultiLine(MControl* parent, const MString& name, MContentDataRef content)
    : MStatic(parent, name, std::move(content), Stretched) {}
