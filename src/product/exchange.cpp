#include "product/exchange.h"

#include "core/MException.h"
#include "core/text/MDateTime.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/shownPath.h"
#include "plugin/MAudioPlugin.h"

namespace {

constexpr const char* kWebHost = "WebHost";
constexpr const char* kSupportAddress = "SupportAddress";

MString Require(const MString& address, const char* attribute) {
  if (!address.IsEmpty()) return address;
  const MString file = ToShownPath(MAudioPlugin::GetPluginConfigurationPath());
  throw MException(
      "",
      Format(Translate("No address of Vantorel is set. You can set it as the attribute \"{0}\" in the file "
                       "\"{1}\"."),
             attribute, file),
      MExceptionGeneral);
}

}  // namespace

MString MakeSubmissionCheckText() {
  const auto multiplier = static_cast<uint32_t>(
      MLocale::ParseInt64(MAudioPlugin::GetConfigurationAttribute("SubmissionMultiplier", "0"), 10));
  const auto year = static_cast<uint32_t>(MDateTime::NowUTC().date.year);
  return MString::FromInt64(static_cast<int32_t>(year * multiplier));
}

MString GetWebHost() { return MAudioPlugin::GetConfigurationAttribute(kWebHost, ""); }

MString GetSupportAddress() { return MAudioPlugin::GetConfigurationAttribute(kSupportAddress, ""); }

MString GetWebAddress(const MString& path) {
  const MString host = GetWebHost();
  return host.IsEmpty() ? host : "http://" + host + path;
}

MString RequireSupportAddress() { return Require(GetSupportAddress(), kSupportAddress); }

MString RequireWebAddress(const MString& path) { return Require(GetWebAddress(path), kWebHost); }
