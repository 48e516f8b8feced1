// What an analysis shows of the spectra that it measures: their mean or their maximum, over the last moments or since
// the last reset.
//
// The thread that feeds the analysis adds the spectra, as natural logarithms of the magnitudes. Another thread may read
// the result meanwhile, and neither waits for the other.
#pragma once

#include <memory>
#include <vector>

#include "core/MObject.h"
#include "core/threading/MTripleBuffer.h"

enum class MSpectrumKind : int32_t { Average, AverageInfinite, Maximum, MaximumInfinite };
constexpr int32_t kSpectrumKinds = 4;

class BlockProcessor : public MObject {
 public:
  struct Parameters {
    int32_t binCount;
    int32_t historyCount;    // how many spectra the average is of
    double blocksPerSecond;  // the maximum falls by 1 in a second
  };

  // What was measured stays, unless it doesn't fit any more. Neither thread may be at work.
  void Setup(const Parameters& parameters);
  virtual bool Fits(const Parameters& parameters) const = 0;

  // On the thread that feeds.
  void Reset();
  void Add(const float* spectrum);
  virtual void Get(float* spectrum) const = 0;

  // On the thread that reads.
  const std::vector<float>& GetLatest() { return m_latest.GetFront(); }

 protected:
  virtual void Prepare(const Parameters& parameters) = 0;
  virtual void Clear() = 0;
  virtual void Accumulate(const float* spectrum) = 0;

 private:
  void Publish();

  MTripleBuffer<std::vector<float>> m_latest;
};

std::unique_ptr<BlockProcessor> CreateBlockProcessor(MSpectrumKind kind);
