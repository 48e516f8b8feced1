// The recent history of a signal as a picture: a row of pixels for each spectrum that was measured, the newest at the
// bottom, with colours for the levels.
//
// The thread that feeds the signal leaves the spectra here, and the one that paints makes rows of them. Neither waits.
#pragma once

#include <atomic>

#include "dsp/analyzer/PostProcessor.h"

class MSonogramModel final : public MSpectralAnalysisSource::Listener {
 public:
  // Under the analyser's lock, which the feeding thread holds. Switching it off forgets the history.
  void SetEnabled(bool isEnabled, const MSpectralAnalysisSource::Configuration& configuration);
  double deharmonize = 0;

  void OnNewSpectrum(MSpectralAnalysisSource& source) override;

  // --- The thread that paints

  // Whether spectra have come since the last update.
  bool HasNews() const { return m_written != m_read; }
  // Brings the picture up to date, for a part of the spectrum in fractions of the whole.
  void Update(PostProcessor& processor, int32_t width, int32_t height, double from, double to);
  // From the top. The colours are 0xAARRGGBB.
  const uint32_t* GetRow(int32_t y) const { return &m_pixels[static_cast<size_t>(GetPlace(y)) * m_width]; }

 private:
  // As many are kept from one paint to the next. More are lost.
  static constexpr uint32_t kMaxPending = 256;

  int32_t GetPlace(int32_t y) const { return (m_oldest + y) % GetHeight(); }
  int32_t GetHeight() const { return static_cast<int32_t>(m_lines.size()); }
  void SetHeight(int32_t height);
  int32_t TakePending();
  void RenderRow(PostProcessor& processor, int32_t y);

  // From the one thread to the other.
  std::vector<MSpectrum> m_pending;
  std::atomic<uint32_t> m_written{0};
  std::atomic<uint32_t> m_read{0};
  std::atomic<bool> m_isCleared{false};

  bool m_isEnabled = false;
  MSpectrumReader m_reader;

  // The picture: a line and a row of pixels for each of its pixels in height, in a ring.
  std::vector<MSpectrum> m_lines;
  std::vector<uint32_t> m_pixels;
  int32_t m_oldest = 0;
  int32_t m_width = 0;
  double m_from = 0;
  double m_to = 0;
  int32_t m_version = 0;  // of what it was painted with
};
