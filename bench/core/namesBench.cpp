// Finding one of 1,000 names, whatever the letter case: under a microsecond.
#include <benchmark/benchmark.h>

#include "core/containers/MNameHash.h"
#include "core/containers/MStringList.h"

namespace {

// Times searching, comparing and sorting names. The 1,000 names differ only in the number between
// a shared start and end, so a comparison has 15 equal characters to pass first. The searches look
// for one in upper case, which no stored name matches exactly.
MStringList Names() {
  MStringList names;
  for (int i = 0; i < 1000; ++i) names.Append("Equalizer band " + MString::FromInt64(i, 10, 4, '0') + " Gain");
  return names;
}

void BM_FindSortedNoCase(benchmark::State& state) {
  MStringList names = Names();
  // The search below relies on this order.
  names.Sort();
  const MString sought = names[637].ToUpper();
  for (auto _ : state) benchmark::DoNotOptimize(names.FindSortedNoCase(sought));
}
BENCHMARK(BM_FindSortedNoCase);

void BM_MNameHash(benchmark::State& state) {
  const MStringList names = Names();
  MNameHash<32, MNameValue<int32_t>> hash;
  for (int32_t i = 0; i < names.Count(); ++i) hash.Insert({names[i], i});
  const MString sought = names[637].ToUpper();
  for (auto _ : state) benchmark::DoNotOptimize(hash.Find(sought));
}
BENCHMARK(BM_MNameHash);

void BM_CompareNoCase(benchmark::State& state) {
  const MString a = MString::CopyCString("Equalizer band 1 Gain");
  // Equal but for the case, so the comparison can't stop before the last of the 21 characters.
  const MString b = a.ToUpper();
  for (auto _ : state) benchmark::DoNotOptimize(MLocale::CompareNoCase(a, b));
}
BENCHMARK(BM_CompareNoCase);

void BM_SortNames(benchmark::State& state) {
  MStringList names = Names();
  for (int32_t i = 0; i < names.Count(); ++i) names.Swap(i, i * 7919 % names.Count());
  for (auto _ : state) {
    // Sorts a fresh copy, as a second Sort would meet a list already in order. The copying is
    // timed too.
    MStringList copy = names;
    copy.Sort();
    benchmark::DoNotOptimize(copy.Data());
  }
}
BENCHMARK(BM_SortNames);

void BM_InsertSortedNames(benchmark::State& state) {
  const MStringList names = Names();
  for (auto _ : state) {
    MStringList sorted;
    // 7919 shares no factor with 1,000, so each name is inserted once, in mixed order: 0, 919, 838
    // and so on.
    for (int32_t i = 0; i < names.Count(); ++i) sorted.InsertSortedNoCase(names[i * 7919 % names.Count()]);
    benchmark::DoNotOptimize(sorted.Data());
  }
}
BENCHMARK(BM_InsertSortedNames);

}  // namespace
