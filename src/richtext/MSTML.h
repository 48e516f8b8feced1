// A rich text: paragraphs, tables and pictures, built from markup and drawn with the fonts and colours of a drawer's
// style. Help pages, the rows of menus and captions with an explanation are such documents.
//
//   MSTML document;
//   document.Parse("<b>Title</b><p>Text with <img icon=enable> in it");
//   document.Draw(drawer, rect, false, MStdFont::Normal, {});
//
// MSTMLParser.h tells the markup. Nothing is locked, and measuring writes: a document belongs to one thread.
#pragma once

#include <variant>

#include "richtext/MSTMLContainer.h"

class MSTMLTableRow;

class MSTML : public MSTMLContainer {
 public:
  // A bitmap stays its owner's, and must outlive the document and its copies.
  using Picture = std::variant<const MBitmap*, MStdIcon, MStdBitmap>;

  MSTML() = default;
  MSTML(const MSTML& other);
  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTML>(*this); }

  // Appends to what is there. Throws on faulty syntax; what was built until then stays.
  void Parse(const MString& markup);

  // For <img number=KEY>, or <img id=CODE> with a key of four characters. The first picture of a key holds.
  void RegisterPicture(uint32_t key, Picture picture);
  // Null when there is none.
  const MBitmap* FindImage(uint32_t key, MDrawer& drawer) const;

  // The font and the colour are for text that names none. The control's font stands for the normal one here, a colour
  // without any alpha for the style's colour of text.
  void Draw(MDrawer& drawer, const MRect& rect, bool inverted, MStdFont font, MColor color);
  // The used width may be null.
  int32_t GetHeightForWidth(MDrawer& drawer, int32_t width, int32_t* usedWidth, MStdFont font);
  // The narrowest that fits the height, or the width at which no line is broken.
  int32_t GetWidthForHeight(MDrawer& drawer, int32_t height, MStdFont font);
  int32_t GetMinimumWidth(MDrawer& drawer, MStdFont font);
  int32_t GetMinimumHeight(MDrawer& drawer, MStdFont font);

  bool singleLineDefault = false;  // for the paragraphs that are parsed afterwards

 private:
  struct PictureEntry {
    uint32_t key;
    Picture picture;
  };

  MSTMLContext MakeContext(MDrawer& drawer, MStdFont font, MColor color = {});

  std::vector<PictureEntry> m_pictures;
  std::vector<MSTMLTableRow*> m_openRows;  // what one Parse leaves open, the next goes on with
  uint64_t m_pass = 0;
};
