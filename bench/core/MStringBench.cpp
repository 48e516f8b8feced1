// The same work done with MString and with std::u16string; MString must not cost more.
#include <benchmark/benchmark.h>

#include <string>
#include <vector>

#include "core/text/MString.h"

namespace {

// Times appending, copying, comparing and list copying with the same templates for both string
// types. Make builds the texts that need a given length, and the overloads of AppendText,
// AppendUnit and AppendLiteral cover the differing method names. The macros at the end register
// each family for both types, so that the results stand side by side.
template <class Text>
Text Make(int64_t length) {
  std::u16string text;
  for (int64_t i = 0; i < length; ++i) text += static_cast<char16_t>(u'a' + i % 26);
  // Both types are built from the same zero-terminated text, which holds letters only and so can't
  // end early.
  return Text(text.c_str());
}

void AppendText(MString& text, const MString& piece) { text.Append(piece); }
void AppendText(std::u16string& text, const std::u16string& piece) { text.append(piece); }
void AppendUnit(MString& text, char16_t unit) { text.AppendChar(unit); }
void AppendUnit(std::u16string& text, char16_t unit) { text.push_back(unit); }

// 100 pieces of the given length.
template <class Text>
void BM_Append(benchmark::State& state) {
  const Text piece = Make<Text>(state.range(0));
  for (auto _ : state) {
    // Starts empty in each round, so growing to the full length and dropping the text are part of
    // the time.
    Text text;
    for (int i = 0; i < 100; ++i) AppendText(text, piece);
    benchmark::DoNotOptimize(text);
  }
}

// MString gets a narrow literal and the standard string a UTF-16 one, so taking in narrow text is
// timed too.
void AppendLiteral(MString& text) { text.Append("Equalizer band"); }
void AppendLiteral(std::u16string& text) { text.append(u"Equalizer band"); }

template <class Text>
void BM_AppendLiteral(benchmark::State& state) {
  for (auto _ : state) {
    Text text;
    for (int i = 0; i < 100; ++i) AppendLiteral(text);
    benchmark::DoNotOptimize(text);
  }
}

template <class Text>
void BM_AppendUnits(benchmark::State& state) {
  for (auto _ : state) {
    Text text;
    for (int i = 0; i < 1000; ++i) AppendUnit(text, u'a');
    benchmark::DoNotOptimize(text);
  }
}

template <class Text>
void BM_Copy(benchmark::State& state) {
  const Text text = Make<Text>(state.range(0));
  for (auto _ : state) {
    Text copy(text);
    benchmark::DoNotOptimize(copy);
  }
}

template <class Text>
void BM_Compare(benchmark::State& state) {
  // Built apart with equal content: the comparison finds no difference to stop at, and the two
  // can't share a buffer through copying.
  const Text a = Make<Text>(state.range(0));
  const Text b = Make<Text>(state.range(0));
  for (auto _ : state) benchmark::DoNotOptimize(a == b);
}

// What a list of names costs: made, copied and dropped.
template <class Text>
void BM_ListOfNames(benchmark::State& state) {
  std::vector<Text> names;
  // Lengths run from 6 to 25: i = 19 gives 25, i = 20 gives 6 again.
  for (int64_t i = 0; i < 1000; ++i) names.push_back(Make<Text>(6 + i % 20));
  for (auto _ : state) {
    std::vector<Text> copy(names);
    benchmark::DoNotOptimize(copy.data());
  }
}

#define BOTH(family)                          \
  BENCHMARK_TEMPLATE(family, std::u16string); \
  BENCHMARK_TEMPLATE(family, MString)
#define BOTH_LENGTHS(family)                                             \
  BENCHMARK_TEMPLATE(family, std::u16string)->Arg(5)->Arg(16)->Arg(200); \
  BENCHMARK_TEMPLATE(family, MString)->Arg(5)->Arg(16)->Arg(200)

BOTH_LENGTHS(BM_Append);
BOTH(BM_AppendLiteral);
BOTH(BM_AppendUnits);
BOTH_LENGTHS(BM_Copy);
BOTH_LENGTHS(BM_Compare);
BOTH(BM_ListOfNames);

}  // namespace
