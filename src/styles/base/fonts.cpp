// MBaseStyle: its fonts. Each is the first installed family that the definition names, or else a file in the package.
// A definition from another system may count on families that only that one has: the module's own font stands in.
#include <algorithm>

#include "core/MException.h"
#include "io/xml/MResourcePackage.h"
#include "styles/MBaseStyle.h"
#include "styles/keys.h"

namespace {

struct FontSize {
  float height = 0;
  float width = 0;  // 0 keeps the proportions
};

struct FontScale {
  // What is not given is inherited, and then scaled once more. Definitions count on that.
  FontSize Read(const MXMLItem& item, FontSize inherited) const {
    return {static_cast<float>(ReadRealKey(item, "height", inherited.height * factor) * factor * zoomY),
            static_cast<float>(ReadRealKey(item, "width", inherited.width * factor) * factor * zoomX)};
  }

  double factor, zoomX, zoomY;
};

bool IsSet(const MXMLItem& item, const char* key) { return ReadIntegerKey(item, key, 0) != 0; }

// The "face" that has been loaded; null when none of them is installed.
const MXMLItem* LoadInstalledFace(MFont& font, MXMLItem& description) {
  MXMLItemIterator faces(&description, "face");
  while (const MXMLItem* face = faces.Next()) {
    const MString name = face->GetAttributeDefault("name", "");
    if (name.IsEmpty()) continue;
    try {
      font.LoadSystemFont(name, IsSet(*face, "bold"), IsSet(*face, "italic"), true);
      return face;
    } catch (const MException&) {
      continue;
    }
  }
  return nullptr;
}

void LoadPackagedFace(MFont& font, const MXMLItem& description, MResourcePackage& package) {
  MMemoryStream& file = *package.GetResource(description.GetRequiredAttribute("id"))->GetMemoryStream();
  font.LoadFromMemory(file.GetCurrentData(), static_cast<size_t>(file.GetSize()));
  font.ApplyStyle(IsSet(description, "bold"), IsSet(description, "italic"));
}

// Some faces come in a few sizes only. Each letter that is drawn is kept, so none may fill a screen.
void SetNearestSize(MFont& font, FontSize size) {
  constexpr float kLargest = 1000;
  size = {std::min(size.height, kLargest), std::min(size.width, kLargest)};
  if (size.height < 1 && size.width < 1) return;
  do {
    try {
      font.SetSizeD(size.height, size.width);
      return;
    } catch (const MException&) {
      size.height *= 0.9f;
    }
  } while (size.height >= 1);
}

}  // namespace

void MBaseStyle::ReadFonts(const MXMLItem& fonts) {
  Package builtIn;
  m_fonts.ForEach([&](MStdFont member, MFont& font) {
    const bool isEnlarged = member == MStdFont::Large4 && !fonts.FindSubItem(EnumToString(member));
    MXMLItem& description = *fonts.GetRequiredSubItem(EnumToString(isEnlarged ? MStdFont::Large3 : member));
    const FontScale scale = {isEnlarged ? 3.0 : 1.0, m_zoomX, m_zoomY};

    FontSize size = scale.Read(description, {12, 0});
    if (const MXMLItem* face = LoadInstalledFace(font, description)) {
      size = scale.Read(*face, size);
      m_fontPackages[member] = nullptr;
    } else if (description.FindAttribute("id")) {
      LoadPackagedFace(font, description, *m_package);
      m_fontPackages[member] = m_package;
    } else {
      if (!builtIn) builtIn = ReadDefaultPackage();
      const MXMLItem& ownFonts = *builtIn->GetIndex().GetRequiredSubItem("fonts");
      LoadPackagedFace(font, *ownFonts.GetRequiredSubItem(EnumToString(member)), *builtIn);
      m_fontPackages[member] = builtIn;
    }
    SetNearestSize(font, size);
    font.characterSpacing = ReadIntegerKey(description, "spacebetweenchars", 0);
  });
}
