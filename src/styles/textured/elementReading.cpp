// Reading elements. Their pictures and colours are adjusted and tinted here, once, and never while they are drawn.
#include <algorithm>
#include <cmath>

#include "graphics/ParseIdentifier.h"
#include "styles/keys.h"
#include "styles/textured/Element.h"
#include "styles/tints.h"

namespace {

using Element = MTexturedStyle::Element;

// In the order of Element::State.
constexpr struct {
  // `item` names the sub-item that describes a state, while `alphaKey` names an attribute of the
  // element itself. Load relies on the row of a state being at the index of that state.
  const char* item;
  const char* alphaKey;
} kStateNames[Element::kStateCount] = {
    {"normal", "normalalpha"},       {"focused", "Focusedalpha"}, {"hl", "HLalpha"},
    {"focusedhl", "FocusedHLalpha"}, {"clicked", "Clickedalpha"}, {"clickedhl", "ClickedHLalpha"},
    {"disabled", "Disabledalpha"},
};

// What an element hands down to its states.
struct TextureDefaults {
  MTextureKeys texture;
  MStateKeys state;
};

// --- Keys. Each overwrites the inherited value when the item has it.

void Override(const MXMLItem& item, const MString& key, int32_t& value) { value = ReadIntegerKey(item, key, value); }
void Override(const MXMLItem& item, const MString& key, uint8_t& value) { value = ReadByteKey(item, key, value); }
void Override(const MXMLItem& item, const MString& key, bool& value) { value = ReadByteKey(item, key, value) != 0; }

// An empty attribute counts as a missing one, so the inherited colour stays.
void Override(const MXMLItem& item, const MString& key, MColor& value) {
  if (const MString text = item.GetAttributeDefault(key, ""); !text.IsEmpty()) value.FromHexText(text);
}

template <class E>
void Override(const MXMLItem& item, const MString& key, E& value, E (*parse)(const MString&)) {
  // The parser is not called for a missing or empty attribute, and the inherited member stays.
  if (const MString text = item.GetAttributeDefault(key, ""); !text.IsEmpty()) value = parse(text);
}

// `keys` comes in by value with the inherited settings, and whatever the item does not mention is
// returned unchanged. The same function serves three levels in turn: the element, its state and
// the single image, so the innermost item that has a key decides.
MTextureKeys ReadTextureKeys(const MXMLItem& item, MTextureKeys keys) {
  Override(item, "minw", keys.minimalSize.width);
  Override(item, "minh", keys.minimalSize.height);
  Override(item, "hcorner", keys.corner.x);
  Override(item, "vcorner", keys.corner.y);
  Override(item, "vfill", keys.verticalFill, ParseBitmapFill);
  Override(item, "hfill", keys.horizontalFill, ParseBitmapFill);
  Override(item, "fill", keys.fill, ParseBitmapFill);
  // The index is also that of the main colour in ForEachTint, so the numbered keys and
  // GetMainColors() must keep the same order.
  for (size_t i = 0; i < keys.changeColorToMain.size(); ++i) {
    Override(item, NumberedKey("changecolortomain", i), keys.changeColorToMain[i]);
  }
  Override(item, "colorizewithsaturation", keys.colorizeWithSaturation);
  return keys;
}

// Read for the element and then for each state that is described. Images have none of these keys.
MStateKeys ReadStateKeys(const MXMLItem& item, MStateKeys keys) {
  Override(item, "width", keys.size.width);
  Override(item, "height", keys.size.height);
  Override(item, "minimalsizebycorners", keys.minimalSizeByCorners);
  Override(item, "cornersize", keys.cornerSize);
  Override(item, "op", keys.op, ParseColorOp);
  Override(item, "alpha", keys.alpha);
  Override(item, "color", keys.color);
  Override(item, "rectanglecolor", keys.rectangleColor);
  Override(item, "rectangleborderx", keys.rectangleBorder.x);
  Override(item, "rectanglebordery", keys.rectangleBorder.y);
  keys.gradient = ReadIntegerKey(item, "Gradient", MStateKeys().gradient);  // the one key that is not inherited
  return keys;
}

// --- Tints

// The main colours that the keys ask for, each as opaque as it is to be strong.
template <class Apply>
void ForEachTint(const MTextureKeys& keys, const MBaseStyle& style, Apply apply) {
  for (size_t i = 0; i < keys.changeColorToMain.size(); ++i) {
    // An amount of 0 means no tint, and `apply` is not called. Several tints are applied one after
    // another in index order, each on the result of the one before.
    if (const uint8_t amount = keys.changeColorToMain[i]) apply(style.GetMainColors()[i].Faded(amount));
  }
}

void AdjustBitmap(MBitmap& bitmap, const MXMLItem& item) {
  // The neutral value is also the default, so a missing key changes nothing.
  const auto read = [&](const char* key, double neutral) {
    return static_cast<float>(ReadRealKey(item, key, neutral));
  };
  const auto differs = [](float value, float neutral) { return std::abs(value - neutral) >= 1e-20f; };

  const float contrast = read("changecontrast", 1), brightness = read("changebrightness", 0);
  // The bitmap is left alone when both values are neutral. Otherwise they are passed in units of
  // 1/255: a contrast of 1.5 becomes 382, and a brightness of 0.5 becomes 127.
  if (differs(contrast, 1) || differs(brightness, 0)) {
    bitmap.ChangeContrastBrightness(static_cast<int32_t>(contrast * 255), static_cast<int32_t>(brightness * 255));
  }
  const float offset = read("changesaturation", 0), factor = read("multiplysaturation", 1);
  // The offset is passed as a whole number, but the factor keeps its fraction.
  if (differs(offset, 0) || differs(factor, 1)) bitmap.AdjustSaturation(static_cast<int32_t>(offset), factor);
}

// --- Textures and states

MTexturedStyle::Texture LoadTexture(const MXMLItem& item, const MBaseStyle& style, const MTextureKeys& inherited) {
  // The inherited keys are those of the state, and attributes of the image itself override them
  // for this texture alone.
  MTexturedStyle::Texture texture = {ReadTextureKeys(item, inherited), MBitmap()};
  // Two corners and at least one pixel between them must fit. A horizontal corner of 5 makes the
  // minimal width at least 11, even if the key asks for less.
  texture.minimalSize = {std::max(texture.minimalSize.width, 2 * texture.corner.x + 1),
                         std::max(texture.minimalSize.height, 2 * texture.corner.y + 1)};
  style.LoadStyleBitmap(texture.bitmap, item.GetRequiredAttribute("id"), false);
  // This comes before the tints, so that contrast, brightness and saturation are changed on the
  // package's own picture and not on the user's colours.
  AdjustBitmap(texture.bitmap, item);
  ForEachTint(texture, style, [&](MColor tint) {
    if (texture.colorizeWithSaturation) {
      texture.bitmap.Colorize(tint);
    } else {
      texture.bitmap.ReplaceHue(tint);
    }
  });
  return texture;
}

// Builds one state from its sub-item: first the keys, then the textures with those keys as their
// defaults, and last the tints of the plain colours.
MTexturedStyle::StateImage LoadStateImage(MXMLItem& item, const MBaseStyle& style, const TextureDefaults& inherited) {
  MTexturedStyle::StateImage image = {ReadStateKeys(item, inherited.state), true, {}};
  const MTextureKeys keys = ReadTextureKeys(item, inherited.texture);

  MXMLItemIterator textures(&item, "image");
  while (const MXMLItem* texture = textures.Next()) image.textures.push_back(LoadTexture(*texture, style, keys));
  // The first texture determines the size. The "width" and "height" keys therefore count only for
  // a state without images.
  if (!image.textures.empty()) image.size = image.textures.front().GetSize();

  // Only the plain colours are tinted here, with the keys of the state. The textures have had
  // their tints in LoadTexture, with keys that may differ from these.
  ForEachTint(keys, style, [&](MColor tint) {
    TintColor(image.color, tint, keys.colorizeWithSaturation);
    TintColor(image.rectangleColor, tint, keys.colorizeWithSaturation);
  });
  return image;
}

}  // namespace

void MTexturedStyle::Element::Load(const MXMLItem& item, const MBaseStyle& style) {
  const TextureDefaults defaults = {ReadTextureKeys(item, {}), ReadStateKeys(item, {})};
  for (int state = Normal; state < kStateCount; ++state) {
    const auto& names = kStateNames[state];
    // Only the normal state has to be described.
    MXMLItem* description = state == Normal ? item.GetRequiredSubItem(names.item) : item.FindSubItem(names.item);
    // A state without a description is reset to an empty image, so nothing remains from an earlier
    // Load.
    states[state] = description ? LoadStateImage(*description, style, defaults) : StateImage();
    // The opacity is read from the element, so a state can have one without having a sub-item. It
    // is full, 255, when the key is missing.
    alphas[state] = ReadByteKey(item, names.alphaKey, 255);
  }
  border = {ReadIntegerKey(item, "borderx", 0), ReadIntegerKey(item, "bordery", 0)};
  contentOffset = {ReadIntegerKey(item, "contentoffsetx", 0), ReadIntegerKey(item, "contentoffsety", 0)};
}
