/*
 * Builds the bar in the constructor and joins its controls to the plug-in through m_bindings, with
 * a getter and a setter each for upsampling, gain compensation and the slot. What the user chooses
 * goes through the setter, and the editor's refresh and tick events make the bindings show what
 * the plug-in has now. The other buttons run member functions through one wrapper, which catches
 * MException and shows it. Copying and pasting carry the settings as XML under one clipboard
 * format.
 */
#include "product/editor/MHeaderBar.h"

#include "core/text/Translate.h"
#include "gui/layouts/layouts.h"
#include "gui/system/clipboard.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "modulation/editor/outputGain.h"
#include "product/editor/ABCDEditor.h"
#include "product/editor/MCustomEditor.h"
#include "values/MValueList.h"
#include "values/MValueNumber.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/messages.h"
#include "widgets/tabs/MSelector.h"
#include "widgets/values/MSwitcher.h"

namespace {

// Copying and pasting must register the same name, or pasting wouldn't find what copying has put
// there.
constexpr const char* kClipboardFormat = "MAudioPluginSettings";
// The index is the slot number, so A is 0 and H is 7. With a larger kPresetSlotCount the entries
// left over would be null, and with a smaller one this wouldn't compile.
constexpr const char* kSlotNames[MVantorelAudioEffectPlugin::kPresetSlotCount] = {"A", "B", "C", "D",
                                                                                  "E", "F", "G", "H"};

constexpr const char* kUpsamplingHelp =
    "<name>Upsampling</name> processes the audio at a multiple of the sampling rate. This reduces aliasing, which "
    "saturation and fast modulation may cause, but takes as many times the CPU and adds latency.";
constexpr const char* kCompensationHelp =
    "<name>AGC button</name> enables the automatic gain compensation, which keeps the output as loud as the input. So "
    "you can judge what the settings do to the sound without being misled by the loudness.";
constexpr const char* kSlotsHelp =
    "<name>A to H buttons</name> switch between 8 complete settings of the plugin. Your changes belong to the selected "
    "one, and all 8 are saved with your project. MIDI program changes select them as well.";
constexpr const char* kMorphHelp =
    "<name><img icon=arrow> button</name> opens ABCD morphing, where you blend the presets A, B, C and D by moving a "
    "point between them.";
constexpr const char* kSetHelp =
    "<name>Set button</name> uses AGC (automatic gain compensation) processor to calculate ideal output gain to make "
    "the output audio loudness equal to the input level. If AGC is turned on, you can turn it off afterwards. If AGC "
    "is turned off, clicking this button will temporarily enable it. To ensure correct results, you should feed the "
    "plugin some \"universal\" signal, white noise in most cases. Note however that the resulting output gain will "
    "probably not fix all cases, and in many cases (e.g. tremolo) this is even not desired.";
constexpr const char* kCompareHelp =
    "<name>A/B button</name> switches between this and previous preset. You can do the same thing by clicking on "
    "particular preset, but this makes it easier letting you close your eyes and listen, hence avoiding prejudice.";
constexpr const char* kCopyHelp =
    "<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. Other presets and upsampling "
    "settings are not copied.";
constexpr const char* kPasteHelp =
    "<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current preset.";

}  // namespace

MHeaderBar::MHeaderBar(MControl* parentControl, const MString& barName,
                       MVantorelAudioEffectPlugin::MCustomEditor& editor)
    : MContainer(parentControl, barName), m_plugin(editor.GetPlugin()) {
  AddUpsampling();
  // AddUpsampling has a layout of its own, but the three calls below put their controls into
  // m_row, so it has to exist before them.
  m_row = &AddLayout<MLayoutTop>();
  AddGainCompensation();
  AddSlots();
  AddClipboard();
  editor.refreshEvent.Connect(this, [this] { m_bindings.Refresh(); });
  // Measuring switches the compensation without a word.
  editor.tickEvent.Connect(this, [this] { m_bindings.Refresh(); });
}

// --- Building

void MHeaderBar::AddUpsampling() {
  auto factor = std::make_unique<MValueNumber<int32_t>>(1, 1, MVantorelAudioEffectPlugin::kLargestUpsampling);
  factor->format = "{0}x";
  auto& pair = AddLayout<MLayoutLeft>().Add<MContainer>("upsamplingpair");
  auto& switcher = pair.Add<MSwitcher>("upsampling", std::move(factor));
  switcher.minClientSizeX = 60;
  switcher.SetHelpText(MEffectEditor::LoadDocumentation("FUpsampling", kUpsamplingHelp));
  // In the row, every button would be as wide as this.
  pair.AddLabeledControl(Translate("Upsampling"), switcher);
  m_bindings.Bind(
      switcher, [this] { return m_plugin.GetUpsamplingFactor(); },
      [this](int32_t chosen) { m_plugin.SetUpsamplingFactor(chosen); });
}

void MHeaderBar::AddGainCompensation() {
  auto& button = m_row->Add<MButton>("AGC", "AGC");
  button.SetHelpText(MEffectEditor::LoadDocumentation("FAGC", kCompensationHelp));
  m_bindings.Bind(
      button,
      [this] {
        // m_bindings is made without a lock here, so the getter and the setter each take
        // processingLock for the flag themselves.
        const MLockGuard processing(&m_plugin.processingLock);
        return m_plugin.automaticGainCompensation;
      },
      [this](bool on) {
        {
          const MLockGuard processing(&m_plugin.processingLock);
          m_plugin.automaticGainCompensation = on;
        }
        // Runs after the inner scope has released the lock: the flag is set by then, and this
        // function doesn't hold the lock during the initialisation.
        m_plugin.InitProcessing();
      });
  // Where the plug-in can't correct its gain, the button is left out, not disabled. This is asked
  // once, while the bar is built.
  if (m_plugin.CanCorrectGain()) AddButton("SetAGC", Translate("Set"), kSetHelp, &MHeaderBar::OnSetAGC);
}

void MHeaderBar::AddSlots() {
  auto& selector =
      m_row->Add<MSelector>("presets", std::make_unique<MValueList>(0, kSlotNames, int32_t{std::size(kSlotNames)}));
  selector.SetFont(MStdFont::Bold);
  selector.layoutRatioX = 400;  // each slot is to be hit without aiming
  selector.SetHelpText(MEffectEditor::LoadDocumentation("FAHPresets", kSlotsHelp));
  m_bindings.BindCopy(
      selector, [this] { return m_plugin.GetPresetIndex(); }, [this](int32_t slot) { m_plugin.SelectPreset(slot); });
  AddButton("AH", "A/B", kCompareHelp, &MHeaderBar::SwitchToPreviousSlot);
  AddButton("Morph", MStdIcon::Arrow, MEffectEditor::LoadDocumentation("FAHMorphing", kMorphHelp), &MHeaderBar::Morph);
}

void MHeaderBar::AddClipboard() {
  AddButton("copy", MStdIcon::ClipboardCopy, kCopyHelp, &MHeaderBar::CopySettingsToClipboard);
  AddButton("paste", MStdIcon::ClipboardPaste, kPasteHelp, &MHeaderBar::PasteSettingsFromClipboard);
}

void MHeaderBar::AddButton(const MString& buttonName, const MContentDataRef& content, const MString& help,
                           void (MHeaderBar::*action)()) {
  const auto onClick = [this, action] {
    // Made before the action runs, because the bar may be gone by the time the action throws. Then
    // there is no control left to show the message on, and the error is dropped.
    const MLifeGuard alive(*this);
    try {
      (this->*action)();
    } catch (const MException& error) {
      if (alive) ShowErrorMessage(error, this);
    }
  };
  m_row->Add<MButton>(buttonName, content, onClick).SetHelpText(Translate(help));
}

// --- The buttons

void MHeaderBar::OnSetAGC() {
  // All keys of the mask have to be held together. With just one of several, the comparison is
  // false and SetOutputGainByAGC is called.
  const bool isForAllPresets = (GetInputState() & MModifierKeys) == MModifierKeys;
  isForAllPresets ? LevelAllPresets(m_plugin, *root) : SetOutputGainByAGC(m_plugin, *root);
}

void MHeaderBar::SwitchToPreviousSlot() {
  const int32_t current = m_plugin.GetPresetIndex(), previous = m_plugin.GetPreviousPreset();
  // A project that has been loaded since may be in any slot.
  const bool hasPrevious = previous >= 0 && previous != current;
  // Without a usable previous slot the button goes between the first two: from 1 to 0, and from
  // any other slot to 1. With current 4 and previous 2 it selects 2; with current 4 and previous
  // -1, or 4 again, it selects 1.
  m_plugin.SelectPreset(hasPrevious ? previous : current == 1 ? 0 : 1);
}

void MHeaderBar::Morph() { MVantorelAudioEffectPlugin::ABCDEditor::OnPresetMorph(*root, m_plugin); }

void MHeaderBar::CopySettingsToClipboard() {
  MXMLExchangeDocument settings(kClipboardFormat);
  m_plugin.StoreSettings(settings);
  SaveXMLItemToClipboard(RegisterClipboardFormatByName(kClipboardFormat), settings.root);
}

void MHeaderBar::PasteSettingsFromClipboard() {
  MXMLItem settings;
  // If this throws, StoreSettings isn't reached, so the current preset stays as it was, and the
  // wrapper in AddButton reports the error.
  LoadXMLItemFromClipboard(RegisterClipboardFormatByName(kClipboardFormat), settings);
  m_plugin.StoreSettings({false, &settings});
}
