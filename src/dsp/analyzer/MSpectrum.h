// A spectrum as the analyser shows it and the automatic equalization works with it: a value for each of 1024
// frequencies, which are the centres of equal steps of the logarithm from 20 Hz to 20 kHz. The values are magnitudes,
// or what a function made of them.
#pragma once

#include <array>
#include <cstdint>

class MXMLItem;
struct MXMLExchange;

constexpr int32_t kSpectrumPoints = 1024;
using MSpectrum = std::array<float, kSpectrumPoints>;

// In Hz.
const MSpectrum& GetSpectrumFrequencies();

// Raises a spectrum by as many dB per octave, from its lowest frequency on.
void ApplySlope(MSpectrum& spectrum, double slope);
// Makes the largest value 1, unless there is only silence.
void NormalizeCurve1024(MSpectrum& spectrum);
// From magnitudes, down to -200, and back.
void ToDecibels(MSpectrum& spectrum);
void FromDecibels(MSpectrum& spectrum);

// Magnitudes, as the text of the exchange's item. A text that holds none gives silence.
void ExchangeFloatArray1024(MSpectrum& spectrum, const MXMLExchange& exchange);
// Answers false, and leaves the spectrum as it is, when the item's text holds none, or only silence.
bool LoadSpectrum(const MXMLItem& item, MSpectrum& spectrum);
