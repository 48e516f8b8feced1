// Turns measured spectra into what the user wants to see: corrected, tilted, smoothed, in bands. Belongs to the thread
// that paints; the settings come from others, without either waiting.
#pragma once

#include "core/threading/MTripleBuffer.h"
#include "dsp/analyzer/MSpectralAnalyzerSettings.h"
#include "dsp/analyzer/MSpectrumReader.h"
#include "dsp/filters/MGaussianKernel.h"

class PostProcessor {
 public:
  struct Display {
    MSpectrumDisplaySettings settings;  // within their limits
    MSpectrum correction;               // factors, of the prefiltering
    int32_t version = 0;                // of all this
  };

  // Under the analyser's lock.
  void Publish(const MSpectrumDisplaySettings& settings, const MSpectrum& correction);

  // --- The thread that paints

  void Update() { m_display = &m_published.GetFront(); }
  const Display& GetDisplay() const { return *m_display; }
  MSpectrumReader& GetReader() { return m_reader; }

  void ApplyDisplayCorrection(MSpectrum& spectrum) const;
  void Process(MSpectrum& spectrum);
  // To levels from 0, at the lower edge of the picture, to 1 at full scale.
  void ToLevels(MSpectrum& spectrum) const;

 private:
  MTripleBuffer<Display> m_published;
  int32_t m_version = 0;
  const Display* m_display = &m_published.GetFront();
  MSpectrumReader m_reader;
  MGaussianKernel m_smoothing;
};

// The levels of a part of the spectrum, in fractions of the whole, as a row of pixels shows them. A pixel that stands
// for several points has the highest.
void ReadColumns(const MSpectrum& levels, double from, double to, float* columns, int32_t n);
