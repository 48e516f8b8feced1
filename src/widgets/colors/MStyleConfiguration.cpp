#include "widgets/colors/MStyleConfiguration.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "gui/system/MWindows.h"
#include "io/streams/MMemoryStream.h"
#include "io/streams/MStdFileStream.h"
#include "styles/MStyleServices.h"
#include "styles/keys.h"
#include "values/UnitValues.h"
#include "widgets/colors/MColorButton.h"
#include "widgets/colors/swatchPresets.h"
#include "widgets/dialogs/messages.h"
#include "widgets/files/MFileDialog.h"
#include "widgets/files/fileCommands.h"
#include "widgets/labels/MStatic.h"
#include "widgets/values/MTracker.h"

namespace {

constexpr const char* kColorLabels[] = {"General control background", "Control title background",
                                        "Background of editors", "Highlight of selectors"};
constexpr char kFileDialogName[] = "BaseStyleLoadDialog";
constexpr char kDefinitionError[] = "Error loading specified style definition.";
constexpr char kWarning[] =
    "When you select different style, size of most control will change. However some of the properties cannot be "
    "adjusted correctly, so the style will be fully updated after you restart the application.";

constexpr double kMinZoom = 0.8;
constexpr double kMaxZoom = 2;
constexpr double kZoomStep = 0.1;

MString GetPresetKey(size_t index) { return NumberedKey("value", index); }

MFileFilter GetDefinitionFilter() { return MakeFileFilter(Translate("Style definition files"), {"mrf"}); }

}  // namespace

void InstallStyleConfiguration() {
  g_StyleServices.editBaseStyle = [](MControl* owner, MBaseStyle& style) {
    return MBaseStyleConfiguration(owner, style).Run();
  };
  g_StyleServices.editTexturedStyle = [](MControl* owner, MTexturedStyle& style) {
    return MTexturedStyleConfiguration(owner, style).Run();
  };
}

// --- MBaseStyleConfiguration

MBaseStyleConfiguration::MBaseStyleConfiguration(MControl* ownerControl, MBaseStyle& configured, WithoutControls)
    : MControl(nullptr, "MBaseStyleConfiguration"), m_style(configured), m_colors(configured.GetMainColors()) {
  CreateWindow(ownerControl, Translate("Style configuration"));
  SaveOnlyPlacement();
  m_style.SaveSettings(m_savedSettings);
}

MBaseStyleConfiguration::MBaseStyleConfiguration(MControl* ownerControl, MBaseStyle& configured)
    : MBaseStyleConfiguration(ownerControl, configured, WithoutControls()) {
  CreateColorRows(*this);
  MLayout& row = AddLayout<MLayoutHorizontal>();
  row.Add<MButton>("loaddef", Translate("Load definition"), [this] { LoadDefinition(); })
      .SetHelpText(Translate("<name>Load definition button</name> loads style resource from a file."));
  row.Add<MButton>("savedef", Translate("Save definition"), [this] { SaveDefinition(); })
      .SetHelpText(Translate("<name>Save definition button</name> saves current style resource into a file."));
  CreateOkCancelButtons(row);
}

void MBaseStyleConfiguration::CreateColorRows(MControl& panel) {
  std::vector<MString> keys;
  panel.AddLayout<MLayoutGrid>(4);
  for (size_t i = 0; i < m_colors.size(); ++i) {
    auto& button = panel.Add<MColorSelectButton>(NumberedKey("maincoloreditor", i), &m_colors[i]);
    panel.AddLabeledControl(Translate(kColorLabels[i]), button);
    button.SetCaption(Format(Translate("Main color {0}"), static_cast<int32_t>(i)));
    button.SetHelpText(Translate("<name>Color button</name> shows a color editor to configure particular color."));
    button.minClientSizeY = 32;
    button.flags.enableSaveState = false;
    button.changeEvent.Connect(this, [this] { ApplyMainColors(); });
    keys.push_back(GetPresetKey(i));
  }
  if (!g_AddSwatchPresetBar) return;
  g_AddSwatchPresetBar(panel, {.library = "mbasestyleconfiguration",
                               .attributes = keys,
                               .swatchSize = {24, 24},
                               .store = [this](MXMLItem& preset) { StorePreset(preset); },
                               .load = [this](const MXMLItem& preset) { LoadPreset(preset); }});
}

void MBaseStyleConfiguration::CreateOkCancelButtons(MLayout& row) {
  auto& ok = row.Add<MButton>("ok", MStdIcon::Ok);
  ok.modalValue = MModalValue::Ok;
  ok.SetHelpText(Translate("<name><img icon=ok> button</name> accepts the settings and closes the window."));
  auto& cancel = row.Add<MButton>("cancel", MStdIcon::Cancel, [this] { CancelChanges(); });
  cancel.SetHelpText(Translate("<name><img icon=cancel> button</name> cancels any changes."));
  ok.layoutRatioY = cancel.layoutRatioY = 0;
}

bool MBaseStyleConfiguration::Run() {
  ShowModal(kKeepOwner);
  return m_isChanged;
}

bool MBaseStyleConfiguration::Apply(const std::function<void()>& change, const MString& message) {
  std::optional<MException> failure;
  try {
    m_style.Reconfigure(change);
    m_isChanged = true;
  } catch (const MException& error) {
    failure = error;
  }
  m_colors = m_style.GetMainColors();
  g_Windows->RefreshStyle(&m_style);
  Invalidate();
  if (failure) message.IsEmpty() ? ShowErrorMessage(*failure, this) : ShowErrorMessage(message, this);
  return !failure;
}

void MBaseStyleConfiguration::ApplyMainColors() {
  Apply([this] { m_style.SetMainColors(m_colors); });
}

void MBaseStyleConfiguration::StorePreset(MXMLItem& preset) const {
  for (size_t i = 0; i < m_colors.size(); ++i) preset.SetAttribute(GetPresetKey(i), m_colors[i].ToHexText());
}

void MBaseStyleConfiguration::LoadPreset(const MXMLItem& preset) {
  for (size_t i = 0; i < m_colors.size(); ++i) {
    m_colors[i] = ReadColorKey(preset, GetPresetKey(i), m_colors[i].ToHexText());
  }
  ApplyMainColors();
}

void MBaseStyleConfiguration::CancelChanges() {
  Apply([this] { RestoreSettings(m_savedSettings); });
  Close(MModalValue::Cancel);
}

void MBaseStyleConfiguration::LoadDefinition() {
  const std::optional<MString> path =
      AskForFileToOpen(*this, kFileDialogName, Translate("Load style definition"), {GetDefinitionFilter()});
  if (!path) return;
  const auto content = std::make_shared<MMemoryStream>();
  const auto read = [=] {
    MStdFileStream(*path, MStdFileStream::ForReading).CopyTo(*content);
    content->Seek(0, MStream::FromStart);
  };
  try {
    if (!WaitForFile(*this, read)) return;
  } catch (const MException&) {
    return ShowErrorMessage(Translate(kDefinitionError), this);
  }
  Apply([&] { m_style.LoadPackage(*content); }, Translate(kDefinitionError));
}

void MBaseStyleConfiguration::SaveDefinition() {
  const std::optional<MString> path =
      AskForFileToSave(*this, kFileDialogName, Translate("Save style definition"), {GetDefinitionFilter()});
  if (!path) return;
  try {
    const auto content = std::make_shared<MMemoryStream>();
    m_style.SavePackage(*content);
    content->Seek(0, MStream::FromStart);
    const auto write = [=] { ReplaceFile(*path, [=](MStream& file) { content->CopyTo(file); }); };
    static_cast<void>(WaitForFile(*this, write));
  } catch (const MException&) {
    ShowErrorMessage(Translate(kDefinitionError), this);
  }
}

// --- MTexturedStyleConfiguration

MTexturedStyleConfiguration::MTexturedStyleConfiguration(MControl* ownerControl, MTexturedStyle& configured)
    : MBaseStyleConfiguration(ownerControl, configured, WithoutControls()),
      m_texturedStyle(configured),
      m_zoomX(configured.GetZoomX()),
      m_zoomY(configured.GetZoomY()) {
  MLayout& buttons = AddLayout<MLayoutBottom>();
  MLayout& column = AddLayout<MLayoutVertical>();
  auto& warning = column.Add<MStaticMultiLine>("warning", MContentDataRef::FromRichText(Translate(kWarning)));
  warning.flags.plastic = true;
  warning.minClientSizeY = 48;  // three lines
  warning.layoutRatioY = 0;
  CreateStyleList(column);
  CreateSizePanel(column);
  auto& colors = column.Add<MPanel>("colors", MPanel::Framed);
  colors.SetCaption(Translate("Color settings"));
  colors.layoutRatioY = 0;
  CreateColorRows(colors);
  CreateOkCancelButtons(buttons);
}

void MTexturedStyleConfiguration::CreateStyleList(MLayout& column) {
  m_styles = &column.Add<MStringListBox>("styles");
  m_styles->SetCaption(Translate("Available styles"));
  m_styles->SetHelpText(Translate("<name>Available styles</name> define how all windows look. Click one to use it."));
  m_styles->minClientSizeX = 300;
  m_styles->minVisibleRows = 4;
  for (const MString& styleName : m_texturedStyle.GetStyleNames()) m_styles->EmplaceItem(styleName);
  ShowStyleName();
  m_styles->SelectEvent.Connect(this, [this] { ApplySettings(); });
}

void MTexturedStyleConfiguration::CreateSizePanel(MLayout& column) {
  auto& panel = column.Add<MPanel>("size", MPanel::Framed);
  panel.SetCaption(Translate("Size"));
  panel.layoutRatioY = 0;
  const auto addZoom = [&](const char* trackerName, const char* label, double& zoom) {
    auto value = std::make_unique<MValueStepPercents>(&zoom, kZoomStep, kMinZoom, kMaxZoom);
    value->defaultValue = 1;
    value->inc = value->maxinc = kZoomStep;
    auto& tracker = panel.Add<MTracker>(trackerName, std::move(value));
    tracker.stepsPerNotch = 1;
    tracker.SetHelpText(Translate("<name>Size</name> makes everything in the windows wider (X) or higher (Y)."));
    panel.AddLabeledControl(label, tracker);
    tracker.changeEvent.Connect(this, [this] { ApplySettings(); });
  };
  addZoom("resizex", "X", m_zoomX);
  addZoom("resizey", "Y", m_zoomY);
}

void MTexturedStyleConfiguration::ShowStyleName() {
  m_styles->SetSelected(m_styles->FindItem(m_texturedStyle.GetStyleName()), false);
}

void MTexturedStyleConfiguration::ApplySettings() {
  MXMLItem settings;
  m_texturedStyle.SaveSettings(settings);
  settings.SetAttributeDouble("ResizeX", m_zoomX);
  settings.SetAttributeDouble("ResizeY", m_zoomY);
  const MString chosen = m_styles->GetCurrentItemText();
  if (!chosen.IsEmpty()) settings.SetAttribute("Style", chosen);
  const auto load = [&] {
    chosen.IsEmpty() ? m_texturedStyle.MBaseStyle::LoadSettings(settings) : m_texturedStyle.LoadSettings(settings);
  };
  if (!Apply(load)) ShowStyleName();
}
