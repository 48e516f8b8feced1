/*
 * Lets handles share one content through a shared pointer, and splits it only for writing. The
 * constructors start from a null handle, where MakeUnique creates the content; after that they
 * write to m_data directly, as no other handle has it yet. The With functions copy the handle
 * first and then call MakeUnique on the copy, which leaves the original and its other holders
 * unchanged.
 */
#include "gui/content/MContentDataRef.h"

MContentDataRef::MContentDataRef(const MString& text, int32_t textFlags) {
  MakeUnique().SetText(text);
  m_data->textFlags = textFlags;
}

MContentDataRef::MContentDataRef(MStdIcon icon, int32_t fitFlags) {
  MakeUnique().SetImageIndex(icon);
  m_data->imageFitFlags = fitFlags;
}

MContentDataRef::MContentDataRef(MStdBitmap bitmap, int32_t fitFlags) {
  MakeUnique().SetSecondaryImageIndex(bitmap);
  m_data->imageFitFlags = fitFlags;
}

MContentDataRef::MContentDataRef(const MBitmap* bitmap, int32_t fitFlags) {
  MakeUnique().SetImage(bitmap);
  m_data->imageFitFlags = fitFlags;
}

MContentDataRef::MContentDataRef(std::shared_ptr<MBitmap> bitmap, int32_t fitFlags) {
  MakeUnique().SetImage(std::move(bitmap));
  m_data->imageFitFlags = fitFlags;
}

// The delegated constructor has to run first, because AddText relies on the content being there.
MContentDataRef::MContentDataRef(const MString& text, MStdIcon icon, MImagePlace place) : MContentDataRef(icon) {
  AddText(text, place);
}

MContentDataRef::MContentDataRef(const MString& text, MStdBitmap bitmap, MImagePlace place) : MContentDataRef(bitmap) {
  AddText(text, place);
}

MContentDataRef::MContentDataRef(const MString& text, const MBitmap* bitmap, MImagePlace place)
    : MContentDataRef(bitmap) {
  AddText(text, place);
}

MContentDataRef::MContentDataRef(const MString& text, const MAlphaMask* mask, MStdColor tint, MImagePlace place) {
  MakeUnique().SetMask(mask);
  m_data->tintColor = tint;
  AddText(text, place);
}

MContentDataRef::MContentDataRef(std::unique_ptr<MContentObject> richText) {
  MakeUnique().SetRichText(std::move(richText));
}

MContentDataRef MContentDataRef::FromRichText(const MString& markup, bool singleLine) {
  // The flags go in before the markup, since SetRichTextSource reads the single line flag from
  // them for the parser.
  MContentDataRef content(MString(), singleLine ? kOneLine : kWrapped);
  content.m_data->SetRichTextSource(markup);
  return content;
}

// Needs a content that exists and is not shared, for it writes without MakeUnique.
void MContentDataRef::AddText(const MString& text, MImagePlace imagePlace) {
  m_data->SetText(text);
  m_data->imagePlace = imagePlace;
}

MContentDataRef MContentDataRef::WithTextFlags(int32_t textFlags) const {
  MContentDataRef copy = *this;
  copy.MakeUnique().textFlags = textFlags;
  return copy;
}

MContentDataRef MContentDataRef::WithFont(MStdFont font) const {
  MContentDataRef copy = *this;
  copy.MakeUnique().font = font;
  return copy;
}

MContentDataRef MContentDataRef::WithAlignment(MAlignment alignment) const {
  MContentDataRef copy = *this;
  copy.MakeUnique().alignment = alignment;
  return copy;
}

MContentDataRef MContentDataRef::WithBorder(int32_t x, int32_t y) const {
  MContentDataRef copy = *this;
  copy.MakeUnique().SetBorder(x, y);
  return copy;
}

const MContentData& MContentDataRef::operator*() const {
  // One empty content serves all null handles, so reading through them needs no check.
  static const MContentData empty;
  return m_data ? *m_data : empty;
}

MContentData& MContentDataRef::MakeUnique() {
  // A count of 0 is a null handle, which gets a copy of the empty content; above 1 the shared
  // content is copied, with an owned object cloned but the attachment still shared. Do not keep
  // the reference: once the handle is copied, writing through it changes both.
  if (m_data.use_count() != 1) m_data = std::make_shared<MContentData>(**this);
  return *m_data;
}
