/*
 * Builds a sound file in memory, header first and the raw samples after it, and writes it into the
 * test's folder.
 */
#pragma once

#include "support/Bytes.h"
#include "support/TemporaryFolder.h"

// One channel of floats at 44.1 kHz. Answers the path.
inline MString WriteWave(const TemporaryFolder& folder, const std::vector<float>& samples) {
  const std::string data(reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(float));
  Bytes file("RIFF");
  file.Little32(0).Text("WAVEfmt ").Little32(16).Little16(3).Little16(1).Little32(44100).Little32(0).Little16(0);
  // The length counts bytes, not samples: 100 samples give 400.
  return folder.Write("sound.wav", file.Little16(32).Text("data").Little32(data.size()).Text(data));
}
