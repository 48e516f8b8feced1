// MBaseStyle: reading the part of a definition that every style has.
#include <algorithm>

#include "io/files/contents.h"
#include "io/image/MPixelImage.h"
#include "io/xml/MResourcePackage.h"
#include "styles/MBaseStyle.h"
#include "styles/keys.h"
#include "styles/tints.h"

namespace {

constexpr double kLeastPictureZoom = 1.5;  // a little larger, a picture would only be blurred

// A zoom that would leave nothing to see, or to undo it with, comes from a damaged file.
double ReadZoom(const MXMLItem& root, const char* key) {
  // A missing key gives 1. A value out of range is not clamped but dropped: 20 gives 1, not 10.
  // NaN fails both comparisons and ends as 1 too.
  const double zoom = ReadRealKey(root, key, 1);
  return zoom >= 0.1 && zoom <= 10 ? zoom : 1;
}

}  // namespace

// The order of the steps matters. The zoom must be known before sizes, metrics and pictures are
// scaled, the control sizes must stand before ReadMetrics widens those of the check box, and the
// main colours must be there before ReadColors tints with them.
void MBaseStyle::Initialize(MWindows* windows) {
  MStyle::Initialize(windows);
  if (!m_package) LoadDefaultPackage();
  MXMLItem& root = m_package->GetIndex();
  // CountPixels only adds, so without this reset each new initialization would start with the
  // pixels of the one before.
  m_pixelCount = 0;

  for (size_t i = 0; i < m_mainColors.size(); ++i) {
    m_mainColors[i] = ReadColorKey(root, NumberedKey("maincolor", i), "FFFFFFFF");
  }
  root.GetRequiredAttribute("iconcolor");  // every definition has one, though icons are drawn in their own colours
  m_zoomX = ReadZoom(root, "ResizeX");
  m_zoomY = ReadZoom(root, "ResizeY");
  ReadControlSizes(root);
  ReadMetrics(root);
  ReadPictures(root);
  ReadFonts(*root.GetRequiredSubItem("fonts"));
  ReadCursors();
  ReadColors(*root.GetOrAddSubItem("colors"));

  // Items that the definition lacks are added empty, so Load finds no attributes in them and takes
  // its defaults.
  MXMLItem& rendering = *root.GetOrAddSubItem("contentrendering");
  m_contentRendering.ForEach(
      [&](MControlType type, ContentRendering& entry) { entry.Load(*rendering.GetOrAddSubItem(EnumToString(type))); });
}

// Each table falls back on the general value of the other one. Definitions count on that.
void MBaseStyle::ReadControlSizes(const MXMLItem& root) {
  const MXMLItem& defaults = *root.GetRequiredSubItem("defaultcontrolsizes");
  const MXMLItem& minima = *root.GetRequiredSubItem("minimalcontrolsizes");
  // Sets the minimum and returns the default size, both without zoom. For a type with no keys of
  // its own, a general default of 20 and a general minimum of 30 give a minimum of 20 and a
  // default of 30.
  const auto read = [&](MControlType type, const MString& axis, int32_t& minimal) {
    const MString key = EnumToString(type) + axis;
    minimal = ReadIntegerKey(minima, key, ReadIntegerKey(defaults, axis, 12));
    // Uses the minimum that the line above has just set, so a default without its own key is never
    // below it. A default with its own key is taken as it is; GetDefaultSize applies the minimum
    // later.
    return ReadIntegerKey(defaults, key, std::max(ReadIntegerKey(minima, axis, 12), minimal));
  };
  m_minimalSizes.ForEach([&](MControlType type, MSize& minimal) {
    // Types up to Window keep zero in both tables. Both are cleared first because the style may be
    // initialized again.
    minimal = m_defaultSizes[type] = {};
    if (type <= MControlType::Window) return;
    m_defaultSizes[type] = {ScaleX(read(type, "x", minimal.width)), ScaleY(read(type, "y", minimal.height))};
  });
}

void MBaseStyle::ReadMetrics(const MXMLItem& root) {
  using enum MStdMetric;
  m_metrics.ForEach([&](MStdMetric metric, int32_t& value) { value = ReadIntegerKey(root, EnumToString(metric), 0); });

  // The vertical zoom alone decides, since the marks are square measures that are scaled with
  // ScaleY.
  m_areMarksZoomed = m_zoomY >= kLeastPictureZoom && ReadIntegerKey(root, "zoommarks", 0) != 0;
  for (const MStdMetric metric : {CheckBoxIconSize, ListBoxItemCheckBoxSize, TreeItemCheckBoxSize}) {
    if (m_areMarksZoomed) m_metrics[metric] = ScaleY(m_metrics[metric]);
  }
  // This has to follow the scaling of the marks, so that a check box is at least as wide as the
  // mark it will show. Negative heights become 0.
  for (MSize* size : {&m_defaultSizes[MControlType::CheckBox], &m_minimalSizes[MControlType::CheckBox]}) {
    *size = {std::max(size->width, m_metrics[CheckBoxIconSize]), std::max(size->height, 0)};
  }
  // Horizontal measures go through ScaleX and vertical ones, below, through ScaleY. A metric must
  // stand in one list only, or it would be scaled twice; those in neither keep the definition's
  // value.
  for (const MStdMetric metric :
       {VSplitterSize, XSpaceInMContent, XBorderInMContent, WindowBorderSizeX, MaxStdIconSizeX, MaxStdBitmapSizeX}) {
    m_metrics[metric] = ScaleX(m_metrics[metric]);
  }
  for (const MStdMetric metric :
       {DefaultListBoxItemHeight, DefaultTreeItemHeight, HSplitterSize, MaxStdIconSizeY, MaxStdBitmapSizeY}) {
    m_metrics[metric] = ScaleY(m_metrics[metric]);
  }
}

void MBaseStyle::ReadPictures(const MXMLItem& root) {
  // Serves icons and bitmaps alike. The inversion comes after loading, so it also reaches a
  // picture that was replaced by its sharper one or resized.
  const auto read = [&](auto& table, const MString& prefix, const char* invertKey) {
    const bool invert = ReadIntegerKey(root, invertKey, 0) != 0;
    table.ForEach([&](auto member, MBitmap& bitmap) {
      LoadStyleBitmap(bitmap, prefix + EnumToString(member), true);
      if (invert) bitmap.InvertColors();
    });
  };
  read(m_icons, "icon", "inverticons");
  read(m_bitmaps, "bitmap", "invertbitmaps");
}

// One picture of a few kilobytes can serve for many, and each is kept in its whole size.
void MBaseStyle::CountPixels(int64_t width, int64_t height) const {
  // The total is mutable because LoadStyleBitmap is const, and later calls from outside Initialize
  // add to it as well.
  m_pixelCount += width * height;
  if (m_pixelCount > MPixelImage::kMostPixels) ThrowInvalidContents("The pictures are too large.");
}

void MBaseStyle::LoadStyleBitmap(MBitmap& bitmap, const MString& id, bool zoom) const {
  MResourcePackage& package = GetResourcePackage();
  // Reading counts, too: the zoom may make nothing of a large one.
  const auto read = [&](const MString& resource) {
    bitmap.LoadTGAFromResource(package, resource);
    CountPixels(bitmap.GetWidth(), bitmap.GetHeight());
  };
  if (package.HasResource(id)) {
    read(id);
  } else {
    bitmap = MBitmap(1, 1, true);
  }
  // One axis is enough: 0.9 by 1.2 resizes, while 1.2 by 1.2 leaves the picture alone, although
  // ScaleX and ScaleY still enlarge measures by 1.2.
  const bool isWorthZooming = std::min(m_zoomX, m_zoomY) < 1 || std::max(m_zoomX, m_zoomY) >= kLeastPictureZoom;
  if (!zoom || !isWorthZooming) return;
  // Taken from the ordinary picture, before a sharper one may replace it. At zoom 2, a picture of
  // 16 by 16 with a sharper one of 32 by 32 aims at 32 by 32 and counts 256 + 1024 + 1024 pixels.
  const MSize size = {ScaleX(bitmap.GetWidth()), ScaleY(bitmap.GetHeight())};
  // Counted before Resize, so that too large a result throws before it is made.
  CountPixels(size.width, size.height);
  // A package may have the picture in twice the size too.
  if (const MString sharper = id + "@2x"; size.height > bitmap.GetHeight() && package.HasResource(sharper)) {
    read(sharper);
  }
  bitmap.Resize(size.width, size.height);
}

void MBaseStyle::ReadCursors() {
  m_cursors.ForEach([&](MStdCursor member, MCursor& cursor) {
    MResourcePackage::Resource& resource = *m_package->GetResource("cursor" + EnumToString(member));
    // Loaded apart from the cursor, which is cleared only once the picture has been read and
    // counted.
    auto image = std::make_unique<MBitmap>();
    image->LoadTGA(resource.GetStream(), true);
    CountPixels(image->GetWidth(), image->GetHeight());
    cursor.Clear();
    cursor.image = std::move(image);
    cursor.hotX = static_cast<int16_t>(ReadIntegerKey(*resource.entry, "hotx", 0));
    cursor.hotY = static_cast<int16_t>(ReadIntegerKey(*resource.entry, "hoty", 0));
    cursor.minAlpha = ReadByteKey(*resource.entry, "minalpha", 50);
  });
}

void MBaseStyle::ReadColors(const MXMLItem& colors) {
  m_colors.ForEach([&](MStdColor member, MColor& color) {
    const MString name = EnumToString(member);
    color = ReadRequiredColorKey(colors, name);
    // The tints build on one another in the order of the main colours, so swapping them can change
    // the result. A missing amount is 0 and skips the tint.
    for (size_t i = 0; i < m_mainColors.size(); ++i) {
      const uint8_t amount = ReadByteKey(colors, NumberedKey(name + "changecolortomain", i), 0);
      if (amount > 0) TintColor(color, m_mainColors[i].Faded(amount), true);
    }
  });
  const auto factor = [&](const char* key) { return static_cast<float>(ReadRealKey(colors, key, 1)); };
  // The order must match the members of m_stateAlphas. A missing factor is 1, which leaves the
  // alpha as it is.
  m_stateAlphas = {factor("disabledalpha"), factor("focusedalpha"), factor("highlightedalpha"), factor("clickedalpha")};
}

void MBaseStyle::ContentRendering::Load(const MXMLItem& item) {
  // Without the key it is -1, which AttachControl passes over on its way to the parent.
  invert = static_cast<int8_t>(ReadIntegerKey(item, "invert", -1));
  textShadowAlpha = ReadByteKey(item, "textshadowalpha", 100);
}
