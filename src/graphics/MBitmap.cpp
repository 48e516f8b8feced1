/*
 * Manages the storage of a bitmap, exchanges it with picture files and system bitmaps, and changes
 * the picture as a whole. The byte vector, the palette and the extent have to agree, so whatever
 * replaces one of them sets the others too. Most colour changes go through GetColors, which yields
 * the pixels or the palette entries, and so they need no separate case for either form.
 * ChangeContrastBrightness instead writes to pixels within the drawing rectangle.
 */
#include "graphics/MBitmap.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <new>

#include "core/memory.h"
#include "core/text/Translate.h"
#include "graphics/MAlphaMask.h"
#include "graphics/MSysBitmap.h"
#include "graphics/pixelops/blend.h"
#include "io/image/MPixelImage.h"
#include "io/xml/MResourcePackage.h"
#include "vector/simd.h"

// --- Size and storage

void MBitmap::Allocate(int32_t width, int32_t height, int32_t bytesPerPixel, bool hasDirectAccess) {
  // The old pixels go first, so the two never take up memory together. When the allocation fails,
  // the bitmap is therefore left empty.
  FreePixels();
  if (width <= 0 || height <= 0) return;
  constexpr int64_t kTooMany = int64_t{1} << 30;
  try {
    // Multiplied in 64 bits, as 65536 by 65536 would overflow 32. A size that is too large ends in
    // the same errors as a failed allocation.
    if (int64_t{width} * height >= kTooMany) throw std::bad_alloc();
    m_pixels.resize(static_cast<size_t>(width) * height * bytesPerPixel);
  } catch (const std::bad_alloc&) {
    if (!hasDirectAccess) RaiseOutOfMemory();
    throw MException("", Translate("Could not create system bitmap with direct access."), MExceptionGeneral);
  }
  m_hasDirectAccess = hasDirectAccess;
  SetExtent(width, height);
}

void MBitmap::SetSize(int32_t width, int32_t height, bool hasDirectAccess) {
  // A bitmap with a palette is allocated anew even at the same size, because its one byte a pixel
  // has no room for an MColor.
  if (HasPalette() || width != GetWidth() || height != GetHeight()) Allocate(width, height, 4, hasDirectAccess);
}

void MBitmap::FreePixels() {
  // The swap gives the memory back, which clear() would not do.
  std::vector<uint8_t>().swap(m_pixels);
  m_palette.reset();
  m_hasDirectAccess = false;
  SetExtent(0, 0);
}

void MBitmap::CopyFrom(const MBitmap& other) {
  if (this == &other) return;
  // Copied before anything changes, so a failure here leaves this bitmap as it was.
  auto palette = other.m_palette ? std::make_unique<Palette>(*other.m_palette) : nullptr;
  m_pixels = other.m_pixels;
  m_palette = std::move(palette);
  // A copy goes without direct access, while TakeOver hands it on.
  m_hasDirectAccess = false;
  SetExtent(other.GetWidth(), other.GetHeight());
}

void MBitmap::TakeOver(MBitmap& other) noexcept {
  // Without this check, the last line would free the pixels that were to be kept.
  if (this == &other) return;
  m_pixels = std::move(other.m_pixels);
  m_palette = std::move(other.m_palette);
  m_hasDirectAccess = other.m_hasDirectAccess;
  SetExtent(other.GetWidth(), other.GetHeight());
  // The move leaves the other bitmap's extent standing, with no pixels behind it. This resets
  // both.
  other.FreePixels();
}

// Cut to the picture, so that drawing within the clip rectangle stays inside the pixels.
void MBitmap::SetClipRect(const MRect& rect) { m_clip = rect.Intersect(GetBounds()); }

const MColor* MBitmap::LookUp(int32_t x, int32_t y, int32_t count, MColor* buffer) const {
  const uint8_t* places = m_pixels.data() + int64_t{y} * GetWidth() + x;
  std::transform(places, places + count, buffer, [&](uint8_t place) { return (*m_palette)[place]; });
  return buffer;
}

// --- Files

template <class Load>
void MBitmap::LoadImage(bool hasDirectAccess, Load load) {
  // Emptied before reading, so when the reader throws, an empty bitmap remains and not half a
  // picture.
  FreePixels();
  MPixelImage image;
  load(image);
  if (image.isIndexed) {
    m_palette = std::make_unique<Palette>(std::bit_cast<Palette>(image.palette));
  }
  m_pixels = std::move(image.pixels);
  m_hasDirectAccess = hasDirectAccess;
  SetExtent(image.width, image.height);
}

void MBitmap::LoadPNG(MStream& stream, int32_t longestSide) {
  LoadImage(true, [&](MPixelImage& image) { image.LoadPNG(stream, longestSide); });
}

void MBitmap::LoadPNGFile(const MString& fileName) {
  LoadImage(true, [&](MPixelImage& image) { image.LoadPNGFile(fileName); });
}

void MBitmap::LoadTGA(MStream& stream, bool hasDirectAccess) {
  LoadImage(hasDirectAccess, [&](MPixelImage& image) { image.LoadTGA(stream); });
}

void MBitmap::LoadTGAFromResource(MResourcePackage& package, const MString& id, bool hasDirectAccess) {
  LoadTGA(package.GetResource(id)->GetStream(), hasDirectAccess);
}

MPixelImage MBitmap::ToImage() const {
  MPixelImage image;
  image.SetSize(GetWidth(), GetHeight(), HasPalette());
  image.pixels = m_pixels;
  if (m_palette) image.palette = std::bit_cast<decltype(image.palette)>(*m_palette);
  return image;
}

void MBitmap::SavePNG(MStream& stream) const { ToImage().SavePNG(stream); }
void MBitmap::SaveToFile(const MString& fileName) const { ToImage().SaveToFile(fileName); }

bool MBitmap::CopyFromSysBitmap(const MSysBitmap& source) {
  FreePixels();
  if (!source.pixels) return false;
  SetSize(source.width, source.height);
  if (IsEmpty()) return false;
  for (int32_t y = 0; y < GetHeight(); ++y) {
    // Copied row by row, because the source's rows may lie further apart than their pixels need.
    std::memcpy(static_cast<void*>(GetRow(y)), source.pixels + y * source.rowStep, GetWidth() * sizeof(MColor));
  }
  const auto colors = GetColors();
  // Without this, a picture that never had its alpha filled in would be invisible. A single pixel
  // with some alpha is enough to keep all values as they are.
  if (std::ranges::all_of(colors, [](MColor color) { return color.alpha == 0; })) SetAlpha(255);
  return true;
}

bool MBitmap::LoadFromIcon(const MSysBitmap& colors, const MSysBitmap& mask) {
  if (!CopyFromSysBitmap(colors)) return false;
  // The mask may have another size, so only the part common to both is applied. This follows the
  // copy, which may have made every pixel opaque.
  for (int32_t y = 0; y < std::min(GetHeight(), mask.height); ++y) {
    const uint8_t* masked = mask.pixels + y * mask.rowStep;
    for (int32_t x = 0; x < std::min(GetWidth(), mask.width); ++x) {
      if (masked[x]) GetRow(y)[x].alpha = 0;
    }
  }
  return true;
}

// --- The whole picture

std::span<MColor> MBitmap::GetColors() {
  if (m_palette) return *m_palette;
  return {GetRow(0), m_pixels.size() / sizeof(MColor)};
}

void MBitmap::Fill(MColor color) {
  const auto colors = GetColors();
  // Rows have no gaps, so all colours are filled as a single row, and the row step of 0 is not
  // used.
  SimdSet2D32u(&color, colors.data(), 0, static_cast<int>(colors.size()), 1);
}

void MBitmap::FlipVertical() {
  if (IsEmpty()) return;
  // Counted in bytes, which suits both forms. The check above keeps the height from being 0 here.
  // With an odd height the pointers meet on the middle row, which stays.
  const size_t rowStep = m_pixels.size() / GetHeight();
  uint8_t* top = m_pixels.data();
  uint8_t* bottom = top + m_pixels.size() - rowStep;
  for (; top < bottom; top += rowStep, bottom -= rowStep) std::swap_ranges(top, top + rowStep, bottom);
}

void MBitmap::InvertColors() {
  for (MColor& color : GetColors()) {
    color.red ^= 255;
    color.green ^= 255;
    color.blue ^= 255;
  }
}

void MBitmap::SetAlpha(uint8_t alpha) {
  for (MColor& color : GetColors()) color.alpha = alpha;
}

void MBitmap::ReplaceHue(MColor color) {
  const auto colors = GetColors();
  BlendColor<MColorOp::Color>(colors.data(), static_cast<int32_t>(colors.size()), color);
}

void MBitmap::Colorize(MColor color) {
  uint8_t hue, saturation, ignored;
  color.ToHSV(hue, saturation, ignored);
  for (MColor& pixel : GetColors()) {
    // The largest channel is the value in HSV, so the colour blended over a pixel is as bright as
    // that pixel.
    color.FromHSV(hue, saturation, std::max({pixel.red, pixel.green, pixel.blue}));
    BlendColor<MColorOp::Alphablend>(&pixel, 1, color);
  }
}

void MBitmap::AdjustSaturation(int32_t offset, float factor) {
  for (MColor& pixel : GetColors()) {
    uint8_t hue, saturation, value;
    pixel.ToHSV(hue, saturation, value);
    // Clamped before it becomes a byte: a saturation of 200 with factor 1.5 gives 300 and ends at
    // 255.
    const double changed = offset + std::trunc(double{saturation * factor});
    pixel.FromHSV(hue, static_cast<uint8_t>(std::clamp(changed, 0.0, 255.0)), value);
  }
}

void MBitmap::ChangeContrastBrightness(int32_t contrast, int32_t brightness) {
  const MRect rect = GetDrawRect();
  uint8_t changed[256];
  for (int64_t i = 0; i < 256; ++i) {
    // Computed once for each possible channel value, then looked up for the pixels. Contrast
    // spreads values around 127: with contrast 510 and brightness 0, 137 becomes 147 and 117
    // becomes 107. The 64-bit index keeps the product from overflowing.
    changed[i] = static_cast<uint8_t>(std::clamp<int64_t>(contrast * (i - 127) / 255 + brightness + 127, 0, 255));
  }
  for (int32_t y = rect.top; y <= rect.bottom; ++y) {
    for (int32_t x = rect.left; x <= rect.right; ++x) {
      MColor& pixel = GetRow(y)[x];
      pixel = {changed[pixel.red], changed[pixel.green], changed[pixel.blue], pixel.alpha};
    }
  }
}

void MBitmap::ExtractAlphaMask(MAlphaMask& mask) const {
  mask.SetSize(GetWidth(), GetHeight());
  for (int32_t y = 0; y < GetHeight(); ++y) {
    // GetPixel goes through the palette where there is one, so this works for both forms.
    for (int32_t x = 0; x < GetWidth(); ++x) mask.GetRow(y)[x] = GetPixel(x, y).alpha;
  }
}
