// What the user sets about the spectrum analyser. It is kept in projects and presets.
//
// The comments tell the ranges that the editor offers. Loading takes any number, as older versions did; the analyser
// limits what it uses.
#pragma once

#include "dsp/analyzer/BlockProcessor.h"
#include "dsp/analyzer/MSpectrum.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/spectrum/MSignalWindow.h"
#include "values/Enumerations.h"

// The channels that the spectrum analyser shows.
enum class MSpectralAnalyzerChannelMode : int32_t { Left, Right, Mix, LeftAndRight };
MEMBER_NAMES(MSpectralAnalyzerChannelMode, "Left", "Right", "Mix", "Left and right");

// The colours of the levels, as 0xAARRGGBB, from silence to full scale.
using MColorMap = std::array<uint32_t, 5>;
// Of a level from 0 to 1.
uint32_t ColorMap(const MColorMap& colors, float level);

// How one curve is drawn.
struct MSpectrumCurveSettings {
  bool enabled = false;
  bool fill = false;                 // the area below it
  bool peaks = false;                // with labels at the highest ones
  bool showColorValues = false;      // as a strip of colours, too
  bool showColorValuesFill = false;  // which covers the whole graph
  bool overrideColor = true;         // else it has the style's
  uint32_t color = 0;

  void Store(const MXMLExchange& exchange);  // all but `enabled`
};

// What the picture depends on.
struct MSpectrumDisplaySettings {
  MSpectrumDisplaySettings GetLimited() const;
  // How far the smoothing reaches, in points of the spectrum; 1 stands for none.
  double GetSmoothingRadius() const;

  double slope = 3;          // dB per octave, -9 to 9
  double gain = 0;           // dB, -48 to 48
  double deharmonize = 0;    // 0 to 1
  double decay = 0;          // 0 to 1: how slowly the curves fall; 1 holds them
  bool normalize = true;     // the highest point reaches 0 dB
  int32_t viewType = 0;      // 0 to 2: a curve, thirds of an octave, octaves
  double smoothness = 0.01;  // 0 to 0.2; also of what the automatic equalization works with
  bool maximizedSmoothing = false;
  int32_t resolutiondB = -60;  // the lower edge of the picture, -180 to -30
  double alpha = 1;

  std::array<MSpectrumCurveSettings, kSpectrumKinds> curves = {{
      {true, true, true, true, false, false, 0xFF0000AC},
      {.color = 0xFF00AC00},
      {.color = 0xFFAC0000},
      {.color = 0xFFAC00AC},
  }};
  MSpectrumCurveSettings comparison = {.color = 0xFFAC0000};

  bool sonogramEnabled = false;
  double sonogramAlpha = 1;
  MColorMap colors = {0, 0x80000000, 0xFF0000FF, 0xFF00FF00, 0xFFFF0000};
};

struct MSpectralAnalyzerSettings : MSpectrumDisplaySettings {
  MSpectralAnalyzerSettings();

  bool enabled = true;
  bool enableWhenHidden = true;  // while there is no editor
  bool freeze = false;

  // What is analysed: the side-chain, the input, or else the output.
  bool useSideChain = false;
  bool pre = false;
  MSpectralAnalyzerChannelMode channelMode = MSpectralAnalyzerChannelMode::Mix;

  int32_t fftSizePow = 12;  // 10 to 18: the size is 2 to that power
  int32_t overlapPow = 2;   // 0 to 12: so that every sample is in 2 to that power blocks
  MSignalWindowType windowType = MSignalWindowType::Hann;
  bool superResolution = false;
  double timeResolution = 0;            // 0 to 1
  double averageLength = 0.1;           // seconds, 0 to 1
  double peakDetection = 0;             // 0 to 1
  double peakDetectionThreshold = -40;  // dB, -100 to 0

  MSpectrum comparisonCurve = {};  // magnitudes, as they were measured

  MEnvelope prefiltering;  // dB over log10 of Hz: raised frequencies count less
  double depth = 1;        // 0 to 1, of the prefiltering

  // Brings all numbers into their ranges.
  void Clamp();
  void Store(const MXMLExchange& exchange);
};
