// What the graphs over a spectrum's frequencies share.
#pragma once

#include "core/text/MFormat.h"
#include "graphs/MGraph.h"

// log10 of 20 Hz and of 20 kHz.
constexpr MGraphRange kSpectrumWorld = {1.3010299956639813, 4.301029995663981};

inline MString FormatLevel(double decibels) { return Format("{+0.2} dB", decibels); }
