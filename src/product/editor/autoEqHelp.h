// The longer texts of the automatic equalizer's panel and settings window. They are translated where they are used.
#pragma once

namespace AutoEqHelp {

// --- On the buttons. The pictures are swatches of the curves' colours.

constexpr const char* kAnalyseSourceText =
    "<tr><td valign=center autosize=1><img number=0></td><td><center><l1>Analyse</l1><p>source</td></tr>";
// Differs from the source button's text in one word. Each of the two has a single picture with the
// number 0, so the numbers start afresh in every text and don't name a fixed curve.
constexpr const char* kAnalyseTargetText =
    "<tr><td valign=center autosize=1><img number=0></td><td><center><l1>Analyse</l1><p>target</td></tr>";
// Two pictures are needed, and their order carries the meaning: 0 is the recording to be changed,
// the target, and 1 is what it should resemble, the source. Swapping them would turn the sentence
// round.
constexpr const char* kEqualizeText = "<center><l1>Equalize</l1><center><img number=0> to sound like <img number=1>";
// Keeps the order of the Equalize button: 0 is the track to be processed, and 1 is the mix it
// should stay clear of, which is analysed as the source.
constexpr const char* kSeparateText =
    "<center><l1>Separate</l1><center><img number=0> to don't sound like <img number=1>";

// --- Help of the panel

constexpr const char* kPanel =
    "<name>Automatic equalizer panel</name> contains long-term analysis and automatic equalization functions.";
// Source means the wanted sound, not the audio that comes in, and the other texts rely on this
// sense. Adjacent literals are joined without a separator, so a piece that ends between two words
// has to bring its own space.
constexpr const char* kAnalyseSource =
    "<name>Analyse source button</name> starts or stops the source analysis, which defines how you want your audio to "
    "sound like. Start playback, press this button and start the analysis. When the graph stops moving the analysis is "
    "finished and you can stop analysis by pressing the button again. You can also drop an audio file to this button "
    "to perform its entire analysis.";
// Target means the audio to be processed. From the second sentence on, the text is the same as the
// one for the source, so a change of the procedure belongs in both.
constexpr const char* kAnalyseTarget =
    "<name>Analyse target button</name> starts or stops the target analysis, which defines the audio you want to "
    "process. Start playback, press this button and start the analysis. When the graph stops moving the analysis is "
    "finished and you can stop analysis by pressing the button again. You can also drop an audio file to this button "
    "to perform its entire analysis.";
// The colours are given in words, blue for the target and orange for the source, so they have to
// follow the colours of the curves in the graph. kSave names the orange again.
constexpr const char* kEqualize =
    "<name>Equalize button</name> performs automatic equalization. First you have to use <reference>Analyse "
    "target</reference> button to analyse your recording (blue line in the graph). Then you create source analysis "
    "using the <reference>Analyse source</reference> button, or subbuttons. This defines ideal result (orange line in "
    "the graph). Finally press this button to perform the equalization.<p>Automatic equalizer tries to match spectral "
    "content of source analysis graph to the target analysis. You should notice the <reference>smoothness</reference> "
    "parameter, which approximates energy in each frequency and typically provides more natural results.";
// The track is disabled while the mix is analysed, as its own frequencies would otherwise be part
// of the mix and count as taken.
constexpr const char* kSeparate =
    "<name>Separate button</name> performs automatic equalization trying to fit a track into your mix by removing "
    "frequencies existing in both, the mix and the track. Source analysis should be an analysis of the mix in this "
    "case. First place the plugin into the master track of your host, disable the track you want to equalize and "
    "analyse the mix using the <reference>Analyse source</reference> button. Then place the plugin back to the target "
    "track and analyse it using the <reference>Analyse target</reference> button as usual. Finally press this button "
    "and the plugin will try to avoid frequencies used in the mix, which may help making the mix clear, less muddy. "
    "You will probably want to adjust <reference>dry/wet</reference> parameter.";
constexpr const char* kFile =
    "<name>File button</name> let's you choose a file in your file system and analyse it completely resulting in "
    "source analysis.";
// The drawn curve takes the place of a recording's spectrum, which is why kSave counts it among
// the source analyses.
constexpr const char* kDraw =
    "<name>Draw button</name> enables drawing mode, which you can use to draw requested frequency response instead of "
    "comparing it to spectrum of another recording.";
constexpr const char* kLoad =
    "<name>Load button</name> loads a source analysis graph which you can then use for automatic equalization.";
constexpr const char* kSave =
    "<name>Save button</name> stores current source analysis graph (orange line). It is generally useful to save "
    "source analyses created using <reference>Draw</reference> button.";

// --- Help of the settings window

constexpr const char* kBottomFrequency =
    "<name>Bottom frequency</name> defines lowest frequency taken into account when when performing automatic "
    "equalization. Use it to avoid unnecessary processing the bottom-end.";
constexpr const char* kTopFrequency =
    "<name>Top frequency</name> defines highest frequency taken into account when when performing automatic "
    "equalization. Use it to avoid unnecessary processing the high-end.";
constexpr const char* kMaximumBands =
    "<name>Maximum bands</name> defines how many bands the automatic equalization may use. More bands match the source "
    "analysis more closely, which is not always what you want. Smoothness also adjusts the accuracy.";
// Each frequency is judged by itself: with the limit at -20 dB, a mix at -30 dB at 1000 Hz leaves
// that frequency free, while one at -10 dB takes it.
constexpr const char* kSpaceInMixLimit =
    "<name>Space in mix limit</name> defines the level below which the analysed mix counts as empty. If the mix is "
    "below it at 1000 Hz, for example below -20 dB, that frequency is free for your track.";
constexpr const char* kAlgorithm =
    "<name>Algorithm</name> determines the filters for the graph. Default is usually the most accurate, and needs the "
    "most CPU while it computes them. Optimized is much faster, and often simplifies unrealistic requirements.";
constexpr const char* kNeverAmplify =
    "<name>Never amplify</name> makes the automatic equalization only attenuate. That adds no noise, but the output "
    "level is lower.";
constexpr const char* kDisablePassNotch =
    "<name>Disable pass/notch</name> makes the automatic equalization use only peak and shelf filters, so that "
    "<reference>Dry/wet</reference> works in the non-linear-phase mode too.";
constexpr const char* kCancel = "<name>Cancel button</name> closes the window. All changes are kept.";
// A straight diagonal, where Y equals X, leaves the requested response as it is. Where the curve
// lies above the diagonal the response is raised, and below it lowered.
constexpr const char* kTransformation =
    "<name>Transformation</name> changes the requested frequency response. X axis shows original requested response, Y "
    "the new one. For example you can exaggerate or sharpen the results just using the single point curvature.";

}  // namespace AutoEqHelp
