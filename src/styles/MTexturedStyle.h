// The style of the product. It paints every control from elements: pictures and coloured rectangles for each state,
// which the definition in its package describes. The packages are the "mrf" files of the style folder, and the user's
// settings choose among them.
//
// The sources are in textured/: selection of the package, elements and the sections that they stand in, geometry,
// painting. The buttons in captions are widgets, and come through MStyleServices.
#pragma once

#include <memory>
#include <optional>

#include "core/containers/MStringList.h"
#include "styles/MBaseStyle.h"

class MTexturedStyle : public MBaseStyle {
 public:
  // See textured/Element.h.
  struct Texture;
  struct StateImage;
  struct Element;
  // See textured/Sections.h.
  struct Caption;
  struct CaptionedSection;
  struct ButtonSection;
  struct CheckBoxSet;
  struct SliderSection;
  struct DialSection;
  struct ScrollBarSection;
  struct ItemSection;
  struct ElementPair;
  struct Sections;
  // See widgets/captions.
  class ControlCaptionInstance;
  class SpecialCaptionButtonTag;

  MTexturedStyle();
  ~MTexturedStyle() override;

  MStyleInfo GetInfo() const override;

  // --- Choosing a package

  // The user's folder when it exists, even empty, else the common one.
  MString GetStyleFolder() const override;
  // The packages in that folder, sorted.
  MStringList GetStyleNames() const;
  const MString& GetStyleName() const { return m_styleName; }
  // Loads the package that "Style" names, or else "Default", or else the first one. Throws when there is none.
  void LoadSettings(const MXMLItem& settings) override;
  // The same for the start, when there must be a style: without a package that can be read, and initialized, it is the
  // module's own. The choice is kept, for when the package is whole again.
  void LoadSettingsOrBuiltIn(const MXMLItem& settings);
  void SaveSettings(MXMLItem& settings) const override;

  void Initialize(MWindows* windows) override;
  void Reconfigure(const std::function<void()>& change) override;
  bool EditConfiguration(MControl* parent) override;
  MRenderer* GetRenderer() const override { return m_renderer.get(); }
  const Sections& GetSections() const { return *m_sections; }

  // --- Geometry

  // Null when such a control has no caption.
  const Caption* GetCaptionRecord(MControlType type, MCaptionType caption) const;
  int32_t GetCaptionHeight(MControlType type, MCaptionType caption, bool windowBorder) const override;
  MSize GetBorderSize(MControlType type, Border border) const override;
  ClientRects ComputeClientRects(const MControl& control) const override;
  MSize GetCaptionSize(const MControl& control) const override;
  void AdjustContentRect(const MControl& control, MRect& rect) const override;
  double GetTrackerValueAt(const MControl& tracker, int32_t x) const override;
  MRect GetTrackerValueButtonRect(const MControl& tracker) const override;
  bool HandleScrollBarMouse(MControl& scrollBar, const MSystemEvent& event) override;
  MStdCursor GetScrollBarCursor(const MControl& scrollBar, MPoint point) const override;

  // --- Captions

  void AttachControl(MControl& control) override;
  void ForgetControl(MControl& control) override;
  MControl* GetCaptionButtonControl(MCaptionButton& button) const override;

  // --- Painting

  void DrawBackground(MControl& control, MDrawer& drawer) override;
  void DrawItemCheckBox(const MControl& control, MDrawer& drawer, MCheckBoxState state, const MRect& rect) override;
  void DrawListItemBackground(const MControl& control, MDrawer& drawer, const MRect& rect, ItemLook item) override;
  void DrawTreeExpandBox(const MControl& control, MDrawer& drawer, const MRect& rect, bool expanded) override;
  void DrawTreeLine(const MControl& control, MDrawer& drawer, MPoint from, MPoint to) override;
  void DrawTabItem(const MControl& control, MDrawer& drawer, const MRect& rect, bool selected) override;
  void DrawMenuBarItem(const MControl& control, MDrawer& drawer, const MRect& rect, bool selected,
                       bool enabled) override;
  void DrawSplitterBar(const MControl& control, MDrawer& drawer, const MRect& rect, bool vertical,
                       bool pressed) override;

 private:
  // Of each control type, from the main element of its section.
  struct BorderEntry {
    MSize border;
    MPoint contentOffset;
  };
  using BorderTable = ByControlType<BorderEntry>;

  void LoadBuiltIn(const MXMLItem& settings);
  void ReadDefinition(MWindows* windows);
  void ReadSections(const MXMLItem& root);
  void RegisterElementSize(const Element& element, MControlType type);
  // Nothing when the tracker shows no value button, or has no room for it.
  std::optional<int32_t> GetValueButtonWidth(const MControl& tracker) const;
  void DrawCaptionText(MControl& control, MDrawer& drawer, const Caption& caption);

  std::unique_ptr<MRenderer> m_renderer;
  std::unique_ptr<Sections> m_sections;
  BorderTable m_borders;
  MString m_styleName;
  std::unique_ptr<MXMLItem> m_startSettings;  // until the style has been initialized once
};
