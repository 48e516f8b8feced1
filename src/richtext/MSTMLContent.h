// A rich text as the content of a control. For markup alone there is MContentDataRef::FromRichText; this is for
// documents that get pictures too:
//
//   auto text = std::make_unique<MSTMLContent>("<img number=0> Bell");
//   text->document.RegisterPicture(0, &bitmap);
//   button.SetContent(MContentDataRef(std::move(text)));
#pragma once

#include "gui/content/MContentObject.h"
#include "richtext/MSTML.h"

class MSTMLContent : public MContentObject {
 public:
  // Throws on faulty syntax.
  explicit MSTMLContent(const MString& markup, bool singleLine = false);

  std::unique_ptr<MContentObject> Clone() const override { return std::make_unique<MSTMLContent>(*this); }
  bool IsPlastic() const override { return document.CanWrap(); }

  int32_t GetMinimalWidth(MDrawer& drawer, MStdFont font) override;
  int32_t GetHeight(MDrawer& drawer, MStdFont font) override;
  int32_t GetWidthForHeight(MDrawer& drawer, MStdFont font, int32_t height) override;
  MSize GetSizeForWidth(MDrawer& drawer, MStdFont font, int32_t width) override;
  void Draw(MDrawer& drawer, MStdFont font, const MRect& rect, MColor color) override;

  MSTML document;
};

// For MGuiServices.
std::unique_ptr<MContentObject> ParseRichText(const MString& markup, bool singleLine);
