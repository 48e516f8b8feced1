// The pages of the modes in which the audio, notes or chance move the modulator.
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "graphs/curves/MADSREditor.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/modulators/MModulatorPage.h"
#include "modulation/editor/modulators/modulatorHelp.h"
#include "modulation/editor/modulators/modulatorPages.h"
#include "plugin/editor/curveAutomation.h"
#include "values/MValueEnum.h"
#include "values/MValueScalePower.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"

namespace {

// The source is the word for it in the help.
void AddProjection(MModulatorPage& page, MLFOProjection& projection, const char* source) {
  // The help stays empty here because the real text has a placeholder for the source, which the
  // next line fills in. AddGroup takes only a fixed text.
  MControl& group = page.AddGroup("Project", "Project onto the LFO shape", "");
  group.SetHelpText(Format(Translate(ModulatorHelp::kProjectionPanel), source));
  page.AddEnableButton(group, projection.project, ModulatorHelp::kProjectionEnable);
  // Needed before the two AddValue calls, since they place their controls in the group's last
  // grid.
  page.AddGrid(group, 4);
  page.AddValue(group, projection.phase, {"Phase", "Phase", ModulatorHelp::kProjectionPhase});
  page.AddValue(group, projection.intervalSize, {"Interval", "Interval", ModulatorHelp::kProjectionInterval});
}

// --- The follower's groups

void AddFollowerOptions(MModulatorPage& page, MLFOFollower& follower) {
  // These settings are bound through page.bindings and not through AddValue, so they are not
  // reported to the host as automation. The mode is an enum, maximize a switch and the threshold
  // is reached through its accessors.
  MControl& group = page.AddGroup("Advanced", "Advanced", ModulatorHelp::kAdvancedPanel);
  auto& grid = group.AddLayout<MLayoutGrid>(2);
  auto& mode = page.bindings.Bind(
      group.Add<MSwitcher>("Mode", std::make_unique<MValueEnum<MLFOFollowerMode>>(MLFOFollowerMode::Logarithmic)),
      follower.mode);
  mode.SetHelpText(Translate(ModulatorHelp::kFollowerMode));
  group.AddLabeledControl(Translate("Mode"), mode);

  const MString maximizeHelp = Translate(ModulatorHelp::kMaximize);
  auto& maximize = page.bindings.Bind(grid.Add<MCheckBox>("Maximize", Translate("Maximize")), follower.maximize);
  maximize.layoutRatioX = 0;
  maximize.SetHelpText(maximizeHelp);
  // The check box and the threshold beside it carry the same help. Leaving one out of the parent's
  // list keeps the text from appearing there twice.
  maximize.flags.listedInParentHelp = false;
  // The volume value starts from the threshold's own default, so that default is kept in one
  // place. It is then moved into the square scale, which owns it from there on, and must not be
  // used afterwards.
  auto volume = std::make_unique<MValueVolume>(follower.threshold.continuous.defaultValue, 0, 1);
  auto& threshold = grid.Add<MTracker>("Threshold", std::make_unique<MValueScaleSqr>(std::move(volume)));
  threshold.SetHelpText(maximizeHelp);
  // Reading and writing go through GetValue and SetValue and not to a plain field. The follower is
  // captured by reference, which refers to the LFO's member and so outlasts this function.
  page.bindings.Bind(
      threshold, [&follower] { return follower.threshold.GetValue(); },
      [&follower](double edited) { follower.threshold.SetValue(edited); });
}

// With six columns, three values that each take a label cell and a control cell fit in one row.
void AddBandPass(MModulatorPage& page, MLFOFollower& follower) {
  MControl& group = page.AddGroup("BandPass", "Bandpass", ModulatorHelp::kBandPassPanel);
  page.AddGrid(group, 6);
  page.AddValue(group, follower.bandPassMin, {"Minimum", "Minimum", ModulatorHelp::kBandPassMinimum});
  page.AddValue(group, follower.bandPassMax, {"Maximum", "Maximum", ModulatorHelp::kBandPassMaximum});
  page.AddValue(group, follower.bandPassQ, {"Q", "Q", ModulatorHelp::kBandPassQ});
}

// --- The pitch's groups

void AddPitchDetector(MModulatorPage& page, MLFOPitch& pitch) {
  // Two labels here, "Min frequency" and "Max frequency", also occur at the top of the pitch page,
  // but they belong to other records: these edit minRecognized and maxRecognized, those
  // minFrequency and maxFrequency. The control names differ by the ending "Rec" to keep them
  // apart.
  MControl& group = page.AddGroup("Detector", "Detector", ModulatorHelp::kDetectorPanel);
  page.AddGrid(group, 4);
  page.AddValue(group, pitch.minRecognized, {"MinFrequencyRec", "Min frequency", ModulatorHelp::kMinRecognized});
  page.AddValue(group, pitch.maxRecognized, {"MaxFrequencyRec", "Max frequency", ModulatorHelp::kMaxRecognized});
  page.AddValue(group, pitch.stabilization, {"Stabilization", "Stabilization", ModulatorHelp::kStabilization});
  page.AddValue(group, pitch.speed, {"Speed", "Speed", ModulatorHelp::kPitchSpeed});
  page.AddValue(group, pitch.accuracy, {"Accuracy", "Accuracy", ModulatorHelp::kAccuracy});
  page.AddValue(group, pitch.threshold, {"Threshold", "Threshold", ModulatorHelp::kPitchThreshold});
}

// Octaves, semitones and cents are three separate records; nothing here carries an overflow from
// one to the next.
void AddPitchShift(MModulatorPage& page, MLFOPitch& pitch) {
  MControl& group = page.AddGroup("Shift", "Shift", ModulatorHelp::kShiftPanel);
  page.AddGrid(group, 6);
  page.AddValue(group, pitch.shiftOctaves, {"Octaves", "Octaves", ModulatorHelp::kShiftOctaves});
  page.AddValue(group, pitch.shiftSemitones, {"Semitones", "Semitones", ModulatorHelp::kShiftSemitones});
  page.AddValue(group, pitch.shiftCents, {"Cents", "Cents", ModulatorHelp::kShiftCents});
}

// The enable button stands in the caption and switches the contents, so speed and depth can be
// edited only while pitch.autoTune is on.
void AddAutoTune(MModulatorPage& page, MLFOPitch& pitch) {
  MControl& group = page.AddGroup("Auto-tune", "Auto-tune", ModulatorHelp::kAutoTunePanel);
  page.AddEnableButton(group, pitch.autoTune, ModulatorHelp::kAutoTuneEnable);
  page.AddGrid(group, 4);
  page.AddValue(group, pitch.autoTuneSpeed, {"Speed", "Speed", ModulatorHelp::kAutoTuneSpeed});
  page.AddValue(group, pitch.autoTuneDepth, {"Depth", "Depth", ModulatorHelp::kAutoTuneDepth});
}

}  // namespace

// The callback is taken by value and moved into the button, which keeps it for as long as it
// exists. After that move the parameter must not be called here.
void FillFollowerPage(MModulatorPage& page, std::function<void()> openAdvancedSettings) {
  MLFOFollower& follower = page.lfo.follower;
  page.SetHelpText(Translate(ModulatorHelp::kFollowerPage));
  // The page itself serves as the panel, so the grid is made on it directly. The reference is kept
  // because the button below is added to the grid by hand.
  auto& grid = page.AddGrid(page, 4);
  page.AddValue(page, follower.attack, {"Attack", "Attack", ModulatorHelp::kAttack});
  page.AddValue(page, follower.release, {"Release", "Release", ModulatorHelp::kRelease});
  page.AddValue(page, follower.hold, {"Hold", "Hold", ModulatorHelp::kHold});
  // This record gets a value of its own, with a square scale around a time in milliseconds, in
  // place of the range and texts that AddValue would take from the record.
  page.AddValue(page, follower.rmsLength, {"RMSLength", "RMS length", ModulatorHelp::kRMSLength},
                std::make_unique<MValueScaleSqr>(std::make_unique<MValueTimeMS>(0.01, 0, 0.1)));
  // Controls fill the grid in the order of the calls, so moving one of these lines moves the cells
  // after it, the button included.
  page.AddValue(page, follower.levelMin, {"LevelMin", "Level min", ModulatorHelp::kLevelMin});
  page.AddValue(page, follower.levelMax, {"LevelMax", "Level max", ModulatorHelp::kLevelMax});
  auto& advanced =
      grid.Add<MButton>("AdvancedDetector", Translate("Advanced detector settings"), std::move(openAdvancedSettings));
  advanced.SetHelpText(Translate(ModulatorHelp::kAdvancedDetector));
  // Two cells are as wide as a label with its control, which keeps the columns below aligned.
  grid.SetHSpan(advanced, 2);
  page.AddValue(page, follower.projection.lfoModulation, {"LFOAmount", "LFO modulation", ModulatorHelp::kFollowerLFO});
  page.AddSideChainCheckBox();
  // The groups come after the last plain value and the side-chain box, because each group is added
  // below what is already on the page.
  AddFollowerOptions(page, follower);
  AddProjection(page, follower.projection, "follower");
  AddBandPass(page, follower);
}

// The source decides which settings count: the thresholds and the RMS length are enabled only for
// audio. The other settings do not depend on it here.
void FillEnvelopePage(MModulatorPage& page) {
  MLFOEnvelope& envelope = page.lfo.envelope;
  page.SetHelpText(Translate(ModulatorHelp::kEnvelopePage));
  // The switcher goes in before the grid is made, so it stands above the grid and not in one of
  // its cells.
  auto source = std::make_unique<MValueEnum<MLFOEnvelopeMode>>(MLFOEnvelopeMode::Audio);
  auto& mode = page.bindings.Bind(page.Add<MSwitcher>("Mode", std::move(source)), envelope.source);
  mode.SetHelpText(Translate(ModulatorHelp::kEnvelopeSource));
  page.AddLabeledControl(Translate("Mode"), mode);
  // For trackers this grid is left out and the values below are added without it. Any other kind
  // of control gets four columns.
  if (page.kind != MValueControlKind::Tracker) page.AddGrid(page, 4);
  auto& on = page.AddValue(page, envelope.thresholdOn, {"Threshold On", "Threshold On", ModulatorHelp::kThresholdOn});
  auto& off =
      page.AddValue(page, envelope.thresholdOff, {"Threshold Off", "Threshold Off", ModulatorHelp::kThresholdOff});
  auto& rmsLength =
      page.AddValue(page, envelope.rmsLength, {"RMSLength", "RMS length", ModulatorHelp::kEnvelopeRMSLength});
  // The condition reads envelope.source, the field that the mode switcher writes, so a change of
  // mode decides whether these three are enabled. The references returned by AddValue are kept
  // only for this.
  page.bindings.EnableWhile([&envelope] { return envelope.source == MLFOEnvelopeMode::Audio; },
                            {&on, &off, &rmsLength});
  page.AddValue(page, envelope.projection.lfoModulation, {"LFOAmount", "LFO modulation", ModulatorHelp::kEnvelopeLFO});
  page.AddSideChainCheckBox();
  AddProjection(page, envelope.projection, "envelope");

  page.AddGap();
  // The curve is added after the groups, as the page's client, and edits the envelope's ADSR in
  // place.
  auto& shape = page.AddClient<MADSREditor>("Envelope.ADSR", &envelope.adsr, MADSREditorOptions{.kind = page.kind});
  shape.SetControlType(MControlType::Panel);
  shape.SetCaption(Translate("Shape"), MCaptionType::Small);
  // The adapter is dereferenced without a check, so the LFO must have created adsrAdapter before
  // this page is filled.
  ConnectEditor(shape, *page.lfo.adsrAdapter);
  page.AddEmbedded(shape);
}

// This is the one page here without a side-chain box. Its two-column grid leaves room for one
// labelled value in a row.
void FillRandomPage(MModulatorPage& page) {
  MLFORandom& randomizer = page.lfo.randomizer;
  page.SetHelpText(Translate(ModulatorHelp::kRandomPage));
  page.AddGrid(page, 2);
  page.AddValue(page, randomizer.speed, {"Speed", "Speed", ModulatorHelp::kRandomSpeed});
  page.AddValue(page, randomizer.smoothness, {"Smoothness", "Smoothness", ModulatorHelp::kSmoothness});
  page.AddValue(page, randomizer.projection.lfoModulation, {"LFOAmount", "LFO modulation", ModulatorHelp::kRandomLFO});
  AddProjection(page, randomizer.projection, "randomizer");
}

// The page holds the range to which the pitch is mapped and the LFO amount; recognition, shift and
// tuning follow in groups of their own. The grid on the page must come before the groups, since
// these values are placed in the page's last grid.
void FillPitchPage(MModulatorPage& page) {
  MLFOPitch& pitch = page.lfo.pitch;
  page.SetHelpText(Translate(ModulatorHelp::kPitchPage));
  page.AddGrid(page, 4);
  page.AddValue(page, pitch.minFrequency, {"MinFrequency", "Min frequency", ModulatorHelp::kMinFrequency});
  page.AddValue(page, pitch.maxFrequency, {"MaxFrequency", "Max frequency", ModulatorHelp::kMaxFrequency});
  page.AddValue(page, pitch.lfoModulation, {"LFOAmount", "LFO modulation", ModulatorHelp::kPitchLFO});
  page.AddSideChainCheckBox();
  AddPitchDetector(page, pitch);
  AddPitchShift(page, pitch);
  AddAutoTune(page, pitch);
}
