/*
 * Tests the real FFT at each SIMD level, partly through the Fft wrapper and partly through the
 * functions and tables beneath it. Spectra are compared with a reference in double precision, and
 * the inverse then starts from what the forward transform left in the same array. Other tests pin
 * the work sizes, demand the same bits from related levels, and check the error codes. Where a
 * test manages the memory itself, it asks for the sizes, builds the spec in its own block,
 * transforms, and frees the spec last.
 */
#include <map>

#include "SimdFftTest.h"
#include "SimdLevelTest.h"
#include "vector/fft/real.h"

namespace {

// Rounding noise grows with the energy of the signal.
double Tolerance(int order) { return 3e-6 * std::sqrt(std::ldexp(1, order)); }

class FftLevel : public SimdLevelTest {};
SIMD_EVERY_LEVEL(FftLevel);

TEST_P(FftLevel, GivesThePackedSpectrum) {
  const Fft fft(GetParam(), 3, SimdFftNormNone);
  const float root = std::sqrt(2.0f);
  // The first two slots hold the bins without an imaginary part: the sum 36 and the alternating
  // sum 1 - 2 + 3 - ... - 8 = -4. Real and imaginary parts of bins 1 to 3 follow in turn.
  EXPECT_LT(LargestDifference(fft.Forward({1, 2, 3, 4, 5, 6, 7, 8}),
                              std::vector<float>{36, -4, -4, 4 + 4 * root, -4, 4, -4, 4 * root - 4}),
            1e-5);
}

// Transforms the signal to the expected spectrum and back, with every normalisation.
template <class Spectrum>
void ExpectThereAndBack(int level, int order, const std::vector<float>& signal, const Spectrum& expected,
                        double tolerance) {
  const double n = signal.size();
  // The factors that each flag puts on the forward and on the inverse transform.
  const struct {
    int flag;
    double forward, inverse;
  } normalisations[] = {{SimdFftNormForward, 1 / n, 1},
                        {SimdFftNormInverse, 1, 1 / n},
                        {SimdFftNormSqrt, 1 / std::sqrt(n), 1 / std::sqrt(n)},
                        {SimdFftNormNone, 1, 1}};
  for (const auto& c : normalisations) {
    SCOPED_TRACE(testing::Message() << "order " << order << ", level " << level << ", flag " << c.flag);
    const Fft fft(level, order, c.flag);
    auto data = signal;
    fft.Forward(data.data());
    // The tolerance shrinks with the forward factor, or a scaled spectrum would be judged too
    // mildly.
    ASSERT_LT(LargestDifference(data, expected, c.forward), tolerance * c.forward);
    fft.Inverse(data.data());
    // There and back multiplies by n unless a factor takes it out again: at order 3, 8 * 1 * 1 = 8
    // without normalisation, but 8 * (1 / 8) * 1 = 1 with the forward one.
    const double gain = n * c.forward * c.inverse;
    ASSERT_LT(LargestDifference(data, signal, gain), 3e-6 * gain);
  }
}

// Every order takes its way through the kernels: direct, in one piece, or in rows and columns.
TEST_P(FftLevel, TransformsEveryOrderThereAndBack) {
  for (int order = 0; order <= 20; order++) {
    static std::map<int, std::vector<double>> references;  // for all levels
    const auto signal = FftSignal(size_t{1} << order);
    // A new order gets an empty entry here, which tells the next line to work out the slow
    // reference once; later levels find it filled.
    auto& expected = references[order];
    if (expected.empty()) expected = FftRealReference(signal);
    ExpectThereAndBack(GetParam(), order, signal, expected, Tolerance(order));
  }
}

TEST(Fft, AsksForMemoryByLevel) {
  const struct {
    // Bytes by level, the generic one first. Each size that is not 0 is a power of two plus 32: at
    // order 7 the 128 floats take 512 bytes, which makes 544.
    int order, work[SimdLevelCount];
  } cases[] = {{6, {0, 0, 0, 0, 0, 0}},
               {7, {0, 544, 544, 544, 544, 544}},
               {14, {2080, 65568, 65568, 65568, 65568, 65568}},
               {17, {8224, 32800, 524320, 524320, 524320, 524320}},
               {18, {8224, 65568, 131104, 1048608, 1048608, 1048608}},
               {24, {32800, 262176, 262176, 262176, 524320, 524320}}};
  for (const auto& c : cases) {
    for (int level = 0; level < SimdLevelCount; level++) {
      SCOPED_TRACE(testing::Message() << "order " << c.order << ", level " << level);
      SimdFftRealSizes sizes;
      ASSERT_EQ(SimdFftRealSpecSize(level, c.order, SimdFftNormNone, &sizes), SimdStatusOk);
      EXPECT_EQ(sizes.work, c.work[level]);
      // For order 24 the size is only asked for, without building a transform that large.
      if (c.order > 18) continue;
      EXPECT_EQ(Fft(level, c.order, SimdFftNormNone).BufferSize(), sizes.work);
    }
  }
}

// The levels that share a design, whatever the width of their registers; data and buffers at any address; in place or
// not.
TEST(Fft, GivesTheSameBitsAtLevels3To5) {
  for (int order = 0; order <= 21; order++) {
    SCOPED_TRACE(order);
    const auto signal = FftSignal(size_t{1} << order);
    const size_t bytes = signal.size() * sizeof(float);
    const Fft reference(SimdLevelSsse3, order, SimdFftNormSqrt);
    const auto spectrum = reference.Forward(signal), back = reference.Inverse(spectrum);
    for (const int level : {SimdLevelSse41, SimdLevelAvx}) {
      if (!CanRunLevel(level)) continue;
      const Fft fft(level, order, SimdFftNormSqrt);
      // The 4 extra bytes let the data and the buffer begin 4 bytes into their vectors, an address
      // that suits a float but not a whole register.
      std::vector<uint8_t> buffer(fft.BufferSize() + 4), storage(bytes + 4);
      float* const data = reinterpret_cast<float*>(storage.data() + 4);
      // The forward transform goes from the signal to another array, the inverse below works in
      // place on its result, so both ways are covered.
      ASSERT_EQ(SimdFftRealForwardTo32f(level, signal.data(), data, fft.Spec(), buffer.data() + 4), SimdStatusOk);
      ASSERT_EQ(std::memcmp(data, spectrum.data(), bytes), 0) << level;
      fft.Inverse(data, buffer.data() + 4);
      ASSERT_EQ(std::memcmp(data, back.data(), bytes), 0) << level;
    }
  }
}

// Takes gigabytes and minutes. To run it: --gtest_also_run_disabled_tests --gtest_filter=*LargestOrders*
TEST(Fft, DISABLED_TransformsTheLargestOrders) {
  for (int order = 21; order <= 27; order++) {
    const auto signal = FftSignal(size_t{1} << order);
    // Level 0 has an engine of its own to compare with.
    const auto spectrum = Fft(SimdLevelGeneric, order, SimdFftNormNone).Forward(signal);
    // By the packed order, slot 0 is the sum of all values and slot 1 the alternating sum. For 1
    // to 8, even is 16 and odd is 20, which gives 36 and -4.
    double even = 0, odd = 0;
    for (size_t i = 0; i < signal.size(); i += 2) even += signal[i], odd += signal[i + 1];
    EXPECT_NEAR(spectrum[0], even + odd, Tolerance(order));
    EXPECT_NEAR(spectrum[1], even - odd, Tolerance(order));
    // Over such lengths the noise has strong lines, which round coarser.
    for (int level = 0; level < SimdLevelCount && CanRunLevel(level); level++) {
      ExpectThereAndBack(level, order, signal, spectrum, 4 * Tolerance(order));
    }
  }
}

// Not a byte more is used than was asked for, and the memory stays the caller's.
TEST_P(FftLevel, BuildsASpecInTheCallersMemory) {
  const int level = GetParam();
  constexpr uint8_t kUntouched = 0xA5;
  // The last 64 bytes, which lie behind the size asked for and must keep their filling.
  const auto spare = [](const std::vector<uint8_t>& memory) { return std::vector(memory.end() - 64, memory.end()); };
  for (const int order : {0, 5, 6, 7, 11, 14, 19}) {
    SCOPED_TRACE(order);
    SimdFftRealSizes sizes;
    ASSERT_EQ(SimdFftRealSpecSize(level, order, SimdFftNormSqrt, &sizes), SimdStatusOk);
    // Each begins one byte behind a boundary, where aligning it takes the most.
    const auto make = [&](int size) { return std::vector<uint8_t>(32 + size + 64, kUntouched); };
    auto block = make(sizes.spec), scratch = make(sizes.scratch), work = make(sizes.work);
    const auto begin = [](std::vector<uint8_t>& memory) {
      // Steps to the next address that is 1 past a multiple of 32. From 16 past one, 1 - 16 wraps
      // around and leaves 17 modulo 32, and 16 + 17 = 33 is 1 past the next.
      const size_t lead = (1 - reinterpret_cast<uintptr_t>(memory.data())) % 32;
      // Cuts the end so that exactly 64 bytes follow the size asked for, wherever the start fell.
      // Shrinking does not move the memory, so the pointer holds, but each call cuts again: call
      // it once per block.
      memory.resize(memory.size() - 32 + lead);
      return memory.data() + lead;
    };
    SimdFftRealSpec* spec = nullptr;
    ASSERT_EQ(SimdFftRealSpecInit(&spec, level, order, SimdFftNormSqrt, 0, begin(block), begin(scratch)), SimdStatusOk);
    auto data = FftSignal(size_t{1} << order);
    const auto expected = Fft(level, order, SimdFftNormSqrt).Forward(data);
    EXPECT_EQ(SimdFftRealForward32fTable[level](data.data(), spec, begin(work)), SimdStatusOk);
    EXPECT_EQ(data, expected);
    for (const auto* memory : {&block, &scratch, &work}) EXPECT_EQ(spare(*memory), std::vector(64, kUntouched));
    EXPECT_EQ(SimdFftRealFree32fTable[level](spec), SimdStatusOk);
    // The first call took the spec's validity away but not its memory, which belongs to block, so
    // a second call can still look at it and refuse.
    EXPECT_EQ(SimdFftRealFree32fTable[level](spec), SimdStatusContextMismatch);
  }
}

TEST_P(FftLevel, RefusesWhatItCannotDo) {
  const int level = GetParam();
  const auto create = SimdFftRealInitAlloc32fTable[level];
  SimdFftRealSpec* spec = nullptr;
  EXPECT_EQ(create(nullptr, 3, 8, 0), SimdStatusNullPointer);
  for (const int order : {-1, 28, 31}) EXPECT_EQ(create(&spec, order, 8, 0), SimdStatusFftOrderError) << order;
  for (const int flag : {0, 3, 16}) EXPECT_EQ(create(&spec, 5, flag, 0), SimdStatusFftFlagError) << flag;
  // Order and flag are both wrong here, and the answer shows that the flag is checked first.
  EXPECT_EQ(create(&spec, 29, 3, 0), SimdStatusFftFlagError);
  // Zeroed memory that no init function has filled, to pass for a spec below.
  alignas(8) int32_t foreign[64] = {};
  EXPECT_EQ(SimdFftRealSpecSize(level, 3, 3, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdFftRealSpecInit(nullptr, level, 3, 8, 0, foreign, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdFftRealSpecInit(&spec, level, 3, 8, 0, nullptr, nullptr), SimdStatusNullPointer);
  // None of the refused calls may have written to the caller's pointer.
  EXPECT_EQ(spec, nullptr);

  spec = reinterpret_cast<SimdFftRealSpec*>(foreign);
  int size = -1;
  float data[] = {1, 2};
  const auto forward = SimdFftRealForward32fTable[level], inverse = SimdFftRealInverse32fTable[level];
  EXPECT_EQ(forward(data, nullptr, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(inverse(data, nullptr, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(forward(data, spec, nullptr), SimdStatusContextMismatch);
  EXPECT_EQ(inverse(data, spec, nullptr), SimdStatusContextMismatch);
  EXPECT_EQ(SimdFftRealGetBufferSize32fTable[level](spec, &size), SimdStatusContextMismatch);
  EXPECT_EQ(SimdFftRealFree32fTable[level](spec), SimdStatusContextMismatch);
  EXPECT_EQ(SimdFftRealFree32fTable[level](nullptr), SimdStatusNullPointer);
  // A refused transform leaves the data as it was.
  EXPECT_EQ(data[0], 1);

  ASSERT_EQ(create(&spec, 1, 8, 0), SimdStatusOk);
  EXPECT_EQ(forward(nullptr, spec, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdFftRealGetBufferSize32fTable[level](spec, nullptr), SimdStatusNullPointer);
  EXPECT_EQ(SimdFftRealFree32fTable[level](spec), SimdStatusOk);
}

}  // namespace
