// The argument block of every call between an effect and its host, in both directions. It crosses module borders: four
// values of 16 bytes. Floating-point numbers travel as a pointer to a double.
#pragma once

#include "core/containers/MUserData.h"

struct MPluginArguments {
  MPluginArguments() = default;
  explicit MPluginArguments(MUserData a, MUserData b = {}, MUserData c = {}, MUserData d = {})
      : values{std::move(a), std::move(b), std::move(c), std::move(d)} {}

  MUserData values[4];
};
static_assert(sizeof(MPluginArguments) == 64);

// The one shape of both directions: the effect's entry function and the host's callback.
using MPluginFunction = intptr_t (*)(intptr_t context, int32_t opcode, MPluginArguments* arguments);
