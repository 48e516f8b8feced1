// The help texts of the signal generator's editor and its windows.
#pragma once

namespace generator_help {

// Each text is one char array made of adjacent literals. The compiler joins them without adding
// anything, so every piece but the last ends with the space that parts two words. The inline
// keyword gives all source files that include the header one shared array. This text has no tags,
// unlike those below. It walks through the whole signal path, from main shape, custom shapes and
// step sequencer to smoothing and the advanced features, so a change to one of these stages
// touches it as well as the stage's own text.
inline constexpr char kEditor[] =
    "Signal-generator is an incredible way to select a custom shape. It has several predefined signal shapes you can "
    "select directly by clicking on it using right mouse button and selecting requested shape in menu displayed "
    "afterwards. Or you can use the main shape tracker to select a combination of adjacent signals what provides you "
    "inexhaustible number of resulting shapes. Then you can use the custom shapes to combine selected signal with "
    "anything you can draw using envelopes. You can also combine the results with a fully featured step sequencer. "
    "Smoothing may diminish abrupt edges generate from the step sequencer for example. Finally you can use advanced "
    "features to perform more complicated transformations, add harmonics and much more.";
// Forms a pair with kHarmonicsButton: this one sends users with low-frequency oscillators to the
// shape, the other sends those with audible ones to the harmonics. Keep the contrast when either
// is changed.
inline constexpr char kShapeButton[] =
    "<name>Shape button</name> lets you edit shape of the oscillator. This is especially advantageous for "
    "low-frequency oscillators, where the shape matters despite it doesn't have any physical meaning.";
// An icon stands inside the name tag where other texts have a word. The warning is needed because
// a jump in a waveform takes infinitely many harmonics: a square converted to a limited number
// comes back with rounded, rippling edges.
inline constexpr char kConvertButton[] =
    "<name><img icon=down> button</name> converts current shape into harmonic-based representation. Note that since "
    "the number of harmonics is limited, the result will not perfectly resemble the original shape.";
inline constexpr char kHarmonicsButton[] =
    "<name>Harmonics button</name> lets you edit levels and phases of individual harmonics. This is especially "
    "advantageous for high-frequency oscillators, hence sound generators.";
inline constexpr char kGeneratorButton[] =
    "<name><img icon=process> button</name> shows a powerful harmonics generator, which can create unlimited number of "
    "various timbres and even analyze a sample and extract harmonics from it.";
// The Ctrl variant is what sets this text apart from kNewSeed, which speaks only of a whole new
// timbre.
inline constexpr char kRandomizeButton[] =
    "<name>Randomize button</name> selects random parameters for the harmonics generator, so you can use it to "
    "instantly get a random sound character. Hold <control>Ctrl</control> to slightly modify existing generator "
    "settings instead of completely changing them.";
// Only neighbours can be combined, so the order of the shapes decides which mixtures can be had.
inline constexpr char kMainShape[] =
    "<name>Main shape</name> selects the signal, or a combination of two adjacent ones.";
// The gestures are spelled out because a picture of a wave gives no hint of them. The text has to
// follow the mouse handling when that changes.
inline constexpr char kWave[] =
    "<name>Wave</name> shows one period of the resulting signal. <control>Left mouse button</control> drag and "
    "<control>mouse wheel</control> shift its phase, <control>left mouse button double-click</control> resets it. "
    "<control>Right mouse button</control> shows the menu of shapes.";
inline constexpr char kCustomShape[] =
    "<name>Custom shape</name> defines how much of the shape that you can draw is mixed into the signal.";
inline constexpr char kSteps[] =
    "<name>Step sequencer</name> defines how much of the step sequencer's output is mixed into the signal.";
// The word "it" has no noun here: the text relies on being shown beside the source that is drawn,
// and so doesn't say which one that is.
inline constexpr char kEditButton[] = "<name>Edit button</name> opens the graph in which you draw it.";
inline constexpr char kSmoothness[] = "<name>Smoothness</name> rounds abrupt edges of the signal.";
inline constexpr char kAdvancedButton[] =
    "<name>Advanced button</name> opens additional settings, such as a custom sample, harmonics and transformations.";
// One harmonic is described by two graphs, its level here and its phase in kPhases. The harmonics
// that are added to a finished signal have texts of their own, kHarmonicLevel and kHarmonicPhase.
inline constexpr char kMagnitudes[] = "<name>Magnitudes graph</name> contains levels of the individual harmonics.";
inline constexpr char kPhases[] = "<name>Phases graph</name> contains phases of the individual harmonics.";

// --- Advanced settings

inline constexpr char kCustomSample[] =
    "<name>Custom sample panel</name> contains paramters of the custom sample you can load and mix with the other "
    "sources.";
inline constexpr char kShape[] = "<name>Shape panel</name> contains paramters modifying shape of the signal.";
inline constexpr char kShapeHarmonics[] =
    "<name>Harmonics panel</name> lets you add separate harmonics of the original signal.";
// This curve works along the period: for each target position it gives the source position to
// read. A rising diagonal therefore leaves the signal as it is, and a falling one runs it
// backwards.
inline constexpr char kTransform[] =
    "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph shape. Y axis "
    "represents position in the source signal attached to position in the target signal.";
// This curve works on values instead, wherever in the period they occur. If it maps 0.8 to 0.5,
// each point of the signal at 0.8 ends at 0.5, while a diagonal changes nothing.
inline constexpr char kAmplitudeTransform[] =
    "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the graph amplitude. X "
    "axis represents original values, Y axis defines resulting values.";

inline constexpr char kCustomSampleDepth[] =
    "<name>Depth</name> defines how much of the custom sample is mixed into the signal.";
inline constexpr char kLoadSample[] = "<name>Load sample button</name> loads the custom sample from an audio file.";
inline constexpr char kPhase[] = "<name>Phase</name> shifts the signal within its period.";
// The three stretching texts differ in the part that grows: the middle here, the beginning in
// kFullSkew and the first half in kHalve. The length of the period stays the same, so what one
// part gains another loses.
inline constexpr char kSkew[] =
    "<name>Skew</name> stretches the middle of the period at the cost of both ends, or the other way round.";
inline constexpr char kFullSkew[] =
    "<name>Full skew</name> stretches the beginning of the period at the cost of its end, or the other way round.";
// For example, when the first half grows to three quarters of the period, the second is squeezed
// into the last quarter.
inline constexpr char kHalve[] =
    "<name>Halve</name> stretches the first half of the period at the cost of the second, or the other way round.";
inline constexpr char kHarmonicLevel[] = "<name>Harmonics</name> are added to the signal with these levels.";
inline constexpr char kHarmonicPhase[] = "<name>Phases</name> define where in their period the harmonics begin.";
inline constexpr char kEnableTransformation[] =
    "<name><img icon=enable> button</name> enables or disables the transformation.";

// --- Harmonics generator

inline constexpr char kHarmonicsGenerator[] =
    "<name>Harmonics generator</name> is a powerful tool, that can generate various harmonics-based timbres and even "
    "analyze a sample file and extract harmonics from it.";
// The words in the reference tag repeat the name given in kNewSeed, so rename both together.
inline constexpr char kGenerator[] =
    "<name>Generator panel</name> contains parameters of the harmonics generator. By touching any of the parameters, "
    "the harmonics are changed, however only <reference>Random seed</reference> button changes the structure "
    "completely. Other parameters can be used to tweak the results.";
// Harmonic n lies log2(n) octaves above the fundamental, which gives the intervals in the text: 2
// and 4 are whole octaves, 3 is one octave plus the ratio 3/2, a fifth, and 5 is two octaves plus
// 5/4, a major third. At 100% only powers of two are left, such as 1, 2, 4 and 8. The percent
// signs are plain characters, so this text must not serve as a printf format.
inline constexpr char kHarmonicity[] =
    "<name>Harmonicity</name> controls the ratio between natural harmonics and those, which sound disharmonically "
    "(despite the title \"harmonics\"). Assuming 1st harmonic is the fundamental, 2nd harmonic is 1 octave above, 4th "
    "is 2 octaves above, both can be considered very natural. 3rd harmonic is a 1 octave and 5th above the "
    "fundamental, and is still pretty harmonic, but less than octaves. 5th harmonic is 2 octaves and major 3rd above "
    "the fundamental. Such a tone may sound very disharmonic in minor scales for example. Higher harmonics are often "
    "very disharmonic and create a typical ringing timbres. <p>When harmonicity parameter is set to 100%, only octaves "
    "are allowed. By lowering the value more and more disharmonic harmonics are created and with 0% all frequencies "
    "are allowed. For values below 0% disharmonics are preferred, hence you can expect more ringing timbres.";
inline constexpr char kSlope[] =
    "<name>Slope</name> defines the amount of higher harmonics compared to lower ones. When 0%, the higher harmonics "
    "have the same levels as lower ones. Typically you use values below 0%, which attenuates the higher harmonics "
    "making the resulting sound darker. Similarly values above 0% make the sound brighter.";
// Fullness is about how many harmonics there are, while kHarmonicity is about which ones.
inline constexpr char kFullness[] =
    "<name>Fullness</name> controls the number of generated harmonics. With values around 0% the resulting timbers "
    "will contain only a few harmonics making the sound clear. Higher values increase number of harmonics making the "
    "timbre rich.";
// A lower limit rather than a fixed level: the fundamental may still come out stronger.
inline constexpr char kFundamentalMinimum[] =
    "<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st harmonic). Most sounds have "
    "the fundamental very strong as it carries the pitch.";
inline constexpr char kNewSeed[] =
    "<name>Random seed button</name> generates a new series of harmonics. Pressing this button will create a whole new "
    "timbre.";
// The order matters to the reader: generator and analyzer each make harmonics, the ratio mixes
// them, and only the mixture is processed. So these parameters also change harmonics that come
// from a sample. The reference repeats the name in kSampleRatio.
inline constexpr char kPostProcessor[] =
    "<name>Post-processor panel</name> contains parameters of the harmonics post-processor. The generator and sample "
    "analyzer first create a series of harmonics, the timbre. These harmonics are mixed depending on the "
    "<reference>Sample ratio</reference> parameter. After that the post-processor is engaged, which can further "
    "transform the harmonics in several ways.";
// The sign is easily mistaken: negative values even the levels out, positive ones increase the
// contrast. kCompress describes the evening out alone.
inline constexpr char kSharpen[] =
    "<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase the level of silent "
    "harmonics, while values above 0% decrease their level.";
inline constexpr char kNoise[] =
    "<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results dirty providing much "
    "richer timbres.";
inline constexpr char kClean[] =
    "<name>Clean</name> controls the threshold of a gate. It basically attenuates or removes harmonics below this "
    "level making the output cleaner.";
inline constexpr char kCompress[] =
    "<name>Compress</name> smallers dynamic range of the harmonics by increasing levels of the silent ones, but "
    "keeping levels of the loud ones.";
inline constexpr char kHarmonize[] =
    "<name>Harmonize</name> creates additional higher harmonics from existing ones. This is especially useful to "
    "transform rich dirty disharmonic timbres into similarly rich but more harmonic timbres.";
// As only the path is stored, the promise that harmonics survive without the file holds just as
// long as nothing recalculates them before the user changes a setting.
inline constexpr char kSampleAnalyzer[] =
    "<name>Sample analyzer panel</name> contains paramters of the sample analyzer. If there is no sample loaded, the "
    "sample analyzer is turned off. Note that the samples are not stored with the plugin settings, only path to the "
    "target sample file is stored, so it can be used only on the same computer. However generated harmonics are not "
    "destroyed until you modify the settings somehow.";
inline constexpr char kSampleRatio[] =
    "<name>Sample ratio</name> controls the ratio between the harmonics generator and the sample analyzer. When this "
    "is 0% the sample analyzer is disabled. When this is 100% the harmonics generator is disabled.";
inline constexpr char kLoadFile[] = "<name>Load file button</name> lets you select a sample file to analyzer.";
inline constexpr char kSample[] =
    "<name>Sample graph</name> shows the analyzed sample and contains a position mark which shows the position in the "
    "sample which is analyzed and the harmonics are extracted from. You can drag this vertical line to specify this "
    "position.";
inline constexpr char kPeriod[] = "<name>Period graph</name> shows the image of one period of the analyzed signal.";

}  // namespace generator_help
