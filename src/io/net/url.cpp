#include "io/net/url.h"

#include "core/containers/MSharedBuffer.h"
#include "core/text/MLocale.h"

namespace {

template <class Stays>
MString Encode(const MString& text, Stays stays) {
  MString encoded;
  encoded.EnsureWritable(text.Length() + 1);
  for (int32_t i = 0; i < text.Length(); ++i) {
    const char16_t c = text[i];
    if (stays(c)) {
      encoded.AppendUnits(&c, 1);
    } else {
      constexpr char kDigits[] = "0123456789ABCDEF";
      const char16_t code[] = {u'%', static_cast<char16_t>(kDigits[c >> 4 & 15]),
                               static_cast<char16_t>(kDigits[c & 15])};
      encoded.AppendUnits(code, 3);
    }
  }
  return encoded;
}

}  // namespace

void ParseURL(const MString& url, MString& host, MString& path, uint16_t& port) {
  const int32_t scheme = url.FindString("://");
  const MString address = scheme < 0 ? url : url.Mid(scheme + 3);
  const int32_t slash = address.IndexOf(u'/');
  host = slash < 0 ? address : address.Mid(0, slash);
  path = slash < 0 ? MString("/") : address.Mid(slash);
  port = 0;
  if (const int32_t colon = host.IndexOf(u':'); colon >= 0) {
    port = static_cast<uint16_t>(MLocale::ParseInt64(host.Mid(colon + 1), 10));
    host = host.Mid(0, colon);
  }
  if (port == 0) port = 80;
}

MString EncodeURLPath(const MString& path) {
  return Encode(path, [](char16_t c) { return static_cast<int8_t>(c) > 32; });
}

MString EncodeURLValue(const MString& value) {
  return Encode(value, [](char16_t c) {
    return (c >= u'0' && c <= u'9') || (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
  });
}

MString EncodeURLValueUTF8(const MString& value) {
  const MSharedBuffer bytes = value.ToUTF8Buffer(true);
  return EncodeURLValue(MString::CopyCString(reinterpret_cast<const char*>(bytes.Data())));
}
