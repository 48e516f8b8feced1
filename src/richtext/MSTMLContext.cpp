#include "richtext/MSTMLContext.h"

int32_t MSTMLContext::ResolveWidth(const MSTMLSize& size) const {
  return size.kind == MSTMLSize::Kind::Metric ? drawer.GetMetric(size.metric) : drawer.ScaleX(ClampPixels(size.number));
}

int32_t MSTMLContext::ResolveHeight(const MSTMLSize& size) const {
  return size.kind == MSTMLSize::Kind::Metric ? drawer.GetMetric(size.metric) : drawer.ScaleY(ClampPixels(size.number));
}
