/*
 * Looks up parameters by names that differ from their present ones in case, punctuation, word
 * order or missing words. The plugin gets six named parameters, whose order gives the expected
 * indices, and each former name must lead to one of them or to -1.
 */
#include <gtest/gtest.h>

#include "modulation/targets/MParameterReferences.h"
#include "plugin/TestPlugin.h"
#include "support/print.h"

namespace {

struct NamedAdapter : AutomationAdapter {
  explicit NamedAdapter(const char* id) : name(id) {}
  MString GetParameterName(int32_t) override { return name; }
  MString name;
};

TEST(MParameterReferences, FindsParametersByTheirFormerIDs) {
  MAudioPlugin plugin;
  for (const char* id : {"Dry/wet", "Band 1 Gain", "Band 2 - Gain", "LFO 1 - Shape - Shape",
                         "LFO 1 - Follower - Attack", "Output gain"}) {
    plugin.AddAutomationAdapter(std::make_unique<NamedAdapter>(id));
  }
  plugin.RebuildParameterIndex();
  MParameterReferences references(plugin);

  struct Case {
    const char* id;
    int32_t index;
  };
  // An empty name means the first parameter, but one without letters finds nothing. "Gain" fits
  // several and takes the first, Band 1.
  for (const auto& [id, index] : {
           Case{"", 0},
           Case{"output GAIN", 5},
           Case{"Gain", 1},
           Case{"Band 2 Gain", 2},
           Case{"Gain (Band 2)", 2},
           Case{"LFO 1 Shape", 3},
           Case{"LFO 1 Attack (Follower)", 4},
           Case{"Attack of the follower", 4},
           Case{"Nothing", -1},
           Case{"???", -1},
       }) {
    EXPECT_EQ(references.Find(id), index) << id;
  }
  // A closed group moves before the word in front of it; an unclosed one stays where it is.
  EXPECT_EQ(MParameterReferences::MoveParenthesesToFront("LFO 1 Attack (Follower) (b"), "LFO 1 Follower Attack (b");
  EXPECT_EQ(MParameterReferences::MoveParenthesesToFront("(a)(b)"), "b a");
}

}  // namespace
