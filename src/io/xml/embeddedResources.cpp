#include "io/xml/embeddedResources.h"

namespace {

constexpr uint8_t kPackage[] = {
#include "resources.inc"
};

}  // namespace

const MEmbeddedResourceBlock g_EmbeddedResources = {kPackage, sizeof(kPackage)};
