#include "product/exchange.h"

#include "core/text/MDateTime.h"
#include "plugin/MAudioPlugin.h"

int32_t StampPresetsForExchange(MXMLItem& folder, bool all, const MString& value) {
  int32_t count = 0;
  for (MXMLItemIterator it(&folder, "preset"); it.Next();) {
    MXMLItem& preset = *it.GetCurrent();
    if (!all && preset.HasAttribute("ExchangeIndex")) continue;
    preset.SetAttribute("ExchangeIndex", value);
    ++count;
  }
  for (MXMLItemIterator it(&folder, "Directory"); it.Next();) {
    count += StampPresetsForExchange(*it.GetCurrent(), all, value);
  }
  return count;
}

MString MakeSubmissionCheckText() {
  const auto multiplier = static_cast<uint32_t>(
      MLocale::ParseInt64(MAudioPlugin::GetConfigurationAttribute("SubmissionMultiplier", "0"), 10));
  const auto year = static_cast<uint32_t>(MDateTime::NowUTC().date.year);
  return MString::FromInt64(static_cast<int32_t>(year * multiplier));
}
