// For tests of what holds through either interface: TYPED_TEST_SUITE(SomeTest, Hosts, HostNames).
#pragma once

#include <gtest/gtest.h>

#include "plugin/hosts/Vst2Instance.h"
#include "plugin/hosts/Vst3Instance.h"

using Hosts = testing::Types<Vst2Instance, Vst3Instance>;

struct HostNames {
  template <class Host>
  static std::string GetName(int) {
    return std::is_same_v<Host, Vst2Instance> ? "Vst2" : "Vst3";
  }
};
