/*
 * Draws short sounds into tiny bitmaps and compares the result with pictures made of letters. A
 * Picture holds the sound, the bitmap and the view; its constructor fills all three, a test may
 * then change the view, and Draw paints and translates each pixel into a letter. The view has to
 * be changed before Draw, which reads it at that moment.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "graphics/waveform.h"
#include "io/audio/MSampleData.h"
#include "support/throws.h"

namespace {

constexpr MColor kEven(200, 0, 0), kOdd(0, 0, 200);

using Samples = std::vector<float>;
using Rows = std::vector<std::string>;

// What a sound looks like: a letter for each pixel that is drawn on, by its colour.
struct Picture {
  explicit Picture(const Samples& left, const Samples& right = {}, int32_t width = 12, int32_t height = 9)
      : bitmap(width, height) {
    sound.Allocate(right.empty() ? 1 : 2, static_cast<int64_t>(left.size()));
    std::copy(left.begin(), left.end(), sound.channels[0]);
    std::copy(right.begin(), right.end(), sound.channels[1]);
    // The range includes its last sample, so an empty sound gets last = -1, a range without
    // samples.
    view.last = sound.length - 1;
    view.evenColor = kEven;
    view.oddColor = kOdd;
    bitmap.Fill(MColor(255, 255, 255, 0));
  }

  Rows Draw() {
    DrawWaveform(bitmap, sound, view);
    Rows rows;
    for (int32_t y = 0; y < bitmap.GetHeight(); ++y) {
      rows.emplace_back();
      for (int32_t x = 0; x < bitmap.GetWidth(); ++x) {
        const MColor pixel = bitmap.GetPixel(x, y);
        // Faint pixels at the edge of a line count as empty. A lead of more than 50 in red or blue
        // names the channel; "#" is left for a mix of both colours, as a sound with one channel
        // gives.
        rows.back() += pixel.alpha < 120             ? '.'
                       : pixel.red > pixel.blue + 50 ? 'e'
                       : pixel.blue > pixel.red + 50 ? 'o'
                                                     : '#';
      }
    }
    return rows;
  }

  MSampleData sound;
  MBitmap bitmap;
  MWaveformView view;
};

TEST(DrawWaveform, NeedsABitmapAndASound) {
  Picture nothing({}, {}, 0, 0);
  EXPECT_THROWS(nothing.Draw(), "Bitmap is not initialized.", MExceptionGeneral);
  Picture silent({}, {}, 3, 3);
  EXPECT_EQ(silent.Draw(), (Rows{"...", "...", "..."}));
}

Samples Sine(int32_t count, double cycles, double amplitude) {
  Samples samples(count);
  for (int32_t i = 0; i < count; ++i)
    samples[i] = static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * cycles * i / count));
  return samples;
}

// A single sample has no neighbour to be joined to and becomes a level line over the whole width.
// The value 1 lies in the top row and -1 in the bottom one.
TEST(DrawWaveform, JoinsFewSamplesByLines) {
  EXPECT_EQ(Picture({0.5}, {}, 5, 4).Draw(), (Rows{".....", "#####", ".....", "....."}));
  const Rows lines = {
      "......#.....", ".....#.#....", ".......#....", "....#...#...", "#..#........",  //
      "#.#......#..", "##........#.", ".#........#.", "#..........#",
  };
  EXPECT_EQ(Picture({-1, 1, -1}).Draw(), lines);
}

// With 1200 samples on 12 pixels, each column has to stand for 100 samples and shows the range
// that they cover.
TEST(DrawWaveform, ShowsManySamplesAsColumns) {
  const Rows columns = {
      "..###.......", ".##.#.......", "##..##......", "#....#......", "#....##....#",  //
      "......#....#", "......##..##", ".......##.#.", "........###.",
  };
  Picture wave(Sine(1200, 1, 0.9));
  EXPECT_EQ(wave.Draw(), columns);

  Picture upwards(Sine(1200, 1, 0.9), {}, 9, 12);
  upwards.view.isVertical = true;
  const Rows rows = upwards.Draw();
  // Upright, time runs from the bottom to the top and high values lie on the left, so column x of
  // the level picture is row 11 - x here.
  for (int32_t x = 0; x < 12; ++x)
    for (int32_t y = 0; y < 9; ++y) EXPECT_EQ(rows[11 - x][y], columns[y][x]) << x << ", " << y;

  Picture part(Sine(1200, 1, 0.9), {}, 4, 3);
  // Samples 300 to 899 are the half cycle from the crest down to the trough.
  part.view.first = 300;
  part.view.last = 899;
  EXPECT_EQ(part.Draw(), (Rows{"##..", "###.", "..##"}));
}

// The wave has 12 samples a cycle and 400 for each of the 3 columns, so the middle column reaches
// the full amplitude. Of 8 rows, Square fills 0.5 * 0.5 * 8 = 2. An amplitude of 0.01 is -40 dB:
// Decibel90 gives 50 / 90 * 8 = 4.4, which touches 5 rows, and Decibel120 gives 80 / 120 * 8 =
// 5.3, which touches 6. At 1e-5, or -100 dB, the wave is below the range of Decibel90 and keeps
// the lowest row.
TEST(DrawWaveform, MapsTheSamples) {
  const struct {
    MWaveformMapping mapping;
    double amplitude;
    const char* column;  // of a dense wave, from the top
  } cases[] = {
      {MWaveformMapping::Linear, 0.5, "..#####."},      {MWaveformMapping::Magnitude, 0.5, "....####"},
      {MWaveformMapping::Square, 0.5, "......##"},      {MWaveformMapping::Decibel90, 0.01, "...#####"},
      {MWaveformMapping::Decibel120, 0.01, "..######"}, {MWaveformMapping::Decibel90, 1e-5, ".......#"},
  };
  for (const auto& [mapping, amplitude, column] : cases) {
    SCOPED_TRACE(static_cast<int32_t>(mapping));
    Picture wave(Sine(1200, 100, amplitude), {}, 3, 8);
    wave.view.mapping = mapping;
    if (mapping != MWaveformMapping::Linear) wave.view.minimum = 0;
    std::string drawn;
    for (const std::string& row : wave.Draw()) drawn += row[1];
    EXPECT_EQ(drawn, column);
  }
}

TEST(DrawWaveform, GivesTheChannelsTheirColors) {
  EXPECT_EQ(Picture({0.5, 0.5}, {-0.5, -0.5}, 4, 8).Draw(),
            (Rows{"....", "....", "eeee", "e...", "o...", "o...", "oooo", "...."}));
}

}  // namespace
