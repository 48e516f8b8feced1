// The FFT in plain arithmetic, for processors without vector registers.
#include <algorithm>

#include "vector/fft/bitreverse.h"
#include "vector/fft/complex.h"
#include "vector/fft/level.h"

namespace {

constexpr int kPieceOrder = 10;  // the longest run of passes that stays in the first cache

void Scale(SimdComplex* data, int n, float factor) {
  for (int i = 0; i < n; i++) data[i] = data[i] * factor;
}

// Combines the transforms of four interleaved sequences. They lie in bit-reversed order, so the second holds those of
// twice the step of the third.
template <bool Inverse>
void Butterfly(SimdComplex* a, int step, SimdComplex a1, SimdComplex a2, SimdComplex a3) {
  const SimdComplex sum = a[0] + a1, difference = a[0] - a1;
  const SimdComplex sum2 = a2 + a3, turned = RotateQuarter<Inverse>(a2 - a3);
  a[0] = sum + sum2;
  a[step] = difference + turned;
  a[2 * step] = sum - sum2;
  a[3 * step] = difference - turned;
}

// The complex transform of n = 4 to 4096 values in bit-reversed order, in place. `twiddles` holds records for n.
template <bool Inverse>
void SimdFftPasses(SimdComplex* data, int n, const float* twiddles) {
  const SimdComplex* const records = reinterpret_cast<const SimdComplex*>(twiddles);
  SimdComplex* const end = data + n;
  for (SimdComplex* a = data; a < end; a += 4) Butterfly<Inverse>(a, 1, a[1], a[2], a[3]);
  int length = 4;
  if (__builtin_ctz(n) % 2 != 0) {
    const SimdComplex eighth = records[3 * (n / 8)];
    for (SimdComplex* a = data; a < end; a += 8) {
      const SimdComplex turned[] = {a[4], Rotate<Inverse>(a[5], eighth), RotateQuarter<Inverse>(a[6]),
                                    RotateQuarter<Inverse>(Rotate<Inverse>(a[7], eighth))};
      for (int j = 0; j < 4; j++) {
        const SimdComplex b = a[j];
        a[j] = b + turned[j];
        a[j + 4] = b - turned[j];
      }
    }
    length = 8;
  }
  for (; length < n; length *= 4) {
    for (SimdComplex* group = data; group < end; group += 4 * length) {
      Butterfly<Inverse>(group, length, group[length], group[2 * length], group[3 * length]);
      const SimdComplex* w = records;
      for (int j = 1; j < length; j++) {
        w += 3 * (n / (4 * length));
        SimdComplex* const a = group + j;
        Butterfly<Inverse>(a, length, Rotate<Inverse>(a[length], w[1]), Rotate<Inverse>(a[2 * length], w[0]),
                           Rotate<Inverse>(a[3 * length], w[2]));
      }
    }
  }
}

// Merges neighbouring transforms of `length` values, two at a time, until one of `total` is left. `quarter` holds the
// first quarter of the twiddles for `total`. Each strip of positions is done in all pairs before the next, while its
// twiddles are at hand.
template <bool Inverse>
void SimdFftCombine(SimdComplex* data, int total, int length, const float* quarter) {
  constexpr int strip = 128;
  const SimdComplex* const twiddles = reinterpret_cast<const SimdComplex*>(quarter);
  for (; length < total; length *= 2) {
    const int step = total / length / 2;
    for (int first = 0; first < length / 2; first += strip) {
      for (SimdComplex* pair = data; pair < data + total; pair += 2 * length) {
        for (int k = first; k < first + strip; k++) {
          const auto merge = [length](SimdComplex* a, SimdComplex turned) {
            const SimdComplex old = a[0];
            a[0] = old + turned;
            a[length] = old - turned;
          };
          SimdComplex* const a = pair + k;
          SimdComplex* const b = a + length / 2;
          merge(a, Rotate<Inverse>(a[length], twiddles[k * step]));
          merge(b, RotateQuarter<Inverse>(Rotate<Inverse>(b[length], twiddles[k * step])));
        }
      }
    }
  }
}

// The complex transform of n values in bit-reversed order, in place, its result scaled by `factor`.
template <bool Inverse>
void SimdFftPieces(const SimdFftRealSpec& spec, SimdComplex* data, int n, float factor) {
  const int piece = std::min(n, 1 << kPieceOrder);
  for (int first = n - piece; first >= 0; first -= piece) {
    SimdFftPasses<Inverse>(data + first, piece, spec.passTwiddles);
    if (factor != 1) Scale(data + first, piece, factor);
  }
  if (piece < n) SimdFftCombine<Inverse>(data, n, piece, spec.combineTwiddles);
}

// The same for 2^x values that may be too many for that. The bit reversal has gathered every 2^columnOrder-th value in
// one row; when the rows are transformed, a transform along each column completes the whole.
template <bool Inverse, int Depth = 0>
void SimdFftLarge(const SimdFftRealSpec& spec, SimdComplex* data, int x, float factor, SimdComplex* work) {
  const int columnOrder = kSimdFftLevels[SimdLevelGeneric].columnOrder[x];
  if (columnOrder == 0) return SimdFftPieces<Inverse>(spec, data, 1 << x, factor);
  const int rows = 1 << columnOrder, columns = 1 << (x - columnOrder);
  for (int row = 0; row < rows; row++) {
    SimdComplex* const values = data + int64_t{row} * columns;
    // Rows of rows are short enough.
    if constexpr (Depth == 0) {
      SimdFftLarge<Inverse, 1>(spec, values, x - columnOrder, factor, work);
    } else {
      SimdFftPieces<Inverse>(spec, values, columns, factor);
    }
  }
  const SimdComplex* twiddle = reinterpret_cast<const SimdComplex*>(spec.columnTwiddles[Depth]);
  for (int first = 0; first < columns; first += 4) {
    SimdComplex* const block = data + first;
    for (int row = 0; row < rows; row++) {
      for (int i = 0; i < 4; i++) {
        work[i * rows + row] = Rotate<Inverse>(block[int64_t{row} * columns + i], *twiddle++);
      }
    }
    for (int i = 0; i < 4; i++) SimdFftPasses<Inverse>(work + i * rows, rows, spec.columnPassTwiddles[Depth]);
    for (int row = 0; row < rows; row++) {
      for (int i = 0; i < 4; i++) block[int64_t{row} * columns + i] = work[i * rows + row];
    }
  }
}

// From the transform of the values taken in pairs to the spectrum of the real sequence, but for elements 0 and 1.
void SimdFftRealPostProcess(float* pairs, ptrdiff_t half, const float* table) {
  SimdComplex* const data = reinterpret_cast<SimdComplex*>(pairs);
  const SimdComplex* entry = reinterpret_cast<const SimdComplex*>(table);
  for (ptrdiff_t k = 1; 2 * k < half; k++) {
    const SimdComplex a = data[k], b = data[half - k], w = *entry++;
    const float re = a.re - b.re, im = a.im + b.im;
    const float g = w.im * re + w.re * im, h = w.im * im - w.re * re;
    data[k] = {b.re + g, h - b.im};
    data[half - k] = {a.re - g, h - a.im};
  }
  data[half / 2] = Conjugate(data[half / 2]);
}

// The way back, but for elements 0 and 1; the result is doubled.
void SimdFftRealPreProcess(float* pairs, ptrdiff_t half, const float* table) {
  SimdComplex* const data = reinterpret_cast<SimdComplex*>(pairs);
  const SimdComplex* entry = reinterpret_cast<const SimdComplex*>(table);
  for (ptrdiff_t k = 1; 2 * k < half; k++) {
    const SimdComplex a = data[k], b = data[half - k], w = *entry++;
    const SimdComplex sum = {a.re + b.re, a.im - b.im};
    const SimdComplex turned = {(a.re - b.re) * w.im - (a.im + b.im) * w.re,
                                (a.re - b.re) * w.re + (a.im + b.im) * w.im};
    data[k] = sum + turned;
    data[half - k] = Conjugate(sum - turned);
  }
  data[half / 2] = Conjugate(data[half / 2]) * 2;
}

template <bool Inverse>
void Transform(const SimdFftRealSpec& spec, const SimdFftLevel&, float* data, float* work, float factor) {
  SimdComplex* const z = reinterpret_cast<SimdComplex*>(data);
  SimdFftBitReverseSwapPairs(z, 1 << (spec.order - 1), spec.bitReverseTable);
  SimdFftLarge<Inverse>(spec, z, spec.order - 1, factor, reinterpret_cast<SimdComplex*>(work));
}

}  // namespace

const SimdFftEngine kSimdFftGeneric = {1, Transform<false>, Transform<true>, SimdFftRealPostProcess,
                                       SimdFftRealPreProcess};
