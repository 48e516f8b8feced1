// The shapes that a signal generator starts from: whole cycles that it blends, and the shapes of single steps.
//
// Both tables are filled once, by the first generator, and are the same in every run.
#pragma once

#include <cstdint>

#include "core/text/MString.h"

constexpr int32_t kCycleLength = 8192;
constexpr int32_t kBuiltInShapeCount = 16;
constexpr int32_t kStepShapeCount = 37;
constexpr int32_t kStepShapeLength = 1024;
constexpr int32_t kDefaultShape = 5;  // a sine

extern const float (&BuiltInShapes)[kBuiltInShapeCount][kCycleLength];  // named by MSignalShape
extern const float (&StepShapes)[kStepShapeCount][kStepShapeLength];

void InitBuiltInShapes();

MString GetStepShapeName(int32_t type);
