/*
 * Fills a symmetric row of sinc values around the middle tap, shortened if the transition allows
 * it, and then fades them with a window.
 */
#include "dsp/filters/MSincLowPass.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/spectrum/MSignalWindow.h"

void MSincLowPass::Design(const Parameters& p) {
  const int32_t count = p.length | 1;
  int32_t length = count;
  if (p.transitionWidth > 0) {
    // Kaiser's estimate for 180 dB
    const double needed = 180 / (p.transitionWidth / p.sampleRate * 14.357078426905355);
    // At 48000 Hz, a width of 2400 Hz needs 250.7, which becomes 251 taps.
    if (needed < count) length = static_cast<int32_t>(needed) | 1;
  }
  taps.Truncate(0);
  taps.AppendFill(count, 0);
  float* const centre = taps.Data() + count / 2;
  const double cutoff = 2 * p.cutoff / p.sampleRate;
  // The limit of the formula below as k goes to 0.
  centre[0] = static_cast<float>(cutoff);
  for (int32_t k = 1; k <= length / 2; ++k)
    centre[k] = centre[-k] = static_cast<float>(std::sin(k * std::numbers::pi * cutoff) / (k * std::numbers::pi));
  if (!p.isWindowed) return;
  MSignalWindow window;
  window.Create(length, MSignalWindowType::Kaiser);
  for (int32_t i = 0; i < length; ++i) centre[i - length / 2] *= window.GetValues()[i];
}
