// Labels: they show a content, and take neither the focus nor any input.
//
//   row.Add<MStatic>("gainLabel", Translate("Gain"));
//   column.Add<MStaticMultiLine>("info", Translate("A text that wraps..."));
#pragma once

#include "gui/content/MControlContent.h"

class MStatic : public MControlContent {
 public:
  enum Width : bool { Fixed = false, Stretched = true };

  // A stretched label takes its share of the width that a layout has to spare.
  MStatic(MControl* parent, const MString& name, MContentDataRef content = "", bool stretch = Fixed);
};

// Takes the room that its layout offers, in both directions.
class MStaticMultiLine : public MStatic {
 public:
  // The text wraps, whatever the MTextFlags say.
  MStaticMultiLine(MControl* parent, const MString& name, const MString& text = {},
                   int32_t textFlags = MContentDataRef::kWrapped);
  MStaticMultiLine(MControl* parent, const MString& name, const char* literal)
      : MStaticMultiLine(parent, name, MString(literal)) {}
  MStaticMultiLine(MControl* parent, const MString& name, MContentDataRef content);
};
