/*
 * Works out how much memory a real FFT spec takes and builds the spec in it. SimdFftRealSpecSize
 * adds up the bytes and SimdFftRealSpecInit lays the tables down one behind the other: bit
 * reversal, complex transform, then the two split tables. Nothing checks the room while building,
 * so a change to what a builder writes has to be matched in the size functions. Both follow the
 * same recursion over rows and columns.
 */
#include "vector/fft/spec.h"

#include <algorithm>
#include <cmath>
#include <new>

#include "vector/fft/level.h"
#include "vector/fft/tables.h"

namespace {

// The complex order is then at most 26, the last one SimdFftOrders has an entry for. At 28 the
// split tables and outermost column factors alone would take 2^31 bytes, too many for an int32_t.
constexpr int kMaxOrder = 27;

// Rounds as SimdFftAlign does for the end of a table: 33 gives 64, 32 stays.
constexpr int Up32(int n) { return (n + 31) & ~31; }

constexpr int kHeader = Up32(sizeof(SimdFftRealSpec));
// Beyond the tables: the header, and room to align the block.
constexpr int kFixedBytes = kHeader + 32;

// The bytes of the tables and of the work buffer of a complex transform of 2^x values. Those of the stages are counted
// as 8 for each value and 8 more.
struct ComplexSizes {
  int tables, work;
};

// At level 0.
ComplexSizes SimdFftLargeTableSizes(int x) {
  // Each split adds the tables of its columns to those of its rows, while the work buffer is
  // shared and needs only the largest size. For x = 26 the columns take 10 orders, then 8 of the
  // remaining 16, and the last 8 are done directly; work is 32 << 10 bytes.
  const int columnOrder = kSimdFftLevels[SimdLevelGeneric].columnOrder[x];
  if (x <= 10) return {Up32((8 << x) + 8), 0};
  if (columnOrder == 0) return {Up32(2 << x) + Up32((8 << 10) + 8), 0};
  ComplexSizes sizes = SimdFftLargeTableSizes(x - columnOrder);
  sizes.tables += Up32((8 << columnOrder) + 8) + (8 << x);
  sizes.work = std::max(sizes.work, 32 << columnOrder);
  return sizes;
}

// At the others.
ComplexSizes SimdFftBlockedTableSizes(const SimdFftLevel& level, int x) {
  // A transform done directly takes a work buffer as large as its data, 8 bytes for each value.
  if (x <= level.directLimit) return {Up32((8 << x) + 8), 8 << x};
  ComplexSizes sizes = SimdFftBlockedTableSizes(level, x - level.columnOrder[x]);
  sizes.tables += 8 << x;
  sizes.work = std::max(sizes.work, 8 << level.blockOrder[x]);
  // Two tiles of the bit reversal.
  if (x >= level.directLimit + 2) sizes.work = std::max(sizes.work, 2 * 64 * 64 * 8);
  return sizes;
}

// Builds those tables and answers where they end. At level 0.
std::byte* SimdFftBuildLargeTables(SimdFftRealSpec& spec, int x, int depth, const SimdFftSines& sines, std::byte* dst) {
  // The rows' tables come first in memory. Depth 0 is the outermost split, and passTwiddles is set
  // once, by the innermost transform.
  const int columnOrder = kSimdFftLevels[SimdLevelGeneric].columnOrder[x];
  if (x <= 10 || columnOrder == 0) {
    spec.passTwiddles = reinterpret_cast<float*>(dst);
    dst = SimdFftBuildRadix4Twiddles(std::min(x, 10), sines, dst);
    if (x <= 10) return dst;
    spec.combineTwiddles = reinterpret_cast<float*>(dst);
    return SimdFftBuildQuarterTable(x, sines, dst);
  }
  dst = SimdFftBuildLargeTables(spec, x - columnOrder, depth + 1, sines, dst);
  spec.columnPassTwiddles[depth] = reinterpret_cast<float*>(dst);
  dst = SimdFftBuildRadix4Twiddles(columnOrder, sines, dst);
  spec.columnTwiddles[depth] = reinterpret_cast<float*>(dst);
  return SimdFftBuildColumnTwiddles(x, columnOrder, sines, dst);
}

// At the others.
std::byte* SimdFftBuildBlockedTables(SimdFftRealSpec& spec, const SimdFftLevel& level, int x, int depth,
                                     const SimdFftSines& sines, std::byte* dst) {
  if (x <= level.directLimit) {
    spec.passTwiddles = reinterpret_cast<float*>(dst);
    return SimdFftBuildStageTwiddles(x, level.engine.lanes, sines, dst);
  }
  const int columnOrder = level.columnOrder[x];
  dst = SimdFftBuildBlockedTables(spec, level, x - columnOrder, depth + 1, sines, dst);
  spec.columnTwiddles[depth] = reinterpret_cast<float*>(dst);
  return SimdFftBuildBlockedColumns(x, columnOrder, level.blockOrder[x], level.engine.lanes, sines, dst);
}

}  // namespace

int SimdFftRealSpecSize(int level, int order, int flag, SimdFftRealSizes* sizes) {
  if (order < 0 || order > 30) return SimdStatusFftOrderError;
  if (sizes == nullptr) return SimdStatusNullPointer;
  if (flag != SimdFftNormForward && flag != SimdFftNormInverse && flag != SimdFftNormSqrt && flag != SimdFftNormNone) {
    return SimdStatusFftFlagError;
  }
  // Orders 28 to 30 are refused only here, so a null `sizes` or a bad flag is reported before
  // them.
  if (order > kMaxOrder) return SimdStatusFftOrderError;
  if (order <= kSimdFftLevels[level].directReal) {
    *sizes = {sizeof(SimdFftRealSpec) + 32, 0, 0};
    return SimdStatusOk;
  }
  const int n = 1 << order, x = order - 1;
  // Each split table has n / 4 entries of 8 bytes, hence 2 * n.
  sizes->spec = 2 * Up32(2 * n) + kFixedBytes;
  // Room for the n / 4 + 1 floats of a quarter circle of sines, if the fixed table is too short.
  sizes->scratch = order > kSimdFftFixedSineOrder ? Up32(n + 4) + 32 : 0;
  sizes->work = 0;
  if (x > 5) {
    const ComplexSizes complex =
        level == SimdLevelGeneric ? SimdFftLargeTableSizes(x) : SimdFftBlockedTableSizes(kSimdFftLevels[level], x);
    // The bit reversal takes a word for every four values, and one more.
    sizes->spec += complex.tables + Up32((1 << x) + 4);
    if (complex.work > 0) sizes->work = complex.work + 32;
  }
  return SimdStatusOk;
}

int SimdFftRealSpecInit(SimdFftRealSpec** result, int level, int order, int flag, int hint, void* memory,
                        void* scratch) {
  if (result == nullptr) return SimdStatusNullPointer;
  SimdFftRealSizes sizes;
  const int status = SimdFftRealSpecSize(level, order, flag, &sizes);
  if (status != SimdStatusOk) return status;
  if (memory == nullptr || (scratch == nullptr && sizes.scratch > 0)) return SimdStatusNullPointer;

  std::byte* const block = SimdFftAlign(memory);
  // The braces clear every field, so tables that are not built stay null and a spec in the
  // caller's memory is not marked as owning it.
  SimdFftRealSpec& spec = *new (block) SimdFftRealSpec{};
  spec.tag = kSimdFftRealTag;
  spec.order = order;
  spec.accuracyHint = hint;
  spec.forwardScaled = flag == SimdFftNormForward || flag == SimdFftNormSqrt;
  spec.inverseScaled = flag == SimdFftNormInverse || flag == SimdFftNormSqrt;
  const double n = std::ldexp(1, order);
  // With the square root and order 10 each direction multiplies by 1/32, both together by 1/1024.
  // Without a norm, scale stays 0 and must not be used.
  if (flag != SimdFftNormNone) spec.scale = static_cast<float>(1 / (flag == SimdFftNormSqrt ? std::sqrt(n) : n));
  *result = &spec;
  if (order <= kSimdFftLevels[level].directReal) return SimdStatusOk;

  SimdFftSines sines = SimdFftFixedSines();
  // The sines are read only while the tables are built, so scratch can be released after this
  // call.
  if (order > sines.order) {
    std::byte* const values = SimdFftAlign(scratch);
    SimdFftBuildSineTable(order, values);
    sines = {reinterpret_cast<float*>(values), order};
  }
  const int x = order - 1;
  const SimdFftLevel& row = kSimdFftLevels[level];
  std::byte* next = block + kHeader;
  if (x > 5) {
    spec.workSize = std::max(0, sizes.work - 32);
    spec.bitReverseTable = reinterpret_cast<int32_t*>(next);
    if (level == SimdLevelGeneric) {
      next = SimdFftBuildLargeTables(spec, x, 0, sines, SimdFftBuildSwapPairs(x, next));
    } else {
      // The limit for tiles is the one in SimdFftBlockedTableSizes, which adds their work space
      // from directLimit + 2 on; the two must change together.
      next = x <= row.directLimit + 1 ? SimdFftBuildIndexTable(x, next) : SimdFftBuildTileTable(x, next);
      next = SimdFftBuildBlockedTables(spec, row, x, 0, sines, next);
    }
  }
  spec.forwardSplitTable = reinterpret_cast<float*>(next);
  next = SimdFftBuildForwardSplitTable(order, row.engine.lanes, sines, next);
  spec.inverseSplitTable = reinterpret_cast<float*>(next);
  SimdFftBuildInverseSplitTable(order, row.engine.lanes, sines, next);
  return SimdStatusOk;
}
