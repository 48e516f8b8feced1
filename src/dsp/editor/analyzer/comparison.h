// The way of a spectrum from one analyser to another, through the clipboard. What fails changes nothing, and says
// nothing. Window thread.
#pragma once

#include <cstdint>

class MSpectralAnalyzerAdvanced;

// Without a kind, the first curve that is on.
void CopySpectrumToClipboard(MSpectralAnalyzerAdvanced& analyser, int32_t kind = -1);
void PasteComparisonFromClipboard(MSpectralAnalyzerAdvanced& analyser);
