/*
 * Checks the FFT kernels against plain definitions and against each other: bit reversals of three
 * element sizes, direct transforms of up to 32 values, passes over interleaved and split data, and
 * a transform put together from its quarters. A Transform holds the twiddles, index table, scratch
 * and signal of one size, and its Run leaves the interleaved result in pairs. The other layouts
 * must then match pairs exactly, while the direct and the short split transforms are held to
 * FftReference within a tolerance. Some kernels overwrite the input on their way, so Run has to
 * come first.
 */
#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <numeric>

#include "SimdFftTest.h"
#include "vector/fft/bitreverse.h"
#include "vector/fft/direct.h"
#include "vector/fft/kernels.h"
#include "vector/fft/tables.h"
#include "vector/fft/vector-inl.h"

namespace {

using Lanes = SimdLanes4;

// Memory from a multiple of 32 bytes.
template <class T>
class Block {
 public:
  // The 32 extra bytes let data() move the start up to a boundary without the last element leaving
  // the storage.
  explicit Block(size_t count) : storage_(count * sizeof(T) + 32), count_(count) {}
  T* data() { return reinterpret_cast<T*>(SimdFftAlign(storage_.data())); }
  T& operator[](size_t i) { return data()[i]; }
  bool operator==(Block& other) { return std::memcmp(data(), other.data(), count_ * sizeof(T)) == 0; }

 private:
  std::vector<std::byte> storage_;
  size_t count_;
};

// An element of any size at any address.
template <int bytes>
struct [[gnu::packed]] Element {
  std::array<uint8_t, bytes> value;
  bool operator==(const Element&) const = default;
};

template <class T>
class BitReversal : public testing::Test {};
using Elements = testing::Types<Element<4>, Element<8>, Element<16>>;
TYPED_TEST_SUITE(BitReversal, Elements);

TYPED_TEST(BitReversal, IsTheSameByAllKernels) {
  for (int m = 0; m <= 17; m++) {
    SCOPED_TRACE(m);
    const int n = 1 << m;
    std::vector<TypeParam> source(n), expected(n);
    for (int i = 0; i < n; i++) {
      // The index fills the first four bytes, which is all that the smallest element has, and
      // larger ones stay zero behind it. So no two elements are equal and a misplaced one shows.
      std::memcpy(source[i].value.data(), &i, sizeof i);
      int reversed = 0;
      // Bit number `bit` moves to place m - 1 - bit: with m = 3, i = 6 (110) gives 3 (011) and i =
      // 1 gives 4.
      for (int bit = 0; bit < m; bit++) reversed |= (i >> bit & 1) << (m - 1 - bit);
      expected[reversed] = source[i];
    }
    // One block serves both kinds of table in turn. Below m = 2 the quarter is 0, and the 2 still
    // leaves entries.
    Block<int32_t> table(n / 4 + 2);
    SimdFftBuildSwapPairs(m, table.data());
    auto data = source, copy = std::vector<TypeParam>(n);
    SimdFftBitReverseSwapPairs(data.data(), n, table.data());
    EXPECT_EQ(data, expected);
    SimdFftBitReverseSwapPairsCopy(source.data(), copy.data(), n, table.data());
    EXPECT_EQ(copy, expected);
    if (m < 3) continue;
    SimdFftBuildIndexTable(m, table.data());
    // data is still in reversed order from the swap pairs, and bit reversal undoes itself, so a
    // second one must bring back the source.
    SimdFftBitReverseInPlace(data.data(), n, table.data());
    EXPECT_EQ(data, source);
    SimdFftBitReverseCopy(source.data(), copy.data(), n, table.data());
    EXPECT_EQ(copy, expected);
  }
}

TEST(FftDirectTable, TransformsComplexValues) {
  for (int m = 0; m <= 5; m++) {
    const size_t n = size_t{1} << m;
    const auto input = FftSignal(2 * n);
    std::vector<std::complex<double>> z(n), expected(n);
    for (size_t i = 0; i < n; i++) z[i] = {input[2 * i], input[2 * i + 1]};
    for (const bool inverse : {false, true}) {
      FftReference(z.data(), 1, expected.data(), n, inverse ? 1 : -1);
      auto data = input;
      // Works in place, on a fresh copy for each direction. The factor 0.5 is why the expected
      // values are halved below.
      SimdFftDirectTable[inverse].complex[m](data.data(), data.data(), 0.5f);
      for (size_t i = 0; i < n; i++) {
        EXPECT_NEAR(data[2 * i], expected[i].real() / 2, 1e-6) << n << ' ' << i;
        EXPECT_NEAR(data[2 * i + 1], expected[i].imag() / 2, 1e-6) << n << ' ' << i;
      }
    }
  }
}

// The tables, the input and the result of a complex transform of n values.
struct Transform {
  explicit Transform(int m)
      : n(1 << m), twiddles(2 * n + 24), table(n / 4 + 1), work(2 * n), input(FftSignal(2 * n)), pairs(2 * n) {
    // One set of twiddles serves both directions, as only the passes are told which one to take.
    SimdFftBuildStageTwiddles(m, Lanes::size, SimdFftFixedSines(), twiddles.data());
    SimdFftBuildIndexTable(m, table.data());
  }

  // Only reads input, so a test can feed the same signal to another kernel afterwards. Indices
  // count complex values, hence the 2 * i.
  template <bool Inverse>
  void Run() {
    SimdFftGatherPasses<Lanes, Inverse>([&](ptrdiff_t i) { return SimdLoad<Lanes>(&input[2 * i]); },
                                        [&](ptrdiff_t i, Lanes::Numbers a) { Lanes::StorePairs(&pairs[2 * i], a); }, n,
                                        twiddles.data(), table.data(), work.data(), 1);
  }

  // Must stay the first member: members are initialised in the order of declaration, and all the
  // others take their size from it.
  const int n;
  Block<float> twiddles;
  Block<int32_t> table;
  Block<float> work;
  std::vector<float> input, pairs;
};

// The real and the imaginary parts of pairs, one after the other.
std::vector<float> Split(const std::vector<float>& pairs) {
  // The pairs {1, 2, 3, 4} become {1, 3, 2, 4}.
  const size_t n = pairs.size() / 2;
  std::vector<float> split(2 * n);
  for (size_t i = 0; i < n; i++) split[i] = pairs[2 * i], split[n + i] = pairs[2 * i + 1];
  return split;
}

template <bool Inverse>
void ComparePasses() {
  for (int m = 5; m <= 10; m++) {
    SCOPED_TRACE(m);
    Transform t(m);
    t.Run<Inverse>();
    SimdComplex* const z = reinterpret_cast<SimdComplex*>(t.input.data());

    auto split = Split(t.input);
    // Source and destination are the same halves, so this also covers working in place.
    SimdFftGatherPassesSplit<Inverse>(&split[0], &split[t.n], &split[0], &split[t.n], t.n, t.twiddles.data(),
                                      t.table.data(), t.work.data());
    EXPECT_EQ(split, Split(t.pairs));

    // The remaining two kernels take no index table and expect their values in bit-reversed order.
    // This reorders t.input itself, so the gathering passes above had to read it before.
    SimdFftBitReverseInPlace(z, t.n, t.table.data());
    split = Split(t.input);
    SimdFftPassesSplit<Inverse>(&split[0], &split[t.n], t.n, t.twiddles.data(), t.work.data());
    EXPECT_EQ(split, Split(t.pairs));

    float* const data = t.input.data();
    SimdFftPasses<Lanes, Inverse>([data](ptrdiff_t i, int step) { return Lanes::LoadPairs(data + 2 * i, 2 * step); },
                                  [data](ptrdiff_t i, Lanes::Numbers a) { SimdStoreBlock<Lanes>(data + 2 * i, a); },
                                  t.n, t.twiddles.data(), data, 1);
    // The blocks hold four real parts and then four imaginary ones. With i = 4 and j = 1, data[9]
    // is the real part at pairs[10] and data[13] the imaginary part at pairs[11].
    for (int i = 0; i < t.n; i += 4) {
      for (int j = 0; j < 4; j++) {
        ASSERT_EQ(data[2 * i + j], t.pairs[2 * (i + j)]) << i;
        ASSERT_EQ(data[2 * i + 4 + j], t.pairs[2 * (i + j) + 1]) << i;
      }
    }
  }
}

TEST(FftKernels, GiveTheSameBitsInEveryLayoutAndOrder) {
  ComparePasses<false>();
  ComparePasses<true>();
}

template <bool Inverse>
void CompareQuarters() {
  for (int m = 7; m <= 10; m++) {
    SCOPED_TRACE(m);
    Transform t(m), quarter(m - 2);
    t.Run<Inverse>();
    const int n = t.n, first = m % 2 != 0 ? 8 : 16;
    // The stages end at 8 + 2 * (n - 8) floats if the first takes 8 values, or at 24 + 2 * (n -
    // 16) if it takes 16. The last needs 6 * n / 4 of them and starts that far before the end: for
    // n = 128 at 248 - 192 = 56.
    const float* const lastStage = t.twiddles.data() + (first == 8 ? 8 : 24) + 2 * (n - first) - 6 * n / 4;
    const float* const twiddles = quarter.twiddles.data();
    const int32_t* const table = quarter.table.data();

    std::vector<float> parts(2 * n), result(2 * n);
    // i / n is 0 or 1, so the second call starts two complex values further into the input and
    // fills the second half of parts, again with two quarters of n / 4 values.
    for (const int i : {0, n}) {
      SimdFftQuarterPair<Inverse>(&t.input[i / n * 4], &parts[i], n / 4, twiddles, table, nullptr);
    }
    SimdFftQuarterCombine<Inverse>(parts.data(), result.data(), n / 4, n / 4, lastStage);
    EXPECT_EQ(result, t.pairs);

    const auto split = Split(t.input);
    std::vector<float> splitParts(2 * n);
    for (const int i : {0, n}) {
      SimdFftQuarterPairSplit<Inverse>(&split[i / n * 2], &split[n + i / n * 2], &splitParts[i], n / 4, twiddles,
                                       table);
    }
    EXPECT_EQ(splitParts, parts);
    SimdFftQuarterCombineSplit<Inverse>(parts.data(), &result[0], &result[n], n / 4, n / 4, lastStage);
    EXPECT_EQ(result, Split(t.pairs));

    // In place, the results take the first half of what was read.
    SimdFftQuarterPair<Inverse>(&t.input[0], &t.input[0], n / 4, twiddles, table, t.work.data());
    // This call made one pair of quarters, so only the first n floats of parts have a counterpart
    // here.
    EXPECT_EQ(std::memcmp(&t.input[0], &parts[0], n * sizeof(float)), 0);
  }
}

TEST(FftKernels, MakeTheWholeFromQuarters) {
  CompareQuarters<false>();
  CompareQuarters<true>();
}

TEST(FftKernels, TransformAFewSplitValues) {
  for (const int m : {3, 4, 5}) {
    Transform t(m);
    // Reads the same numbers as two halves, real parts first, where Run would take them as pairs.
    const std::vector<std::complex<double>> z = [&] {
      std::vector<std::complex<double>> values;
      for (int i = 0; i < t.n; i++) values.emplace_back(t.input[i], t.input[t.n + i]);
      return values;
    }();
    for (const bool inverse : {false, true}) {
      auto data = t.input;
      (inverse ? SimdFftGatherPassesSplit<true> : SimdFftGatherPassesSplit<false>)(&data[0], &data[t.n], &data[0],
                                                                                   &data[t.n], t.n, t.twiddles.data(),
                                                                                   t.table.data(), t.work.data());
      std::vector<std::complex<double>> expected(t.n);
      FftReference(z.data(), 1, expected.data(), t.n, inverse ? 1 : -1);
      for (int i = 0; i < t.n; i++) {
        EXPECT_NEAR(data[i], expected[i].real(), 2e-6) << t.n << ' ' << i;
        EXPECT_NEAR(data[t.n + i], expected[i].imag(), 2e-6) << t.n << ' ' << i;
      }
    }
  }
}

}  // namespace
