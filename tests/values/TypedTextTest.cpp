#include <gtest/gtest.h>

#include "values/MValueList.h"
#include "values/UnitValues.h"

namespace {

TEST(TypedText, MeansAValueByANumberOrByTheValuesOwnWords) {
  static constexpr const char* kNames[] = {"Peak", "Band 2"};
  const MValueVolume volume(0.5, 0, 1);
  const MValuePan pan(0.5, -1, 1);
  const MValueList list(0, kNames, 2);
  const struct {
    const MValue& value;
    const char* text;
    bool means;
  } cases[] = {
      {volume, " -6 dB", true}, {volume, "Silence", true}, {volume, "center", false}, {volume, "x6", false},
      {volume, " ", false},     {pan, "center", true},     {pan, "20 left", true},    {pan, "middle", false},
      {list, "peak", true},     {list, "Band 2", true},    {list, "Band", false},
  };
  for (const auto& [value, text, means] : cases) EXPECT_EQ(value.CanMean(text), means) << text;
}

}  // namespace
