// Cascades of second-order filter sections, with single- or double-precision taps. The product's own filters do without
// them, because they begin and end on the audio thread, and a state is allocated.
#include <algorithm>
#include <cstdint>
#include <limits>
#include <new>

#include "vector/dispatch/variants.h"
#include "vector/iir/section.h"
#include "vector/memory/alloc.h"

// The first word of a state tells its kind: four characters, the first in the highest byte.
enum SimdIirTag : uint32_t {
  SimdIirTagBiquad32f = 0x49493032,  // II02
  SimdIirTagBiquad64f = 0x49493138,  // II18
  SimdIirTagThird13 = 0x49493133,    // II13, which nothing creates
};

// One block of memory: this, and the sections behind it.
struct alignas(16) SimdIirState {
  SimdIirTag tag;
  int sectionCount;

  template <class Tap>
  SimdIirSection<Tap>* Sections() {
    return reinterpret_cast<SimdIirSection<Tap>*>(this + 1);
  }
};

namespace {

template <class Tap>
constexpr SimdIirTag kTagOf = sizeof(Tap) == sizeof(float) ? SimdIirTagBiquad32f : SimdIirTagBiquad64f;

// Stops at the first section that refuses its taps. At most levels the whole filter then goes on as it was; at the
// generic one, and from SSSE3 on with single-precision taps, the sections before it have their new ones.
template <int Level, class Tap>
int SetTaps(const Tap* taps, SimdIirState* state) {
  if (!taps || !state) return SimdStatusNullPointer;
  if (state->tag != kTagOf<Tap>) return SimdStatusContextMismatch;
  constexpr bool singly = Level == SimdLevelGeneric || (kTagOf<Tap> == SimdIirTagBiquad32f && Level >= SimdLevelSsse3);
  for (int k = 0; !singly && k < state->sectionCount; k++)
    if (!SimdIirSection<Tap>::Takes(taps + 6 * k)) return SimdStatusDivisionByZero;
  for (int k = 0; k < state->sectionCount; k++)
    if (!state->Sections<Tap>()[k].LoadTaps(taps + 6 * k)) return SimdStatusDivisionByZero;
  return SimdStatusOk;
}

// Writes the new state only when all went well.
template <int Level, class Tap>
int Create(SimdIirState** out, const Tap* taps, int sectionCount, const Tap* delayLine) {
  if (!out || !taps) return SimdStatusNullPointer;
  if (sectionCount <= 0) return SimdStatusSectionCountError;
  const int64_t size = sizeof(SimdIirState) + int64_t{sectionCount} * sizeof(SimdIirSection<Tap>);
  if (size > std::numeric_limits<int32_t>::max()) return SimdStatusNoMemory;
  void* const block = SimdMalloc(static_cast<int32_t>(size));
  if (!block) return SimdStatusNoMemory;
  SimdIirState* const state = new (block) SimdIirState{kTagOf<Tap>, sectionCount};
  for (int k = 0; k < sectionCount; k++) {
    SimdIirSection<Tap>* const section = new (state->Sections<Tap>() + k) SimdIirSection<Tap>();
    if (delayLine) section->SetDelayLine(delayLine + 2 * k);
  }
  const int status = SetTaps<Level>(taps, state);
  if (status == SimdStatusOk)
    *out = state;
  else
    SimdFree(block);
  return status;
}

int Release(SimdIirState* state, SimdIirTag tag) {
  if (!state) return SimdStatusNullPointer;
  if (state->tag != tag) return SimdStatusContextMismatch;
  SimdFree(state);
  return SimdStatusOk;
}

template <class Tap>
void FilterBySample(const SimdFloat* src, SimdFloat* dst, int len, SimdIirState* state) {
  SimdIirSection<Tap>* const sections = state->Sections<Tap>();
  for (int i = 0; i < len; i++) {
    double x = src[i];
    for (int k = 0; k < state->sectionCount; k++) x = sections[k].Step(x);
    dst[i] = static_cast<float>(x);
  }
}

// Two sections at a time, so that one can go on while the other waits for its own results.
template <class Tap, class In, class Out>
void FilterTwo(SimdIirSection<Tap>* sections, int left, const In* in, Out* out, int len) {
  if (left == 1)
    SimdIirSection<Tap>::template Filter<1>(sections, in, out, len);
  else
    SimdIirSection<Tap>::template Filter<2>(sections, in, out, len);
}

void FilterBySection(const float* src, float* dst, int len, SimdIirSection<float>* sections, int count) {
  for (int k = 0; k < count; k += 2) FilterTwo(sections + k, count - k, k ? dst : src, dst, len);
}

// Between the sections the samples stay doubles.
void FilterBySection(const float* src, float* dst, int len, SimdIirSection<double>* sections, int count) {
  if (count <= 2) return FilterTwo(sections, count, src, dst, len);
  constexpr int chunk = 1024;
  double between[chunk];
  for (int done = 0; done < len; done += chunk) {
    const int n = std::min(chunk, len - done);
    FilterTwo(sections, count, src + done, between, n);
    int k = 2;
    for (; k < count - 2; k += 2) FilterTwo(sections + k, count - k, between, between, n);
    FilterTwo(sections + k, count - k, between, dst + done, n);
  }
}

template <int Level, class Tap>
int Filter(const float* src, float* dst, int len, SimdIirState* state) {
  if (!src || !dst || !state) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  if (state->tag != kTagOf<Tap>) return SimdStatusContextMismatch;
  if (Level == SimdLevelGeneric)
    FilterBySample<Tap>(src, dst, len, state);
  else
    FilterBySection(src, dst, len, state->Sections<Tap>(), state->sectionCount);
  return SimdStatusOk;
}

template <int Level>
int SimdIirBiquadInitAlloc32fAt(SimdIirState** state, const float* taps, int sections, const float* delay) {
  return Create<Level>(state, taps, sections, delay);
}

template <int Level>
int SimdIirBiquadInitAlloc64fAt(SimdIirState** state, const double* taps, int sections, const double* delay) {
  return Create<Level>(state, taps, sections, delay);
}

template <int Level>
int SimdIirSetTaps32fAt(const float* taps, SimdIirState* state) {
  return SetTaps<Level>(taps, state);
}

template <int Level>
int SimdIirSetTaps64fAt(const double* taps, SimdIirState* state) {
  return SetTaps<Level>(taps, state);
}

template <int Level>
int SimdIirFilter32fAt(const float* src, float* dst, int len, SimdIirState* state) {
  return Filter<Level, float>(src, dst, len, state);
}

template <int Level>
int SimdIirFilter32fTaps64fAt(const float* src, float* dst, int len, SimdIirState* state) {
  return Filter<Level, double>(src, dst, len, state);
}

template <int>
int SimdIirFree32fAt(SimdIirState* state) {
  return Release(state, SimdIirTagBiquad32f);
}

template <int>
int SimdIirFree32fTaps64fAt(SimdIirState* state) {
  return Release(state, SimdIirTagBiquad64f);
}

template <int>
int SimdIirFreeStateII13At(SimdIirState* state) {
  return Release(state, SimdIirTagThird13);
}

}  // namespace

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/iir/iir.def"
#undef SIMD_ENTRY
