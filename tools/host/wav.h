// Just enough of WAV files for the test host: reads 16, 24 and 32 bits and floats, writes floats.
#pragma once

#include <string>
#include <vector>

struct Wav {
  int sampleRate = 44100;
  std::vector<std::vector<float>> channels;
};

// Both throw std::runtime_error with the file's name.
Wav ReadWav(const std::string& path);
void WriteWav(const std::string& path, const Wav& wav);
