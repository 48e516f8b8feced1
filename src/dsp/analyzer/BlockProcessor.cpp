/*
 * Folds a stream of logarithmic spectra into one result: a mean of energies or a maximum since the
 * last reset, a mean of levels over a ring of recent spectra, or a maximum that falls with time.
 * Reset and Add run the subclass's Clear or Accumulate and then write what Get answers into the
 * triple buffer, where the reading thread finds it. Setup must come first, since it gives the
 * buffers their size.
 */
#include "dsp/analyzer/BlockProcessor.h"

#include <algorithm>

#include "dsp/simd/vectors.h"
#include "vector/simd.h"

namespace {

constexpr float kEmpty = -23.02585f;    // of an average: ln 1e-10, the lowest that is measured
constexpr float kLowestHeld = -400.0f;  // of a maximum

// The mean of the energies: a pause makes all frequencies quieter, and changes nothing else.
class BlockProcessorAverageInfinite final : public BlockProcessor {
 public:
  bool Fits(const Parameters& parameters) const override { return parameters.binCount == BinCount(); }
  void Get(float* spectrum) const override {
    if (m_count == 0) return static_cast<void>(SimdSet32f(kEmpty, spectrum, BinCount()));
    const double share = 1 / static_cast<double>(m_count);
    for (int32_t i = 0; i < BinCount(); ++i) spectrum[i] = static_cast<float>(m_energies[i] * share);
    SimdLn32f(spectrum, spectrum, BinCount());
    // The logarithm of an energy is twice that of its magnitude, hence the half. Magnitudes 1 and
    // 3 have a mean energy of 5, which gives ln 5 / 2, about 0.8.
    ScaleVectorInPlace(spectrum, BinCount(), 0.5f);
  }

 protected:
  void Prepare(const Parameters& parameters) override {
    m_energies.resize(parameters.binCount);
    m_magnitudes.resize(parameters.binCount);
  }
  void Clear() override {
    std::fill(m_energies.begin(), m_energies.end(), 0.0);
    m_count = 0;
  }
  void Accumulate(const float* spectrum) override {
    SimdExp32f(spectrum, m_magnitudes.data(), BinCount());
    for (int32_t i = 0; i < BinCount(); ++i) m_energies[i] += m_magnitudes[i] * m_magnitudes[i];
    ++m_count;
  }

 private:
  int32_t BinCount() const { return static_cast<int32_t>(m_energies.size()); }

  std::vector<double> m_energies;  // sums that may grow for days
  // Scratch space, sized in Prepare so that Accumulate needn't allocate.
  std::vector<float> m_magnitudes;
  int64_t m_count = 0;
};

// The mean of the levels, which moves evenly as sounds come and go.
class BlockProcessorAverage final : public BlockProcessor {
 public:
  bool Fits(const Parameters& parameters) const override {
    return parameters.binCount == BinCount() && parameters.historyCount == m_historyCount;
  }
  void Get(float* spectrum) const override {
    if (m_count > 0) {
      ScaleVector(spectrum, m_sum.data(), BinCount(), 1 / static_cast<float>(m_count));
    } else {
      SimdSet32f(kEmpty, spectrum, BinCount());
    }
  }

 protected:
  void Prepare(const Parameters& parameters) override {
    // Setup calls this even when everything fits, and a new array would lose the history.
    if (Fits(parameters)) return;
    // Must come before the allocation below, because BinCount() is the size of m_sum.
    m_sum.resize(parameters.binCount);
    m_historyCount = parameters.historyCount;
    // Nothing is read before it was written: up to 64 MB would take long to fill.
    m_history = std::make_unique_for_overwrite<float[]>(static_cast<size_t>(m_historyCount) * BinCount());
  }
  void Clear() override {
    std::fill(m_sum.begin(), m_sum.end(), 0.0f);
    m_count = 0;
    m_oldest = 0;
  }
  void Accumulate(const float* spectrum) override {
    float* const oldest = m_history.get() + static_cast<size_t>(m_oldest) * BinCount();
    // Only a full ring has a spectrum to take out of the sum: with three places, the fourth Add
    // subtracts the first. Before that the place is uninitialized and must not be read. The
    // subtraction comes before the copy below, which overwrites the old values.
    if (m_count == m_historyCount) {
      SimdSubInPlace32f(oldest, m_sum.data(), BinCount());
      --m_count;
    }
    SimdAddInPlace32f(spectrum, m_sum.data(), BinCount());
    ++m_count;
    SimdCopy32f(spectrum, oldest, BinCount());
    m_oldest = (m_oldest + 1) % m_historyCount;
  }

 private:
  int32_t BinCount() const { return static_cast<int32_t>(m_sum.size()); }

  // The sum of the spectra in the ring, kept up to date so that the cost of an Add doesn't grow
  // with the length of the history.
  std::vector<float> m_sum;
  int32_t m_count = 0;
  std::unique_ptr<float[]> m_history;  // one spectrum behind the other
  int32_t m_historyCount = 0;
  int32_t m_oldest = 0;
};

// Keeps the highest level of each bin since Clear, and starts at kLowestHeld so that anything
// louder replaces it. The falling maximum below builds on its protected members.
class BlockProcessorMaximumInfinite : public BlockProcessor {
 public:
  bool Fits(const Parameters& parameters) const override { return parameters.binCount == BinCount(); }
  void Get(float* spectrum) const override { std::copy(m_held.begin(), m_held.end(), spectrum); }

 protected:
  void Prepare(const Parameters& parameters) override { m_held.resize(parameters.binCount); }
  void Clear() override { std::fill(m_held.begin(), m_held.end(), kLowestHeld); }
  void Accumulate(const float* spectrum) override { SimdMaxEveryInPlace32f(spectrum, m_held.data(), BinCount()); }

  int32_t BinCount() const { return static_cast<int32_t>(m_held.size()); }

  std::vector<float> m_held;
};

// Lowers what is held a little before it compares the next spectrum. Fits is inherited and asks
// for the bin count alone, so a new block rate keeps the levels.
class BlockProcessorMaximum final : public BlockProcessorMaximumInfinite {
 protected:
  void Prepare(const Parameters& parameters) override {
    // The step for each block: at 50 blocks a second it is -0.02, which adds up to 1 in a second.
    m_decay = static_cast<float>(-1 / parameters.blocksPerSecond);
    BlockProcessorMaximumInfinite::Prepare(parameters);
  }
  void Accumulate(const float* spectrum) override {
    SimdAddConstInPlace32f(m_decay, m_held.data(), BinCount());
    BlockProcessorMaximumInfinite::Accumulate(spectrum);
  }

 private:
  float m_decay = 0;
};

}  // namespace

void BlockProcessor::Setup(const Parameters& parameters) {
  // Asked before Prepare, which takes over the new sizes and would make the answer true.
  const bool isKept = Fits(parameters);
  Prepare(parameters);
  if (isKept) return;
  // Get writes straight into the back place, so all three need their full size before the first
  // Publish.
  m_latest.ForEach([&](std::vector<float>& place) { place.resize(parameters.binCount); });
  Reset();
}

void BlockProcessor::Reset() {
  Clear();
  // Lets the reader see the empty result at once, not only after the next spectrum.
  Publish();
}

void BlockProcessor::Add(const float* spectrum) {
  Accumulate(spectrum);
  Publish();
}

void BlockProcessor::Publish() {
  Get(m_latest.GetBack().data());
  m_latest.Publish();
}

std::unique_ptr<BlockProcessor> CreateBlockProcessor(MSpectrumKind kind) {
  switch (kind) {
    case MSpectrumKind::AverageInfinite: return std::make_unique<BlockProcessorAverageInfinite>();
    case MSpectrumKind::Maximum: return std::make_unique<BlockProcessorMaximum>();
    case MSpectrumKind::MaximumInfinite: return std::make_unique<BlockProcessorMaximumInfinite>();
    // Average, and any value that is not listed.
    default: return std::make_unique<BlockProcessorAverage>();
  }
}
