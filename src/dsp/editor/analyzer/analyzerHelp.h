// The help texts of the analyser's buttons and of its settings window. They are translated where they are used.
#pragma once

namespace AnalyzerHelp {

// --- The buttons above the graph

constexpr const char* kAnalyzerButton = "<name>Analyzer button</name> enables or disables the analyzer.";
// This is the strip of colours that belongs to a curve, stretched over the plot. The sonogram of
// kSonogramButton is a separate graph with its own switch.
constexpr const char* kFillButton =
    "<name>Fill button</name> enables or disables the full-sized analyzer microsonogram.";
constexpr const char* kSonogramButton = "<name>Sonogram button</name> enables or disables the sonogram.";
constexpr const char* kSettingsButton = "<name>Settingsbutton</name> shows settings of the analyzer and sonogram.";
constexpr const char* kSideChainButton =
    "<name>Side-chain button</name> makes the analyzer & sonogram work with the sidechain signal instead of the normal "
    "input.";
constexpr const char* kPreButton =
    "<name>Pre button</name> makes the analyzer & sonogram work with the input signal instead of the output.";
constexpr const char* kPauseButton = "<name><img icon=pause> button</name> stops the analyzer temporarily.";
constexpr const char* kNormalizeButton =
    "<name><img icon=up> button</name> controls the normalization, which makes the loudest frequency reach 0dB.";
constexpr const char* kResetButton =
    "<name><img icon=Cancel> button</name> resets analyzer state. This is particularly useful when analyzing infinite "
    "average and maximum.";
// CopySpectrumToClipboard takes the first curve that is on unless it is given a kind. If there is
// none to copy, the clipboard keeps what it held.
constexpr const char* kCopyButton =
    "<name><img icon=ClipboardCopy> button</name> copies current analysis to clipboard. Then you can use the paste "
    "button to show the analysis in any of analyzer instanced.";
// A clipboard without a usable spectrum leaves the analyzer as it was, and no message appears.
constexpr const char* kPasteButton =
    "<name><img icon=ClipboardPaste> button</name> pastes analysis from the system clipboard and displays it in the "
    "graph.";

// --- The top of the window

constexpr const char* kEnable = "<name>Enable button</name> enables the analyzer.";
constexpr const char* kFreeze = "<name>Freeze button</name> stops the processing temporarily.";
// All levels move by the same amount: with the loudest frequency at -18dB, everything is raised by
// 18dB. This is why kGain has no effect meanwhile.
constexpr const char* kNormalize = "<name>Normalize button</name> makes the loudest frequency reach 0dB.";
constexpr const char* kOpacity = "<name>Opacity</name> controls the opacity of all analyzer graphs.";
// This control, like those of kEnable and kSmoothness, is left out of a settings window that is
// not full.
constexpr const char* kAveraging =
    "<name>Averaging</name> makes the analyzer show mean values over a period of time. They jump less then, but are "
    "less accurate in time.";
constexpr const char* kSmoothness =
    "<name>Smoothness</name> smooths the curve by approximating the energy in each frequency. It also affects the "
    "automatic equalization.";
constexpr const char* kViewType =
    "<name>View type</name> controls how the spectrum is shown. A smooth curve gives the best resolution, the octave "
    "and third-octave modes are easier to read.";
// One text describes both tabs, so a change to what either page holds has to be made here too.
constexpr const char* kTabs =
    "<name>Settings tab</name> holds the settings of the measurement and the display. <name>Prefiltering tab</name> "
    "holds a weighting filter, which adjusts the gain of each frequency, for example to simulate human hearing.";

// --- Basic settings

constexpr const char* kSuperResolution =
    "<name>Super-resolution mode</name> keeps the quick response in high frequencies and greatly enhances the "
    "resolution of the bass. It needs more CPU.";
constexpr const char* kAnalyticalSmoothing =
    "<name>Analytical smoothing</name> is more exact, and does not change the proportions of the stronger frequencies.";
constexpr const char* kEnableWhenHidden =
    "<name>Enable when hidden</name> keeps the analyzer working while the editor is hidden. Otherwise the sonogram "
    "stops meanwhile.";
// The slope adds up over the octaves: at 3dB, 8 kHz is raised by 9dB against 1 kHz, three octaves
// below. The reference repeats the name in kSuperResolution, so the two have to be renamed
// together.
constexpr const char* kSlope =
    "<name>Slope</name> raises the higher frequencies. 3dB per octave makes pink noise horizontal, but not in "
    "<reference>Super-resolution mode</reference>.";
constexpr const char* kDeharmonize = "<name>Deharmonize</name> removes the harmonics and leaves the fundamentals.";
constexpr const char* kDecay =
    "<name>Decay</name> controls how fast the magnitudes return to silence: with 0% at once, with 100% never, so that "
    "the graph shows their maximum.";
constexpr const char* kGain =
    "<name>Gain</name> shifts the levels of all frequencies. It has no effect with normalization.";
constexpr const char* kResolution = "<name>Resolution</name> defines the vertical range of the display.";
constexpr const char* kTimeResolution =
    "<name>Time resolution</name> improves the resolution in time at the cost of the spectral resolution.";
// A sinusoid does not fill a single bin: the window spreads it over the neighbours, and these
// slopes are the skirts.
constexpr const char* kPeakDetection = "<name>Peak detection</name> removes the skirts of separate sinusoids.";
// This limit belongs to kPeakDetection, which changes the curve. The labels of kShowPeaks have a
// fixed limit of their own.
constexpr const char* kPeakThreshold =
    "<name>Peak threshold</name> defines how far below the maximum a peak may be for the peak detection.";
constexpr const char* kChannelMode =
    "<name>Channel mode</name> selects what is analyzed: one channel, the mix of all, or left and right with a curve "
    "each.";
constexpr const char* kOverlap = "<name>Overlap</name> makes the analyzer measure more often, and so need more CPU.";
// At 48 kHz, 4096 samples last about 85 ms and give bins about 11.7 Hz apart. Twice as many halve
// the distance and double the time.
constexpr const char* kFFTSize =
    "<name>FFT size</name> is the number of samples in one measurement. More resolve the bass better, but respond more "
    "slowly.";
// The choice trades the width of a peak against leakage into distant frequencies.
constexpr const char* kWindowType =
    "<name>Window type</name> defines how the samples of one measurement are faded in and out.";

// --- Appearance

constexpr const char* kCurveEnable =
    "<name>Curve buttons</name> show or hide the average, the maximum, the same since the analyzer was started "
    "(infinite), and a comparison that you have pasted.";
// The reference repeats the name in kOverrideColor and has to follow it when that changes.
constexpr const char* kCurveColor =
    "<name>Color</name> is the color of the curve while <reference>Override color</reference> is on.";
// The graph works as a weighting that is taken away, so its direction is the reverse of an
// equalizer's: a point above zero lowers the curve there.
constexpr const char* kPrefilteringGraph =
    "<name>Prefiltering graph</name> corrects each frequency before it is shown: what you raise here is shown lower, "
    "and what you lower is shown higher.";
// With the maximum at -12dB, peaks down to -32dB count. A label that finds no room clear of the
// others is left out, and the labels of a moving curve are held for half a second so that they can
// be read.
constexpr const char* kShowPeaks =
    "<name>Show peaks</name> labels the strongest frequencies, those at most 20dB below the maximum. It needs more "
    "CPU.";
// Each curve can have its strip. They are stacked from the bottom up, 10 pixels each before
// scaling, so the one with index 2 ends 20 pixels above the bottom.
constexpr const char* kShowSonogram =
    "<name>Show sonogram</name> displays a small single-line sonogram at the bottom of the graph. Colors are often "
    "easier to compare.";
// A full strip is painted with a fifth of the colour's opacity, 51 instead of 255, so that the
// plot stays visible behind it.
constexpr const char* kFullSonogram = "<name>Full sonogram</name> makes the single-line sonogram fill the whole area.";
// Without the filling, the curve is drawn as a thick line instead, so this switch changes the line
// as well.
constexpr const char* kFillInterior = "<name>Fill interior</name> fills the area below the graph. It needs more CPU.";
constexpr const char* kOverrideColor = "<name>Override color</name> gives the graph the color that is edited below.";
constexpr const char* kCompareCopy =
    "<name><img icon=ClipboardCopy> button</name> copies the current state to the clipboard. You can paste it into "
    "another analyzer as a comparison.";
constexpr const char* kComparePaste =
    "<name><img icon=ClipboardPaste> button</name> pastes a comparison from the system clipboard.";

// --- Sonogram and prefiltering

constexpr const char* kColors = "<name>Colors</name> show the levels in the sonograms, from silence to the loudest.";
// This multiplies with the opacity of all graphs: 50% here and 50% there leave about a quarter.
constexpr const char* kSonogramOpacity = "<name>Opacity</name> controls the opacity of the sonogram.";
constexpr const char* kDepth =
    "<name>Depth</name> controls the amount of prefiltering. 100% follows the graph exactly, 0% disables it.";

}  // namespace AnalyzerHelp
