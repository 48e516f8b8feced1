/*
 * Builds the settings window of one band from panels for type, general settings, dynamics and
 * harmonics; kIsDynamic decides at compile time whether the dynamics and the channel choice are
 * there. The Add helpers create a control, give it its help and bind it to a field of the band, so
 * that edits and refreshes run through m_bindings. What a plain binding can't express, such as the
 * pressed type button, the enabled controls and the channel names, is brought up to date by two
 * Update methods on the editor's refresh event.
 */
#include "dsp/editor/equalizer/MBandWindow.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "dsp/editor/equalizer/MAdvancedDynamicSettingsWindow.h"
#include "dsp/editor/equalizer/MBandMeters.h"
#include "dsp/editor/equalizer/MPictureButton.h"
#include "dsp/editor/equalizer/bandHelp.h"
#include "dsp/filters/FilterType.h"
#include "graphs/bands/bandPictures.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "richtext/MSTMLContent.h"
#include "values/MValueEnum.h"
#include "values/MValueList.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/tabs/MSelector.h"

namespace {

constexpr int32_t kGap = 4;
// Orders count from zero, so order 0 reads 12 dB/oct and order 2 reads 36 dB/oct.
constexpr int32_t kSlopePerOrder = 12;  // dB per octave

// The picture number in the markup must match the one registered below. The order is passed on
// plus one, as it counts from zero.
MContentDataRef MakeTypeContent(const MFilterTypeInfo& type, int32_t order, const MControl& button) {
  auto text = std::make_unique<MSTMLContent>("<tr><td autosize=1 valign=Center><img number=0><td valign=Center><b>" +
                                             FormatFilterTypeName(type, order + 1, "<p><i>"));
  text->document.RegisterPicture(0, &GetFilterTypeImage(type, button));
  return MContentDataRef(std::move(text));
}

}  // namespace

template <class Equalizer>
MBandWindow<Equalizer>::MBandWindow(MBandEditor<Equalizer>& editor, int32_t bandIndex)
    : MWindow(nullptr, kIsDynamic ? "EqBandSettingsDynamic" : "EqBandSettings",
              Format(Translate("Band {0} settings"), bandIndex + 1)),
      m_bindings(editor, bandIndex),
      m_band(m_bindings.band),
      m_kind(editor.options.controlKind),
      m_clipboard(*this, m_band, editor.equalizer.lock, {.copyAndPaste = true}) {
  SaveOnlyPlacement();
  SetHelpText(Translate(BandHelp::kWindow));
  // The clipboard changes the band without going through m_bindings, so the filters and the other
  // controls have to be updated from here.
  m_clipboard.changedEvent.Connect(this, [this] { m_bindings.editor.OnSettingsChanged(); });

  AddTypeButtons();
  AddGeneralPanel();
  if constexpr (kIsDynamic) AddDynamicsPanel();
  AddHarmonicsPanel();
  AddLayout<MLayoutOccupyBorder>(0, 0, 0, kGap);
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);

  // Sets the first state, as the refresh event comes only after a change. It uses m_order, m_gain
  // and m_q, so AddGeneralPanel must have run.
  UpdateTypeButtons();
  editor.refreshEvent.Connect(this, [this] { UpdateTypeButtons(); });
}

// The controls refer to members.
template <class Equalizer>
MBandWindow<Equalizer>::~MBandWindow() {
  DeleteChildren();
}

template <class Equalizer>
void MBandWindow<Equalizer>::OnClose() {
  // A closed window can live on in the band editor, so the meters can't wait for its destructor to
  // be disconnected. Without dynamics there are none, and the pointer is null.
  if (m_meters) m_meters->StopFeeding();
  MWindow::OnClose();
}

// --- The panels

template <class Equalizer>
void MBandWindow<Equalizer>::AddTypeButtons() {
  // The types stand at the left of the larger dynamic window and on top of the other. The cast
  // gives both branches the common type MLayout&.
  MLayout& side = kIsDynamic ? static_cast<MLayout&>(AddLayout<MLayoutLeft>()) : AddLayout<MLayoutTop>();
  MControl& panel = side.Add<MContainer>("bandtype");
  MLayout& rows = panel.AddLayout<MLayoutVertical>();
  MLayout* row = nullptr;
  // Relies on the types being numbered from 0 without gaps: the index is cast to a type here, and
  // UpdateTypeButtons does the same with a button's position in m_typeButtons.
  for (int32_t i = 0; i < static_cast<int32_t>(IdentifiersOf(Type{}).size()); ++i) {
    const auto type = static_cast<Type>(i);
    // The test for null gives the first type a row even if its info doesn't start one.
    if (!row || GetFilterTypeInfo(type).startsRow)
      row = &rows.Add<MContainer>(MString::FromInt64(i)).AddLayout<MLayoutHorizontal>();
    // The content is made from m_shownOrder when the button asks for it, so a changed order needs
    // no new button, just an Invalidate.
    auto& button = row->Add<MPictureButton>(EnumToString(type), [this, type](const MButton& shownOn) {
      return MakeTypeContent(GetFilterTypeInfo(type), m_shownOrder, shownOn);
    });
    // A click doesn't press the button itself. It changes the band, and the refresh that follows
    // lets UpdateTypeButtons switch the old button off and the new one on.
    button.clickEvent.Connect(this,
                              [this, type] { m_bindings.Edit(BandParameter::Type, [&] { m_band.type = type; }); });
    button.minClientSizeY = 35;
    button.SetHelpText(Translate(BandHelp::kTypes));
    // All the buttons share one help text, so the panel's help lists just the first.
    button.flags.listedInParentHelp = i == 0;
    button.leftDoubleClickEvent.Connect(this, [this] { Close(MModalValue::Ok); });
    m_typeButtons.push_back(&button);
  }
  AddLayout<MLayoutOccupyBorder>(kIsDynamic ? kGap : 0, kIsDynamic ? 0 : kGap);
}

template <class Equalizer>
void MBandWindow<Equalizer>::AddGeneralPanel() {
  MControl& panel = AddPanel("settings", "General", BandHelp::kGeneralPanel);
  MCaptionButton& invert = panel.AddCaptionButton("InvertGain", Translate("Invert gain"));
  invert.infoText = Translate(BandHelp::kInvertGain);
  invert.clickEvent.Connect(this, [this] { OnInvertGain(); });

  AddValue(panel, "freq", "Frequency", MakeBandFrequencyValue(m_bindings.index, Band::kCount), m_band.x,
           BandHelp::kFrequency);
  // Q, gain and order are remembered because UpdateTypeButtons enables them according to the type.
  m_q = &AddValue(panel, "Q", "Q", MakeBandQValue(m_band), m_band.width, BandHelp::kQ);
  m_gain = &AddValue(panel, "Gain", "Gain", m_band.y, BandHelp::kGain);

  StartListOfRows(panel);
  // The position in the list is the order itself, so the texts must run from 0 up to and including
  // kMaxOrder.
  for (int32_t order = 0; order <= Band::kMaxOrder; ++order)
    m_orderTexts.Append(Format("{0} dB/oct", kSlopePerOrder * (order + 1)));
  m_order = &AddSwitcher(panel, "Order", std::make_unique<MValueList>(0, m_orderTexts), m_band.order, BandHelp::kOrder);
  if constexpr (kIsDynamic) AddChannelSelector(panel);
}

template <class Equalizer>
void MBandWindow<Equalizer>::AddChannelSelector(MControl& panel) requires kIsDynamic {
  // The order of these values is that of the selector's items and of the columns in
  // UpdateChannelNames; change them together.
  enum Channels : int32_t { First, Both, Second };
  auto& selector = panel.Add<MSelector>("Channels");
  m_channels = &selector;
  selector.SetHelpText(Translate(BandHelp::kChannels));
  UpdateChannelNames();
  m_bindings.editor.refreshEvent.Connect(this, [this] { UpdateChannelNames(); });
  panel.AddLabeledControl(Translate("Channels"), selector);
  // The choice stands for two flags: First sets left alone, Second right alone, Both sets the two.
  // The setter can't clear both, and a band that has neither is shown as Second.
  m_bindings.Bind(
      selector, [this] { return !m_band.left   ? Second
                                : m_band.right ? Both
                                               : First; },
      [this](Channels channels) {
        m_band.left = channels != Second;
        m_band.right = channels != First;
      },
      kNoBandParameter);
}

template <class Equalizer>
void MBandWindow<Equalizer>::AddDynamicsPanel() requires kIsDynamic {
  auto& dynamics = m_band.dynamics;
  MControl& panel = AddPanel("Dynamics", "Dynamics", BandHelp::kDynamicsPanel);
  if (m_bindings.editor.options.hasSideChain) {
    AddCaptionSwitch(panel, panel.AddCaptionButton("SideChain", Translate("Side-chain"), MCaptionButton::Switch),
                     dynamics.sideChain, BandHelp::kSideChain);
  }
  MCaptionButton& advanced = panel.AddCaptionButton("Advanced", Translate("Advanced"));
  advanced.infoText = Translate(BandHelp::kAdvanced);
  advanced.clickEvent.Connect(this, [this] { OnAdvanced(); });
  AddCaptionSwitch(panel, panel.AddCaptionButton<MCaptionButtonEnable>(true, &panel), dynamics.enabled,
                   BandHelp::kEnable);

  AddValue(panel, "Dynamics", "Dynamics", dynamics.depth, BandHelp::kDynamics);
  AddValue(panel, "Attack", "Attack", dynamics.attack, BandHelp::kAttack);
  AddValue(panel, "Release", "Release", dynamics.release, BandHelp::kRelease);
  AddValue(panel, "Threshold", "Threshold", dynamics.threshold, BandHelp::kThreshold);
  AddValue(panel, "LevelGain", "Level gain", dynamics.levelGain, BandHelp::kLevelGain);
  AddValue(panel, "LinkChannels", "Link channels", dynamics.linkChannels, BandHelp::kLinkChannels);

  StartListOfRows(panel);
  AddSwitcher(panel, "Mode", std::make_unique<MValueEnum<MDynamicBandEqMode>>(MDynamicBandEqMode::FilteredCompensated),
              dynamics.mode, BandHelp::kMode);

  panel.AddLayout<MLayoutOccupyBorder>(0, kGap);
  // Kept so that OnClose can stop the feeding.
  m_meters = &panel.AddLayout<MLayoutTop>().Add<MBandMeters>("meters", m_bindings);
}

template <class Equalizer>
void MBandWindow<Equalizer>::AddHarmonicsPanel() {
  MControl& panel = AddPanel("Harmonics", "Harmonics", BandHelp::kHarmonicsPanel);
  panel.minClientSizeX = 450;
  AddCaptionSwitch(panel, panel.AddCaptionButton("Linear", Translate("Linear"), MCaptionButton::Switch),
                   m_band.harmonicsLinear, BandHelp::kLinear);

  AddValue(panel, "Depth", "Depth", m_band.harmonicsDepth, BandHelp::kDepth);
  AddValue(panel, "Semitones", "Semitones", m_band.harmonicsSemitones, BandHelp::kSemitones);
  AddValue(panel, "maxcount", "Maximal count", m_band.harmonicsMaxCount, BandHelp::kMaxCount);

  StartListOfRows(panel);
  MControl& switches = panel.Add<MContainer>("Harmonics");
  switches.SetHelpText(Translate(BandHelp::kHarmonicSwitches));
  panel.AddLabeledControl(Translate("Harmonics"), switches);
  MLayout& row = switches.AddLayout<MLayoutTop>();
  for (int32_t i = 0; i < Band::kHarmonics; ++i) {
    auto& box = row.Add<MCheckBox>(MString::FromInt64(i));
    // The boxes have no help of their own and show that of the container around them.
    box.flags.useParentHelp = true;
    box.flags.listedInParentHelp = false;
    m_bindings.Bind(box, m_band.harmonicSwitches[i]);
  }
}

// --- What the panels are made of

template <class Equalizer>
MControl& MBandWindow<Equalizer>::AddPanel(const char* panelName, const char* title, const char* help) {
  MLayout& row = AddLayout<MLayoutTop>();
  MControl& panel = row.Add<MPanel>(panelName, MPanel::Framed);
  panel.SetCaption(Translate(title));
  panel.SetHelpText(Translate(help));
  panel.AddLayout<MLayoutGrid>(m_kind == MValueControlKind::Tracker ? 2 : 6);
  return panel;
}

template <class Equalizer>
template <class T>
MControlValue& MBandWindow<Equalizer>::AddValue(MControl& panel, const char* valueName, const char* label,
                                                MValueHolder value, T& setting, const char* help) {
  MControlValue& control = AddValueControl(panel, m_kind, Translate(label), valueName, std::move(value));
  control.SetHelpText(Translate(help));
  m_bindings.Bind(control, setting);
  return control;
}

template <class Equalizer>
template <class T>
MControl& MBandWindow<Equalizer>::AddSwitcher(MControl& panel, const char* label, MValueHolder value, T& setting,
                                              const char* help) {
  // The label also serves as the control's name, for which it stays untranslated.
  auto& switcher = panel.Add<MSwitcher>(label, std::move(value));
  switcher.SetHelpText(Translate(help));
  panel.AddLabeledControl(Translate(label), switcher);
  m_bindings.Bind(switcher, setting);
  return switcher;
}

template <class Equalizer>
void MBandWindow<Equalizer>::AddCaptionSwitch(MControl& panel, MCaptionButton& button, bool& setting,
                                              const char* help) {
  button.infoText = Translate(help);
  m_bindings.Bind({panel, button}, setting);
}

// Trackers stand one in a row anyway.
template <class Equalizer>
void MBandWindow<Equalizer>::StartListOfRows(MControl& panel) {
  // The other kinds use a grid of six columns. A new grid of two gives each labelled control that
  // follows a row of its own.
  if (m_kind != MValueControlKind::Tracker) panel.AddLayout<MLayoutGrid>(2);
}

// --- Showing and editing

template <class Equalizer>
void MBandWindow<Equalizer>::UpdateTypeButtons() {
  const Type type = m_bindings.Read(m_band.type);
  const int32_t order = m_bindings.Read(m_band.order);
  // The names on the buttons depend on the order, so all are redrawn when it changes: from 1 to 2,
  // exchange returns 1 and this is true.
  const bool hasOtherNames = std::exchange(m_shownOrder, order) != order;
  for (int32_t i = 0; MButton * button : m_typeButtons) {
    const auto offered = static_cast<Type>(i++);
    if (hasOtherNames) button->Invalidate();
    // Skips buttons that are right already. From one type to another just two pass, the old and
    // the new, and the Q is rewritten with them.
    if (button->IsSwitched() == (offered == type)) continue;
    button->SetSwitched(offered == type);
    m_q->Actualise();  // some types write it differently
  }

  const MFilterTypeInfo& info = GetFilterTypeInfo(type);
  // Settings that the type doesn't use are disabled but keep their values in the band.
  m_order->SetEnabled(info.hasOrder);
  m_gain->SetEnabled(info.hasGain);
  m_q->SetEnabled(info.hasQ);
}

template <class Equalizer>
void MBandWindow<Equalizer>::UpdateChannelNames() requires kIsDynamic {
  static constexpr const char* kNames[][3] = {{"Left", "Left + Right", "Right"}, {"Mid", "Mid + Side", "Side"}};
  const auto& ask = m_bindings.editor.options.isMidSide;
  // Without a function to ask, the names are those for left and right.
  const bool isMidSide = ask && ask();
  // This runs at every refresh, so the items are rebuilt only when the mode has changed.
  if (std::exchange(m_showsMidSide, isMidSide) == isMidSide) return;
  // Emptying the selector loses the selection, so it is put back by its index, which means the
  // same in both rows of names.
  const int32_t selection = m_channels->GetSelection();
  m_channels->SetValue({});
  for (const char* text : kNames[isMidSide])
    m_channels->AddItem(MContentDataRef(Translate(text), MContentDataRef::kCentered));
  m_channels->SetSelection(selection);
}

template <class Equalizer>
void MBandWindow<Equalizer>::OnInvertGain() {
  // Two settings may change at once here, so the edit names no single parameter. It goes to
  // OnSettingsChanged, and both are written under one lock.
  m_bindings.Edit(kNoBandParameter, [this] {
    m_band.y = InvertGain(m_band.y);
    if constexpr (kIsDynamic) m_band.dynamics.depth = InvertGain(m_band.dynamics.depth);
  });
}

template <class Equalizer>
void MBandWindow<Equalizer>::OnAdvanced() requires kIsDynamic {
  // This window is a local one, apart from the one that the band editor owns. It is destroyed when
  // ShowModal returns, and its destructor ends any monitoring of the band.
  MAdvancedDynamicSettingsWindow(m_bindings.editor, m_bindings.index).ShowModal(this);
}

// The method bodies are in this file, so a further equalizer type needs its own line here.
template class MBandWindow<OmbrellProcessor>;
template class MBandWindow<MEqualizerProcessor>;
