// One of the analyser's curves: what it shows, and how. The graph adds the painting:
//
//   analyser.UpdateGraphs();
//   ReadColumns(model.GetLevels(), ...);
//
// It belongs to the thread that paints, but for its appearance.
#pragma once

#include "dsp/analyzer/PostProcessor.h"

class MSpectrumGraphModel : public MObject {
 public:
  struct Appearance {
    bool isShown = false;
    bool fill = false;
    bool peaks = false;
    bool strip = true;         // of colours, at the bottom of the graph
    bool isStripFull = false;  // over all of it
    int32_t stripIndex = 0;    // from the bottom
    uint32_t color = 0;        // 0 is the style's
    double alpha = 1;
  };
  // Guarded by the analyser's lock. The painting thread sees it when it has been published.
  Appearance appearance;
  void Publish() {
    m_published.GetBack() = appearance;
    m_published.Publish();
  }

  // --- The thread that paints

  const Appearance& GetAppearance() { return m_published.GetFront(); }

  // Whether it moves by itself, with the signal.
  virtual bool IsLive() const { return false; }
  // Takes what is to be shown now, and answers its largest value.
  float Update(PostProcessor& processor);
  // Makes the levels of it, with `fullScale` at 1. False when nobody could see the difference; then they stay.
  bool UpdateLevels(const PostProcessor& processor, float fullScale);
  const MSpectrum& GetLevels() const { return m_levels; }

  struct Peak {
    double frequency;
    float level;
    bool operator==(const Peak&) const = default;
  };
  // The highest four at most, the highest one first.
  std::vector<Peak> FindPeaks() const;

 protected:
  virtual void Fill(MSpectrumReader& reader, double deharmonize, MSpectrum& spectrum) = 0;

 private:
  MTripleBuffer<Appearance> m_published;
  MSpectrum m_held = {};
  MSpectrum m_values = {};
  MSpectrum m_levels = {};
};

// Shows what is measured.
class MLiveSpectrumGraphModel final : public MSpectrumGraphModel {
 public:
  MLiveSpectrumGraphModel(MSpectralAnalysisSource& source, MSpectrumKind kind) : m_source(source), m_kind(kind) {}

  bool IsLive() const override { return true; }

 protected:
  void Fill(MSpectrumReader& reader, double deharmonize, MSpectrum& spectrum) override {
    reader.GetSpectrum(m_source, m_kind, deharmonize, spectrum);
  }

 private:
  MSpectralAnalysisSource& m_source;
  MSpectrumKind m_kind;
};

// Shows a spectrum that somebody keeps.
class MConstantSpectrumGraphModel final : public MSpectrumGraphModel {
 public:
  // Under the analyser's lock.
  void SetSpectrum(const MSpectrum& spectrum) {
    m_spectrum.GetBack() = spectrum;
    m_spectrum.Publish();
  }

 protected:
  void Fill(MSpectrumReader&, double, MSpectrum& spectrum) override { spectrum = m_spectrum.GetFront(); }

 private:
  MTripleBuffer<MSpectrum> m_spectrum;
};
