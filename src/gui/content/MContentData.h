// What a control, a row of a list or an entry of a menu shows: a text, an image, both, or rich text. It measures itself
// and draws itself with the fonts, colours, pictures and measures that a drawer has from its style.
//
// Contents are made, held and shared through MContentDataRef. They have no lock.
#pragma once

#include <memory>
#include <optional>
#include <variant>

#include "core/text/MString.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/geometry.h"
#include "gui/content/MContentObject.h"

class MXMLItem;

// Where the image stands, seen from the text.
enum class MImagePlace : int32_t { Right, Left, Below, Above };

class MContentData {
 public:
  // These get the content itself, whose attachment may tell them more.
  using TextProvider = MString (*)(const MContentData& content);
  using DrawFunction = void (*)(const MContentData& content, MDrawer& drawer, const MRect& rect);

  static constexpr MStdColor kOwnTextColor = static_cast<MStdColor>(-1);

  // --- How it looks

  int32_t textFlags = MTextMiddle;  // see MTextFlags
  uint8_t textOpacity = 255;
  MStdColor textColor = MStdColor::Text;
  MColor ownTextColor;  // for kOwnTextColor
  MStdFont font = MDrawer::kControlFont;

  int32_t imageFitFlags = 0;  // see MFitFlags
  uint8_t imageOpacity = 255;
  MStdColor tintColor = MStdColor::Shape;  // of a mask
  MImagePlace imagePlace = MImagePlace::Left;
  int32_t minimalSpacing = 0;  // between text and image, where the style's is less

  // Of the whole in its rectangle. Left keeps all of the width and top all of the height.
  MAlignment alignment = MAlignment::LeftTop;

  // Lives as long as the content or one of its copies.
  std::shared_ptr<void> attachment;

  void SetTextColor(MColor color) {
    textColor = kOwnTextColor;
    ownTextColor = color;
  }
  // In place of the style's borders.
  void SetBorder(int32_t x, int32_t y);

  // --- What it shows

  void SetText(const MString& text);
  void SetTextProvider(TextProvider provider);
  MString GetText() const;

  // A bitmap that is passed as a plain pointer must outlive the content.
  void SetImage(const MBitmap* bitmap) { m_image = bitmap; }
  void SetImage(std::shared_ptr<MBitmap> bitmap);  // becomes the attachment
  void SetImageIndex(MStdIcon icon) { m_image = icon; }
  void SetSecondaryImageIndex(MStdBitmap bitmap) { m_image = bitmap; }
  void SetMask(const MAlphaMask* mask) { m_image = mask; }  // painted in the tint colour
  const MBitmap* GetImage(MDrawer& drawer) const;           // null without one, and for a mask

  // Both Reset first. Markup stays in one line when the text flags said so.
  void SetRichText(std::unique_ptr<MContentObject> document);
  void SetRichTextSource(const MString& markup);
  // These take the place of text and image. A function draws into whatever room there is, and asks for none.
  void SetCustomObject(std::unique_ptr<MContentObject> object) { m_object = ObjectHolder(std::move(object)); }
  void SetCustomObject(MContentObject& borrowed) { m_object = ObjectHolder(borrowed); }
  void SetDrawFunction(DrawFunction draw) { m_draw = draw; }
  MContentObject* GetObject() const { return m_object.Get(); }  // the rich text or the custom object, or null

  // Back to an empty content, but for the alignment.
  void Reset();
  void LoadFromXML(MXMLItem& element);

  bool IsEmpty() const;
  // Whether it can trade width for height.
  bool IsPlastic() const;

  // --- Measuring, with the borders

  MSize GetMinimalSize(MDrawer& drawer) const;     // not wrapped
  int32_t GetMinimalWidth(MDrawer& drawer) const;  // wrapped wherever it can be
  int32_t GetHeight(MDrawer& drawer) const;        // not wrapped
  int32_t GetWidthForHeight(MDrawer& drawer, int32_t height) const;
  int32_t GetHeightForWidth(MDrawer& drawer, int32_t width, int32_t* usedWidth = nullptr) const;

  void Draw(MDrawer& drawer, const MRect& rect) const;

 private:
  // Copying it clones an object that it owns.
  class ObjectHolder {
   public:
    ObjectHolder() = default;
    explicit ObjectHolder(std::unique_ptr<MContentObject> owned) : m_owned(std::move(owned)) {}
    explicit ObjectHolder(MContentObject& borrowed) : m_borrowed(&borrowed) {}
    ObjectHolder(const ObjectHolder& other)
        : m_owned(other.m_owned ? other.m_owned->Clone() : nullptr), m_borrowed(other.m_borrowed) {}
    ObjectHolder& operator=(ObjectHolder other) {
      m_owned = std::move(other.m_owned);
      m_borrowed = other.m_borrowed;
      return *this;
    }

    MContentObject* Get() const { return m_owned ? m_owned.get() : m_borrowed; }

   private:
    std::unique_ptr<MContentObject> m_owned;
    MContentObject* m_borrowed = nullptr;
  };
  struct Parts;

  bool IsStacked() const { return imagePlace == MImagePlace::Below || imagePlace == MImagePlace::Above; }
  MSize GetBorder(MDrawer& drawer) const;
  int32_t GetSpacing(MDrawer& drawer) const;
  Parts GetParts(MDrawer& drawer) const;
  MFont& GetFont(MDrawer& drawer) const;
  MColor GetTextColor(MDrawer& drawer) const;
  void DrawTextAndImage(MDrawer& drawer, const MRect& rect) const;
  void DrawImage(MDrawer& drawer, const MRect& rect) const;

  std::optional<MString> m_text;  // an empty text still takes a line
  TextProvider m_textProvider = nullptr;
  std::variant<std::monostate, const MBitmap*, const MAlphaMask*, MStdIcon, MStdBitmap> m_image;
  ObjectHolder m_object;
  DrawFunction m_draw = nullptr;
  bool m_hasOwnBorder = false;
  MSize m_border;
};
