// What all styles share: the package that holds their definition, the user's settings that are laid over it, and the
// tables of colours, measures, pictures, fonts and cursors that Initialize fills from it. It measures controls, and
// leaves their painting to MTexturedStyle.
//
// The sources are in base/: packages, definition, fonts, geometry.
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "graphics/MBitmap.h"
#include "graphics/text/MFont.h"
#include "gui/style/MStyle.h"
#include "gui/style/faces.h"
#include "gui/system/MCursor.h"

class MResourcePackage;

class MBaseStyle : public MStyle {
 public:
  // For faces, captions, editors and selectors. The definition says what is tinted with them, and how much.
  using MainColors = std::array<MColor, 4>;

  // --- Packages and settings

  void LoadPackage(MStream& source) override;
  void SavePackage(MStream& target) override;
  // The resource "mstyle" of the module, or else the file "mstyle.mrf" beside it or in the current folder.
  void LoadDefaultPackage() { m_package = ReadDefaultPackage(); }
  void LoadDefaultPackage(MResourcePackage& moduleResources, const MString& moduleFolder) {
    m_package = ReadDefaultPackage(moduleResources, moduleFolder);
  }
  // Throws when none has been loaded.
  MResourcePackage& GetResourcePackage() const;

  // The settings are the main colours and the zoom.
  void LoadSettings(const MXMLItem& settings) override;
  void SaveSettings(MXMLItem& settings) const override;
  void SetMainColors(const MainColors& colors);

  // Without a package it takes the default one. A damaged definition throws, and leaves the style half read.
  void Initialize(MWindows* windows) override;
  // The way to change a style that windows are using: `change` loads a package or settings, and the style is
  // initialized again. When either throws, the style is put back as it was before the exception goes on.
  virtual void Reconfigure(const std::function<void()>& change);
  bool EditConfiguration(MControl* parent) override;

  // --- What Initialize has read

  const MainColors& GetMainColors() const { return m_mainColors; }
  double GetZoomX() const { return m_zoomX; }
  double GetZoomY() const { return m_zoomY; }
  // Whether check marks are enlarged. They keep their size unless the definition has "zoommarks".
  bool AreMarksZoomed() const { return m_areMarksZoomed; }
  // A picture of the package; one transparent pixel when there is no such resource. Throws when that makes too many
  // pixels for one style.
  void LoadStyleBitmap(MBitmap& bitmap, const MString& id, bool zoom) const;
  // The colour as faint or as strong as the definition wants it in a state of MDrawState.
  MColor FadeForState(MColor color, uint8_t state) const;

  MBitmap* GetIcon(MStdIcon icon) override { return m_icons.Find(icon); }
  MBitmap* GetBitmap(MStdBitmap bitmap) override { return m_bitmaps.Find(bitmap); }
  MFont* GetFont(MStdFont font) override { return m_fonts.Find(font); }
  MCursor* GetCursor(MStdCursor cursor) override { return m_cursors.Find(cursor); }
  MColor GetColor(MStdColor color, const MControl* control = nullptr, uint8_t state = MDrawEnabled) const override;
  int32_t GetMetric(MStdMetric metric) const override { return m_metrics.Get(metric); }
  uint8_t GetTextShadowAlpha(const MControl& control) const override;
  int32_t ScaleX(int32_t size) const override { return static_cast<int32_t>(size * m_zoomX); }
  int32_t ScaleY(int32_t size) const override { return static_cast<int32_t>(size * m_zoomY); }

  // --- Geometry

  // With a window's border, the caption has no border of its own above it.
  virtual int32_t GetCaptionHeight(MControlType type, MCaptionType caption, bool windowBorder) const = 0;
  virtual MSize GetBorderSize(MControlType type, Border border) const = 0;

  void GetCaptionRect(const MControl& control, MRect& rect) const override;
  int32_t GetOuterSize(const MControl& control, bool vertical, int32_t innerSize) const override;
  int32_t GetInnerSize(const MControl& control, bool vertical, int32_t outerSize) const override;
  ClientRects ComputeClientRects(const MControl& control) const override;
  MSize ComputeClientRect(const MControl& control, MSize clientSize, Border border = Border::Client) const override;
  bool HitTest(const MControl& control, MPoint point) const override;
  bool IsInCaption(const MControl& control, MPoint point) const override;
  MSize GetDefaultClientSize(const MControl& control) const override;
  MSize GetDefaultSize(const MControl& control) const override;
  MSize GetCaptionSize(const MControl& control) const override;

  void AttachControl(MControl& control) override;
  void ForgetControl(MControl& /*control*/) override {}
  bool ProcessControlEvent(MControl& /*control*/, const MSystemEvent& /*event*/) override { return false; }
  MControl* GetCaptionButtonControl(MCaptionButton& /*button*/) const override { return nullptr; }

 protected:
  // An entry for each member of an enumeration. Controls may ask for numbers that are no members.
  template <class E, E last, class T>
  struct Table {
    static constexpr size_t kCount = static_cast<size_t>(last) + 1;
    static bool Has(E member) { return static_cast<size_t>(member) < kCount; }

    T& operator[](E member) { return entries[static_cast<size_t>(member)]; }
    T* Find(E member) { return Has(member) ? &(*this)[member] : nullptr; }
    T Get(E member) const { return Has(member) ? entries[static_cast<size_t>(member)] : T(); }
    template <class Visit>
    void ForEach(Visit visit) {
      for (size_t i = 0; i < kCount; ++i) visit(static_cast<E>(i), entries[i]);
    }

    std::array<T, kCount> entries{};
  };
  template <class T>
  using ByControlType = Table<MControlType, MControlType::MenuBar, T>;

  ByControlType<MSize> m_defaultSizes;  // zoomed
  ByControlType<MSize> m_minimalSizes;  // not zoomed

 private:
  using Package = std::shared_ptr<MResourcePackage>;

  struct ContentRendering {
    void Load(const MXMLItem& item);

    int8_t invert = -1;  // 0 or 1; anything else leaves it to the parent
    uint8_t textShadowAlpha = 0;
  };
  template <class T>
  using ByFont = Table<MStdFont, MStdFont::Large4, T>;

  static Package ReadPackage(MStream& source);
  static Package ReadDefaultPackage();
  static Package ReadDefaultPackage(MResourcePackage& moduleResources, const MString& moduleFolder);
  void ReadControlSizes(const MXMLItem& root);
  void ReadMetrics(const MXMLItem& root);
  void ReadPictures(const MXMLItem& root);
  void ReadFonts(const MXMLItem& fonts);
  void ReadCursors();
  void ReadColors(const MXMLItem& colors);
  void CountPixels(int64_t width, int64_t height) const;
  MSize GetBorder(const MControl& control, Border border) const;

  Package m_package;
  // A font reads its file in place, so it keeps its package alive when another is loaded.
  ByFont<Package> m_fontPackages;
  ByFont<MFont> m_fonts;
  Table<MStdCursor, MStdCursor::Hollow, MCursor> m_cursors;
  Table<MStdIcon, MStdIcon::Phone, MBitmap> m_icons;
  Table<MStdBitmap, MStdBitmap::Exclamation, MBitmap> m_bitmaps;
  Table<MStdColor, MStdColor::Blue, MColor> m_colors;
  Table<MStdMetric, MStdMetric::WindowBorderSizeY, int32_t> m_metrics;
  ByControlType<ContentRendering> m_contentRendering;
  struct {
    float disabled = 1, focused = 1, highlighted = 1, clicked = 1;
  } m_stateAlphas;
  MainColors m_mainColors;
  double m_zoomX = 1;
  double m_zoomY = 1;
  bool m_areMarksZoomed = false;
  mutable int64_t m_pixelCount = 0;  // of all pictures that have been loaded since Initialize began
};
