// A content as controls and items hold it: cheap to copy, and copied for real only when a holder changes it. Texts and
// the style's pictures turn into one by themselves:
//
//   label.SetContent(Translate("Gain"));
//   button.SetContent(MStdIcon::Add);
//   button.SetContent({Translate("Save"), MStdIcon::Save});
//   label.SetContent(MContentDataRef(title, MContentDataRef::kCentered).WithFont(MStdFont::Bold));
//
//   content->GetMinimalSize(drawer)             reads
//   content.MakeUnique().textOpacity = 128;     writes
//
// Handles may be copied and released on any thread.
#pragma once

#include <memory>

#include "gui/content/MContentData.h"

class MContentDataRef {
 public:
  // The usual text flags. All are in the middle of the height.
  static constexpr int32_t kOneLine = MTextMiddle | MTextSingleLine;
  static constexpr int32_t kCentered = kOneLine | MTextCenter;
  static constexpr int32_t kWrapped = MTextMiddle;

  // Holds nothing, and reads as an empty content.
  MContentDataRef() = default;

  MContentDataRef(const MString& text, int32_t textFlags = kOneLine);
  MContentDataRef(const char* literal, int32_t textFlags = kOneLine) : MContentDataRef(MString(literal), textFlags) {}

  // For the flags see MFitFlags. A bitmap that is passed as a plain pointer must outlive the content.
  MContentDataRef(MStdIcon icon, int32_t fitFlags = 0);
  MContentDataRef(MStdBitmap bitmap, int32_t fitFlags = 0);
  MContentDataRef(const MBitmap* bitmap, int32_t fitFlags = 0);
  MContentDataRef(std::shared_ptr<MBitmap> bitmap, int32_t fitFlags = 0);

  // A text beside an image. It wraps, unless WithTextFlags says otherwise.
  MContentDataRef(const MString& text, MStdIcon icon, MImagePlace place = MImagePlace::Left);
  MContentDataRef(const MString& text, MStdBitmap bitmap, MImagePlace place = MImagePlace::Left);
  MContentDataRef(const MString& text, const MBitmap* bitmap, MImagePlace place = MImagePlace::Left);
  MContentDataRef(const MString& text, const MAlphaMask* mask, MStdColor tint, MImagePlace place = MImagePlace::Left);

  explicit MContentDataRef(std::unique_ptr<MContentObject> richText);
  static MContentDataRef FromRichText(const MString& markup, bool singleLine = false);

  // --- Copies that differ in one thing

  [[nodiscard]] MContentDataRef WithTextFlags(int32_t textFlags) const;
  [[nodiscard]] MContentDataRef WithFont(MStdFont font) const;
  [[nodiscard]] MContentDataRef WithAlignment(MAlignment alignment) const;
  [[nodiscard]] MContentDataRef WithBorder(int32_t x, int32_t y) const;

  bool IsNull() const { return m_data == nullptr; }
  const MContentData& operator*() const;
  const MContentData* operator->() const { return &**this; }
  MString GetText() const { return (*this)->GetText(); }

  // The content, for changing it: no other handle sees it any more.
  MContentData& MakeUnique();
  void LoadFromXML(MXMLItem& element) { MakeUnique().LoadFromXML(element); }

 private:
  void AddText(const MString& text, MImagePlace imagePlace);

  std::shared_ptr<MContentData> m_data;
};
