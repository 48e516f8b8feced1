// A scroller that shows one long text, such as a page of help.
#pragma once

#include "gui/content/MContentDataRef.h"
#include "widgets/scrolling/MScroller.h"

class MStatic;

class MViewer : public MScroller {
 public:
  enum Sizing : bool { AnySize = false, AutoSize = true };

  // With `autoSize` it asks for a size that suits the text: a short one gets the proportions of the screen, a long one
  // half the screen's width and height.
  MViewer(MControl* parent, const MString& name, const MContentDataRef& content, bool autoSize = AutoSize);

  MStatic& GetLabel() const { return m_label; }

 private:
  MSize ChooseSize(const MContentData& content);

  MStatic& m_label;
};
