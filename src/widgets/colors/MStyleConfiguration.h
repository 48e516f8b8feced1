// The modal windows in which the user changes the running style; MStyle::EditConfiguration opens them. Every change is
// applied at once, to all windows of that style: Ok only closes, and Cancel goes back to the settings of the start.
// A change that fails is shown in a box, and leaves the style as it was.
#pragma once

#include "gui/controls/MControl.h"
#include "io/xml/MXMLItem.h"
#include "styles/MTexturedStyle.h"
#include "widgets/lists/MListBox.h"

// The main colours, and loading and saving the whole definition.
class MBaseStyleConfiguration : public MControl {
 public:
  MBaseStyleConfiguration(MControl* ownerControl, MBaseStyle& configured);

  // Answers whether the style was changed.
  bool Run();

 protected:
  struct WithoutControls {};
  MBaseStyleConfiguration(MControl* ownerControl, MBaseStyle& configured, WithoutControls);

  void CreateColorRows(MControl& panel);
  void CreateOkCancelButtons(MLayout& row);
  // Answers whether it worked. Without a message a failure is told in its own words.
  bool Apply(const std::function<void()>& change, const MString& message = {});
  virtual void RestoreSettings(const MXMLItem& settings) { m_style.LoadSettings(settings); }

 private:
  void ApplyMainColors();
  void StorePreset(MXMLItem& preset) const;
  void LoadPreset(const MXMLItem& preset);
  void CancelChanges();
  void LoadDefinition();
  void SaveDefinition();

  MBaseStyle& m_style;
  MXMLItem m_savedSettings;
  MBaseStyle::MainColors m_colors;  // what the buttons edit
  bool m_isChanged = false;
};

// The installed styles, the zoom and the main colours.
class MTexturedStyleConfiguration : public MBaseStyleConfiguration {
 public:
  MTexturedStyleConfiguration(MControl* ownerControl, MTexturedStyle& configured);

 private:
  void CreateStyleList(MLayout& column);
  void CreateSizePanel(MLayout& column);
  void ShowStyleName();
  void ApplySettings();
  void RestoreSettings(const MXMLItem& settings) override { m_texturedStyle.LoadSettingsOrBuiltIn(settings); }

  MTexturedStyle& m_texturedStyle;
  MStringListBox* m_styles = nullptr;
  double m_zoomX;
  double m_zoomY;
};

// Enters both with the styles.
void InstallStyleConfiguration();
