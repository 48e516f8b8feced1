// The help texts of the windows of a band, not yet translated.
#pragma once

namespace BandHelp {

// The texts carry markup: name tags mark the title of the thing explained, value tags a choice,
// reference tags another setting, and img tags draw an icon within the line. A title should match
// the label that the user sees.
inline constexpr const char* kWindow =
    "<name>Band settings</name> window contains settings for the particular band and can be displayed by "
    "right-clicking on a band or from a band list (if provided).";
// The double-click is a shortcut for choosing a type and closing the window in one go.
inline constexpr const char* kTypes =
    "<name>Filter types</name> define what the band does to the spectrum, as their pictures show. Double-click one to "
    "close the window as well.";
inline constexpr const char* kChannels =
    "<name>Channels</name> defines whether the band processes both channels or only one of them.";
inline constexpr const char* kGeneralPanel =
    "<name>General panel</name> contains standard filter settings such as frequency or Q.";
// Only the sign changes, so a gain of 0 dB stays as it is.
inline constexpr const char* kInvertGain =
    "<name>Invert gain</name> inverts the gain of the band, e.g. makes -6dB from +6dB.";
inline constexpr const char* kFrequency =
    "<name>Frequency</name> defines band central frequency, which has different meaning depending of filter type.";
// The control runs against the number it shows. Q is centre frequency divided by bandwidth: at
// 1000 Hz a Q of 4 is 250 Hz wide and a Q of 2 is 500 Hz wide, so moving right widens the band and
// lowers the number.
inline constexpr const char* kQ =
    "<name>Q</name> defines bandwidth. Note that Q is an engineering term and the higher it is, the lower the "
    "bandwidth. Therefore our implementation is trying to be more user-friendly, and by increasing the value (thus to "
    "the right), the bandwidth is increased as well. The editor still displays the Q value correctly.";
inline constexpr const char* kGain =
    "<name>Gain</name> defines how the particular frequencies are amplified or attenuated. This parameter is used only "
    "by peak and shelf filters.";
// Each pole adds 6 dB per octave, hence 2 poles for 12 dB/oct and 4 poles for 24 dB/oct.
inline constexpr const char* kOrder =
    "<name>Order</name> can potentially duplicate some of the filters creating steeper ones. By default, the order is "
    "12 dB/oct using 2-pole filters. By specifying 24 dB/oct the plugin uses 4-pole filters instead etc.";
inline constexpr const char* kDynamicsPanel =
    "<name>Dynamics panel</name> contains settings of the dynamics processing which control how the filter behaves "
    "depending on input signal.";
// With a negative Dynamics on a bass track and the bass drum in the side-chain, each drum hit
// lowers this band of the bass.
inline constexpr const char* kSideChain =
    "<name>Side-chain</name> switch makes the band measure input from the side-chain instead of the input it is "
    "processing. This can be used for various techniques, such as avoiding conflicts between bass and bass drum.";
inline constexpr const char* kAdvanced = "<name>Advanced button</name> displays additional settings for this band.";
inline constexpr const char* kEnable =
    "<name><img icon=enable> button</name> enables the dynamic processing. You can use it to switch between enabled "
    "and disabled dynamic processing to check the differences.";
// The amount comes on top of the band's own gain: a band at +6 dB with Dynamics at -24 dB can go
// down to -18 dB.
inline constexpr const char* kDynamics =
    "<name>Dynamics</name> defines the maximum gain of the filter caused by the input signal. For example, if you set "
    "-24dB and the input signal contained in the band will be very strong, the band will be set to additional -24dB. "
    "This would work similarly to a compressor in that band.";
// The reference tag names the Dynamics setting by its title, so the two have to be renamed
// together.
inline constexpr const char* kAttack =
    "<name>Attack</name> controls how quickly can the input level rise in that band causing the gain you specified in "
    "<reference>Dynamics</reference> parameter.";
inline constexpr const char* kRelease =
    "<name>Release</name> controls how quickly can the input level fall in that band.";
inline constexpr const char* kThreshold =
    "<name>Threshold</name> controls minimum level at which the dynamic gain actually starts working.";
// Changes the level that is measured, not the sound that is heard.
inline constexpr const char* kLevelGain =
    "<name>Level gain</name> controls gain applied on the detector, which can be used for example when the input level "
    "is too low, so that dynamic processing becomes negligible.";
// Say the left channel is loud enough for a cut of 6 dB and the right one is not. At 0% only the
// left is cut and the stereo image shifts to the right; at 100% both get the same gain and the
// image stays in place.
inline constexpr const char* kLinkChannels =
    "<name>Link channels</name> controls how much the signal level for each channel is controlled by the other "
    "channels. With 0% the link is disabled and the channel is not affected by other channels at all. This is suitable "
    "for example to ballance stereo channels and the processor performs diffent action particular channels. With 100% "
    "the link is enabled and all channels are controlled by levels of all channels equally, therefore the processor "
    "will apply the same amount of gain on all channels. This is suitable in most cases as it preserves levels between "
    "channels.";
inline constexpr const char* kHarmonicsPanel =
    "<name>Harmonics panel</name> contains parameters of harmonics - cloned bands created at defined higher "
    "frequencies. This is often useful to remove natural noises, which usually bring some harmonics with them etc.";
// Up to 800 Hz, a band at 100 Hz has three logarithmic harmonics (200, 400, 800) but seven linear
// ones (200 to 800 in steps of 100). Linear ones crowd together towards the top: 700 to 800 Hz is
// only about 0.19 of an octave, which is why one width cannot suit them all.
inline constexpr const char* kLinear =
    "<name>Linear button</name> enables the linear harmonics spacing. When the band frequency is say 100Hz, then in "
    "the default logarithmic mode the harmonics are 200Hz, 400Hz, 800Hz etc. This is suitable, because the filters "
    "themselves are logarithmic, however harmonics generated by physical instruments are not spaced this way, but "
    "rather 200Hz, 300Hz, 400Hz, 500Hz etc. In linear mode the harmonics work this way, but note that then there is "
    "only a limited set of harmonics and Q is modified to approximate a reasonable behaviour, which is not always "
    "possible.";
inline constexpr const char* kDepth =
    "<name>Depth</name> defines gain of the created harmonics. With maximum depth, all harmonics will have the same "
    "gain as the original band. Lower value makes higher harmonics have lower gain. Negative depth may even make one "
    "have positive and the other negative gain and is particulary useful for creative effects.";
// In the logarithmic mode each step multiplies the frequency by 2 to the power of semitones / 12.
// Twelve semitones double it; seven give a factor of about 1.498, so 100 Hz is followed by about
// 150 Hz and 224 Hz.
inline constexpr const char* kSemitones =
    "<name>Semitones</name> defines frequency of the harmonics. For example if the band is at 100Hz and number of "
    "semitones is 12 (default), then the first harmonic will be at 200Hz (12 semitones higher), second at 400Hz etc., "
    "thus logarithmically spaced harmonics. When linearily spaced harmonics are enabled, this merely changes the ratio "
    "between them. In this mode, 100Hz is followed by 200Hz, 300Hz, 400Hz, 500Hz etc.";
// An upper limit. With 12 semitones a band at 5 kHz reaches 20 kHz with its second harmonic, so a
// high band has little room for more.
inline constexpr const char* kMaxCount = "<name>Maximal count</name> defines maximum number of harmonics created.";
inline constexpr const char* kHarmonicSwitches =
    "<name>Harmonics checkboxes</name> are useful to manually turn on/off particular harmonics.";
// One string explains all three choices, with p tags between the paragraphs. The compensation
// answers a difference in bandwidth: for white noise, a low-pass at 100 Hz lets through about a
// hundredth of the power that one at 10 kHz does, which is 20 dB less.
inline constexpr const char* kMode =
    "<name>Mode</name> controls the way the band reacts on input signal. It has no meaning if the dynamic gain is "
    "0dB.<p><value>Filtered compensated</value> mode is default and it means that the source for measuring input level "
    "is filtered signal with additional compensation. For example, when using a low-shelf filter, the signal is "
    "low-passed with a filter with the same settings as the low-shelf, therefore the low-shelf filter is affected by "
    "the signal the low-shelf is actually amplifying or attenuating. Since low-passed signal with cut-off at 100Hz has "
    "usually much lower level than the one filtered with cut-off at 10kHz, additional compensation is performed to "
    "diminish these differences. <p><value>Filtered</value> mode is similar, but the compensation is not performed. "
    "This may be advantageous for audio materials not containing the full spectrum, e.g. bass line, where the "
    "compensation may make things complicated.<p><value>Entire spectrum</value> mode is the simplest - it simply takes "
    "the input signal without any further processing. This may be useful for example to attenuate selected frequencies "
    "when the input level gets too high.";

// --- Advanced settings

inline constexpr const char* kAdvancedGeneralPanel =
    "<name>General settings panel</name> contains additional parameters, which are too scientific to be available from "
    "the main band settings.";
inline constexpr const char* kShape =
    "<name>Shape</name> defines the scale on which the level above the threshold is turned into the dynamic gain.";
inline constexpr const char* kBandPass =
    "<name>Band-pass panel</name> contains filters that narrow the signal whose level the band measures. They do not "
    "filter the output.";
// The output is replaced only while the window is open, so closing the window brings the normal
// sound back. MEqualizerGraphs::EndEditing relies on this.
inline constexpr const char* kMonitor =
    "<name>Monitor button</name> plays the signal that the band measures instead of the output, for as long as this "
    "window is open.";
// The lower end of the range doubles as the off position. The figure in the text has to follow if
// that end is moved.
inline constexpr const char* kHighPass =
    "<name>High-pass</name> keeps the frequencies below it out of the measured signal. Specify 20Hz to disable it.";
inline constexpr const char* kHighPassQ = "<name>High-pass Q</name> defines the resonance of the high-pass filter.";
// The mirror image of the high-pass: here the upper end of the range means off.
inline constexpr const char* kLowPass =
    "<name>Low-pass</name> keeps the frequencies above it out of the measured signal. Specify 20kHz to disable it.";
inline constexpr const char* kLowPassQ = "<name>Low-pass Q</name> defines the resonance of the low-pass filter.";
inline constexpr const char* kGainShape =
    "<name>Level transformation</name> maps the measured level (horizontal) to the level that is used as the dynamic "
    "gain (vertical).";
inline constexpr const char* kShift = "<name>Shift</name> moves the whole level transformation up or down.";
// Multiplies where Shift adds, so a transformation result of zero is left alone by Scale but moved
// by Shift.
inline constexpr const char* kScale = "<name>Scale</name> multiplies the result of the level transformation.";

}  // namespace BandHelp
