/*
 * A table tells, step by step, how to get to the windows, menus and pages of the product, and how
 * to recognise the end of each way. The text of a step is taken apart once, when a WayStep is made
 * from it. Aim then looks for its target in the window at hand and gives the spot to act on, or
 * nothing if the step can be skipped. EndsIn tells whether the front window is the one that the
 * way leads to. OpenAllWays has to run before ways that need the web service, since it sets the
 * address.
 */
#include "product/editor/Way.h"

#include <sstream>

#include "core/text/paths.h"
#include "graphs/InstallGraphs.h"
#include "io/files/MFile.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLItem.h"
#include "plugin/MAudioPlugin.h"
#include "presets/editor/swatchPresetBar.h"
#include "support/LoopbackServer.h"
#include "support/print.h"
#include "support/windows/choosing.h"
#include "widgets/lists/MListBoxBase.h"
#include "widgets/menus/MMenu.h"
#include "widgets/tabs/MTabSet.h"

namespace {

using Steps = std::vector<std::string>;

// The first list is taken by value, so a route can be built from another one without changing it.
Steps operator+(Steps steps, const char* next) {
  steps.push_back(next);
  return steps;
}

constexpr const char* kEditor = "Vantorel Tessivar";
constexpr const char* kSoundDialog = "AudioFileAnalysis";

// The steps in brackets make sure of the page, whatever has been done before.
const Steps kMainMenu = {"Button6"};
// Importing starts from the presets window, and further ways add their steps to this one.
const Steps kImport = {"Presets", "import"};
const Steps kBand = {"unfold Bands", "type4"};
// The second step is optional, because Areas opens a menu with Edit in it only when there are
// presets to offer. The way AreasMenu adds one to get that menu.
const Steps kAreas = {"Areas", "?Edit"};
const Steps kAnalyser = {"Graph/Settings"};
// Objects of one file are initialised from top to bottom, so a route must stand below those that
// it is built from, here kAnalyser.
const Steps kPrefilter = kAnalyser + "Header#2" + "Prefilter/Presets" + "?Edit";
const Steps kAutoEqualizer = {"(unfold AutoEqualizer)"};
const Steps kOscillator = {"lfo0", "(Mode#1)"};
// Both steps in brackets choose a tab by its number, the first of Mode and then the first of
// ModeNormal.
const Steps kShape = kOscillator + "(ModeNormal#1)";
const Steps kHarmonics = kOscillator + "(ModeNormal#3)" + "Generator";
const Steps kDetector = {"lfo0", "(Mode#2)", "AdvancedDetector"};
const Steps kEnvelopeMenu = kShape + "edit" + "right graph";
const Steps kBanks = {"multiparam0", "Mode", "(Banks)"};
// The first step is in brackets and optional at once. It is passed over when its target is not
// there.
const Steps kSurroundStage = {"(?ActivePresets/Edit)", "Button5", "(Surround)", "(ActivePresetsEditor/Edit)"};

// Each entry has a name, its steps and the name of the window at the end. An empty window name
// stands for one without a name of its own, such as a menu. The text after it, where there is one,
// must be found in that window, which tells nameless windows apart. The table uses the routes
// above and so must come after them.
const Way kWays[] = {
    {"Editor", {}, kEditor},
    {"Help", {"Graph/Settings", "Help"}, "help"},
    {"Documentation", {"all CaptionPanel/Help"}, "generatedocumentation"},
    {"ChannelModes", {"Button5"}, "ChannelModeMenu"},
    {"Upsampling", {"upsampling"}, "", "4x"},
    {"Morph", {"Morph"}, "ABCDEditor"},
    {"ValueEntry", {"shift GainOut"}, "EditDialog"},
    {"TextMenu", {"multiparam0", "right Name"}, "", "Paste"},
    {"Measuring", {"SetAGC"}, "", "Computing optimal output gain using AGC"},
    {"LevellingPresets", {"Presets", "listbox/add", "Ok", "close", "(all SetAGC)"}, "", "Processing presets"},

    {"Performance", {"?ActivePresetsEditor/Edit"}, kEditor, "Selector", Way::OnStage},
    {"PerformanceEditor", {"(?ActivePresets/Edit)"}, kEditor, "ActivePresetsEditor/Edit", Way::OnStage},
    // They have a bar for each channel that there can be, and so never a menu of channels.
    {"SurroundMeters", kSurroundStage, kEditor, "Channel5", Way::OnStage},

    {"Presets", {"Presets"}, "Tessivarpresets"},
    {"PresetName", {"Presets", "listbox/add"}, "EditDialog"},
    {"PresetFolderName", {"Presets", "tree/add"}, "EditDialog"},
    {"PresetExport", {"Presets", "export"}, "ExportPresets", "filename"},
    {"PresetImport", kImport, "ExportPresets"},
    {"Keyboard", kImport + "path/Key", "Keyboard"},
    {"Drives", kImport + "Drives", "", "File system"},
    {"DirectoryName", {"Presets", "export", "create"}, "EditDialog"},

    {"MainMenu", kMainMenu, "MixerModeMenu"},
    {"Sliders", kMainMenu + "(Sliders)", kEditor},
    {"Knobs", kMainMenu + "(Knobs)", kEditor},
    {"Buttons", kMainMenu + "(Buttons)", kEditor},
    {"Settings", kMainMenu + "Settings", "Settings"},
    {"Surround", kMainMenu + "Settings" + "SurroundSettings", "SurroundSettings"},
    {"Exchanging", kMainMenu + "Settings" + "onlinepresetexchangenow", "", "progress"},
    {"MIDI", kMainMenu + "MIDI settings", "MIDISettings"},
    {"MIDIPresets", kMainMenu + "MIDI settings" + "Presets", "TessivarControllerspresets"},
    {"Style", kMainMenu + "Style", "MBaseStyleConfiguration"},
    {"StylePresets", kMainMenu + "Style" + "Presets", "mbasestyleconfigurationpresets"},
    {"Color", kMainMenu + "Style" + "maincoloreditor0", "maincoloreditor0Editor"},
    {"ColorPresets", kMainMenu + "Style" + "maincoloreditor0" + "Presets", "mcolorpresets"},
    {"Support", kMainMenu + "Contact support", "note"},
    {"Updates", kMainMenu + "Check for updates", "", "progress"},
    {"Question", kMainMenu + "Reset default editor size and style", "", "Yes"},

    {"Band", kBand, "EqBandSettingsDynamic"},
    {"BandAdvanced", kBand + "Advanced", "EqBandAdvancedDynamicSettings"},
    {"HighPassSlopes", {"HPType"}, ""},
    {"LowPassSlopes", {"LPType"}, ""},
    {"Areas", kAreas, "MEqualizerAreasEditor"},
    {"AreasPresets", kAreas + "Presets", "MEqualizerAreasEditorpresets"},
    {"AreasMenu", kAreas + "Presets" + "listbox/add" + "Ok" + "close" + "close" + "Areas", "", "Edit"},
    {"Analyser", kAnalyser, "AnalyzerSettings"},
    {"AnalyserPresets", kAnalyser + "CaptionPanel/Presets", "MSpectralAnalyzerpresets"},
    {"SonogramPresets", kAnalyser + "Header#1" + "Sonogram/Presets" + "?Edit", "MValueToColor5presets"},
    {"PrefilterPresets", kPrefilter, "MSpectralAnalyzerPrefilterpresets"},
    {"PrefilterMenu",
     kPrefilter + "listbox/add" + "Ok" + "close" + "close" + "Graph/Settings" + "Header#2" + "Prefilter/Presets", "",
     "Edit"},
    {"AutoEqualizer", {"AutoEqualizer/Button0"}, "EqSettings"},
    {"AnalyseFile", kAutoEqualizer + "File", kSoundDialog},
    {"AnalysingFile", kAutoEqualizer + "drop analyse", "", "progress"},
    {"LoadAnalysis", kAutoEqualizer + "Load", "SourceAnalysis"},
    {"Drawing", kAutoEqualizer + "(Draw)", kEditor},
    {"SaveAnalysis", kAutoEqualizer + "Draw" + "(Draw)" + "Save", "SourceAnalysis", "filename"},

    {"ModulatorsMenu", {"LFOMenu"}, "", "Presets"},
    {"ModulatorsPresets", {"LFOMenu", "Presets"}, "Quorrelspresets"},
    {"ModulatorMenu", {"lfo0/Menu"}, "", "Learn"},
    {"Modulator", {"lfo0"}, "ModulatorEditor1"},
    {"ModulatorPresets", {"lfo0", "Button3#3"}, "Quorrelpresets"},
    {"Parameters", {"lfo0", "add"}, "ParameterSelector"},
    {"EnvelopePresets", {"lfo0", "LFOParameters/Presets"}, "menvelopepresets"},
    {"ShapePresets", kOscillator + "SignalGenerator/Presets", "MSignalGeneratorpresets"},
    {"Shapes", kShape + "right Viewer", "SignalTypeMenu"},
    {"AdvancedShape", kShape + "Trackers/Advanced", "AdvancedShapeEditor"},
    {"CustomSample", kShape + "Trackers/Advanced" + "Load sample", kSoundDialog},
    {"CustomShape", kShape + "edit", "signalenvelopeeditor"},
    {"Steps", kShape + "edit#2", "StepSequencerEditor"},
    {"StepsPresets", kShape + "edit#2" + "Presets", "MStepSequencepresets"},
    {"Harmonics", kHarmonics, "MSignalGeneratorHarmonicsGenerator"},
    {"HarmonicsFile", kHarmonics + "File", kSoundDialog},
    {"Detector", kDetector, "AdvancedDetectorSettings"},
    {"DetectorBand", kDetector + "(SideChainEq/Button0)" + "right EqEditor@0.57 0.445", "EqBandSettings"},
    {"EnvelopeMenu", kEnvelopeMenu, "EnvelopeMenu"},
    {"EnvelopeUnits", kEnvelopeMenu + "Menu", ""},
    {"EnvelopeSteps", kEnvelopeMenu + "StepSequencer", "EnvelopeStepSequencerEditor"},

    {"MultiparameterMenu", {"multiparam0/Menu"}, "", "Learn"},
    {"Multiparameter", {"multiparam0"}, "MultiParameterEditor1"},
    {"MultiparameterInfo", {"multiparam0", "Info"}, "EditDialogMultiLine"},
    {"Banks", kBanks, "MultiParameterEditor1", "SortUp"},
    {"BankMenu", kBanks + "Process", "PresetProcessMenu"},
    {"LevellingBanks", kBanks + "(List/add)" + "(Output gain)" + "(Ok)" + "Auto-gain", "",
     "Computing optimal output gain using AGC"},
};

// Finds what a step names. The marks are handled in a fixed order: a position after "@", then the
// row of a menu, then a path with "/", then a number after "#". Without a match by name, the rows
// of the lists are tried and at last the text that the controls show.
Spot Locate(MControl& window, const std::string& what) {
  if (const size_t at = what.find('@'); at != what.npos) {
    double x = 0, y = 0;
    std::istringstream(what.substr(at + 1)) >> x >> y;
    return Spot::Across(*Locate(window, what.substr(0, at)).control, x, y);
  }
  // In a menu the whole text is the row, so an entry may contain "/" or "#" without being taken
  // apart.
  if (auto* menu = dynamic_cast<MMenu*>(&window)) return RowSpot(*menu, what.c_str());
  if (const size_t slash = what.find('/'); slash != what.npos) {
    const MString name = MString::CopyCString(what.substr(0, slash).c_str());
    // The nearest to the window goes first.
    for (MControl* child : window.children) {
      // The first control with this name decides. If the rest of the path is not inside it, no
      // other one of the same name is tried.
      if (child->name == name) return Locate(*child, what.substr(slash + 1));
    }
    // Only when no direct child has the name are the deeper controls searched. If that fails too,
    // the text with its slash is tried as a plain name below.
    for (MControl* control : Desktop::FindAll<MControl>(window)) {
      if (control->name == name) return Locate(*control, what.substr(slash + 1));
    }
  }
  const size_t mark = what.find('#');
  const MString name = MString::CopyCString(what.substr(0, mark).c_str());
  // Numbers count from 1, and no number means the first. "Button3#3" is the third control called
  // Button3.
  int32_t number = mark == what.npos ? 1 : std::stoi(what.substr(mark + 1));
  for (MControl* control : Desktop::FindAll<MControl>(window)) {
    // The window itself is passed over, since a step is meant for something inside it, even if the
    // two share a name.
    if (control == &window || control->name != name) continue;
    // For a set of tabs the number picks a tab and not one of several controls, so "Mode#2" gives
    // the tab with index 1.
    if (auto* tabs = dynamic_cast<MTabSet*>(control)) return TabSpot(*tabs, number - 1);
    if (--number == 0) return *control;
  }
  for (MListBoxBase* list : Desktop::FindAll<MListBoxBase>(window)) {
    if (std::ranges::count(RowTexts(*list), name)) return RowSpot(*list, name);
  }
  return Desktop::FindByText(window, name);
}

// Turns a failed search into an empty result. Only std::runtime_error counts as one. A "#" without
// digits after it makes std::stoi throw std::invalid_argument, which is no runtime_error and gets
// through.
std::optional<Spot> TryToLocate(MControl& window, const std::string& what) {
  try {
    return Locate(window, what);
  } catch (const std::runtime_error&) {
    return {};
  }
}

}  // namespace

// The prefixes are taken off in a fixed order: the bracket, the question mark, the keys and then
// the action. "(?ActivePresets/Edit)" becomes a preparing, optional step with the target
// "ActivePresets/Edit", and "shift GainOut" a step on GainOut with the shift key. A prefix in
// another order would stay in the target.
WayStep::WayStep(std::string text) : target(std::move(text)) {
  const auto take = [&](std::string_view start) {
    // The text is shortened only if it starts with the prefix, and the comma then makes the result
    // true.
    return target.starts_with(start) && (target.erase(0, start.size()), true);
  };
  prepares = take("(");
  // The last character goes without being looked at, so a step that opens a bracket must also end
  // with one.
  if (prepares) target.pop_back();
  isOptional = take("?");
  keys = take("shift ") ? MModifierShift : take("all ") ? MModifierKeys : 0;
  if (take("right ")) action = RightClick;
  if (take("drop ")) action = Drop;
  if (take("unfold ")) action = Unfold;
  // This is compared with the whole target and not as a prefix, so names that merely begin with
  // the word are left alone.
  if (target == "close") action = Close;
}

std::optional<Spot> WayStep::Aim(MControl& window) const {
  // Only a floating window can be closed. For any other the step falls away, so that it does not
  // close the editor's own page.
  if (action == Close) return window.IsFloatingWindow() ? std::optional<Spot>(window) : std::nullopt;
  // A target that is not optional must be there, and the exception of a failed search goes on to
  // the caller.
  const std::optional<Spot> spot = isOptional ? TryToLocate(window, target) : Locate(window, target);
  if (!spot || action != Unfold) return spot;
  // A panel that is already unfolded needs no click, and one on its button would fold it.
  if (!spot->control->flags.collapsed) return {};
  return Locate(*spot->control, "CaptionPanel/Collapse");
}

bool Way::EndsIn(MControl& front) const {
  // A name made of digits alone counts as none, so a window called "17" matches an entry with an
  // empty window name. "ModulatorEditor1" contains letters and is compared as it is, with its
  // number.
  const std::string name = Utf8(front.name);
  // Who has no name gets a number.
  const bool isNamed = name.find_first_not_of("0123456789") != name.npos;
  return (isNamed ? name : "") == window && (!*shows || TryToLocate(front, shows));
}

std::span<const Way> AllWays() { return kWays; }

void OpenAllWays() {
  // The product does this when it starts the window system, which here the desktop has done.
  InstallSwatchPresetBar();
  InstallGraphs();
  // The forms for the maker open only where there is a web service. This one never answers, so that the window that
  // waits for it can be looked at.
  static const LoopbackServer silentServer({});
  // The server is static and keeps its port until the program ends, so the address still holds
  // when the ways are walked later, and a second call sets the same one.
  MAudioPlugin::SetConfigurationAttribute("WebHost", "127.0.0.1:" + MString::FromInt64(silentServer.port));
}

// Writes one item for each state, all with the same name. An empty list gives a file without
// presets.
void WriteActivePresets(std::span<const MXMLItem> states) {
  MXMLItem file("presets");
  for (const MXMLItem& state : states) {
    MMemoryStream bytes;
    state.SaveToStream(bytes, false, "utf-8");
    MXMLItem& preset = *file.AddSubItem("preset");
    preset.SetAttribute("Name", "Preset");
    // The state is a document itself. As hex digits it fits into the text of an item without its
    // markup mixing with that of the file.
    preset.text = bytes.ReadAllHex(true);
  }
  const MString folder = MFile::GetSystemPath(MFile::PathUserData);
  MFile::CreatePath(folder);  // a careless hand may have deleted it
  file.SaveToFile(CombinePath(folder, "Tessivarpresets.active"), true, "utf-8");
}

// Gives the middle of a tab, counted from 0, whereas steps count from 1. A tab that reaches from
// 40 to 100 is hit at 70.
Spot TabSpot(MTabSet& tabs, int32_t index) {
  const MRect tab = tabs.GetTabRect(index);
  return {tabs, (tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2};
}
