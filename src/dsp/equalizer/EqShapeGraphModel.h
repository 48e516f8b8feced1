// How an equalizer changes the level of each frequency, for the curve behind its bands. It copies the filters as they
// are at one moment, so that the curve can be worked out while the equalizer runs on:
//
//   equalizer.TakeShape(model, channel);
//   decibels = model.GetResponseDb(1000);
#pragma once

#include <vector>

#include "dsp/filters/Filter.h"

class EqShapeGraphModel {
 public:
  EqShapeGraphModel() { m_filters.reserve(128); }

  // Keeps its memory: the equalizer is locked while it adds its filters.
  void Clear() { m_filters.clear(); }
  // All have the same sample rate.
  void Add(const MAudioFilters::Filter& filter) { m_filters.push_back(filter); }

  double GetResponseDb(double frequency) const;

 private:
  std::vector<MAudioFilters::Filter> m_filters;
};
