#include "product/exchange.h"

#include "core/text/MDateTime.h"
#include "plugin/MAudioPlugin.h"

MString MakeSubmissionCheckText() {
  const auto multiplier = static_cast<uint32_t>(
      MLocale::ParseInt64(MAudioPlugin::GetConfigurationAttribute("SubmissionMultiplier", "0"), 10));
  const auto year = static_cast<uint32_t>(MDateTime::NowUTC().date.year);
  return MString::FromInt64(static_cast<int32_t>(year * multiplier));
}

MString GetWebHost() { return MAudioPlugin::GetConfigurationAttribute("WebHost", ""); }

MString GetSupportAddress() { return MAudioPlugin::GetConfigurationAttribute("SupportAddress", ""); }

MString GetWebAddress(const MString& path) {
  const MString host = GetWebHost();
  return host.IsEmpty() ? host : "http://" + host + path;
}
