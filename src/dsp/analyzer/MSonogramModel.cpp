/*
 * Carries spectra from the feeding thread to the painting one through a ring of pending places,
 * and keeps the lines and pixels of the picture in a second ring as high as the picture.
 * OnNewSpectrum advances m_written and Update advances m_read. Because the lines stay as spectra,
 * a changed view can be painted again from them.
 */
#include "dsp/analyzer/MSonogramModel.h"

#include <algorithm>

void MSonogramModel::SetEnabled(bool isEnabled, const MSpectralAnalysisSource::Configuration& configuration) {
  if (isEnabled) {
    m_pending.resize(kMaxPending);
    m_reader.Reserve(configuration);
  } else {
    // The lines belong to the painting thread, so this leaves only a flag, and the next Update
    // drops them.
    m_isCleared = true;
  }
  m_isEnabled = isEnabled;
}

void MSonogramModel::OnNewSpectrum(MSpectralAnalysisSource& source) {
  const uint32_t written = m_written.load(std::memory_order_relaxed);
  // The unsigned difference stays right when the counters wrap. A full ring drops the new
  // spectrum, since the painting thread may be reading the old ones.
  if (!m_isEnabled || written - m_read.load(std::memory_order_acquire) >= kMaxPending) return;
  m_reader.GetSpectrumWhileFeeding(source, MSpectrumKind::Average, deharmonize, m_pending[written % kMaxPending]);
  // The release makes the spectrum visible before the count that announces it.
  m_written.store(written + 1, std::memory_order_release);
}

void MSonogramModel::Update(PostProcessor& processor, int32_t width, int32_t height, double from, double to) {
  if (width < 1 || height < 1) return;
  if (m_isCleared.exchange(false)) SetHeight(0);
  const int32_t version = processor.GetDisplay().version;
  const bool isNew = width != m_width || height != GetHeight() || from != m_from || to != m_to || version != m_version;
  if (height != GetHeight()) SetHeight(height);
  const int32_t added = TakePending();
  if (isNew) {
    m_width = width;
    m_from = from;
    m_to = to;
    m_version = version;
    m_pixels.resize(static_cast<size_t>(width) * height);
  }
  // Unchanged rows keep their pixels, which lie at the same place in the ring as their line. With
  // a height of 100 and 3 new lines, only rows 97 to 99 are painted.
  for (int32_t y = isNew ? 0 : height - added; y < height; ++y) RenderRow(processor, y);
}

// The newest lines stay, at the bottom.
void MSonogramModel::SetHeight(int32_t height) {
  // What came before there was a picture is not part of it.
  if (m_lines.empty()) m_read.store(m_written.load(std::memory_order_acquire), std::memory_order_release);
  // Brings the oldest line to the front, where lines are added or cut. The pixels don't move
  // along, so all rows must be painted afterwards.
  std::rotate(m_lines.begin(), m_lines.begin() + m_oldest, m_lines.end());
  m_oldest = 0;
  const int32_t difference = height - GetHeight();
  if (difference > 0) {
    m_lines.insert(m_lines.begin(), difference, MSpectrum{});
  } else {
    m_lines.erase(m_lines.begin(), m_lines.begin() - difference);
  }
}

int32_t MSonogramModel::TakePending() {
  const uint32_t written = m_written.load(std::memory_order_acquire);
  uint32_t read = m_read.load(std::memory_order_relaxed);
  // With 5 waiting and 3 rows, the loop starts at the third and skips the oldest two.
  const int32_t count = std::min(static_cast<int32_t>(written - read), GetHeight());
  for (read = written - count; read != written; ++read) {
    m_lines[m_oldest] = m_pending[read % kMaxPending];
    m_oldest = (m_oldest + 1) % GetHeight();
  }
  // Only now may the feeding thread reuse these places.
  m_read.store(written, std::memory_order_release);
  return count;
}

void MSonogramModel::RenderRow(PostProcessor& processor, int32_t y) {
  const int32_t place = GetPlace(y);
  // A copy, because the processor changes it in place and later repaints need the line as it was
  // measured.
  MSpectrum spectrum = m_lines[place];
  processor.ApplyDisplayCorrection(spectrum);
  processor.Process(spectrum);
  processor.ToLevels(spectrum);
  std::vector<float> columns(m_width);
  ReadColumns(spectrum, m_from, m_to, columns.data(), m_width);
  const MSpectrumDisplaySettings& settings = processor.GetDisplay().settings;
  std::transform(columns.begin(), columns.end(), m_pixels.begin() + static_cast<ptrdiff_t>(place) * m_width,
                 [&](float level) { return ColorMap(settings.colors, level); });
}
