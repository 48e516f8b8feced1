#include "io/net/MHTTPStream.h"

#include <algorithm>

#include "core/MException.h"
#include "core/containers/MSharedBuffer.h"
#include "core/streams/MTextReader.h"
#include "core/streams/MTextWriter.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "core/text/paths.h"
#include "io/net/url.h"

namespace {

constexpr int64_t kLongestHeader = 32 << 10;

constexpr int32_t kNoContent = 204;

[[noreturn]] void Fail(const char* message) { throw MException("", Translate(message), MExceptionHttp); }

// Nothing for what is no number.
std::optional<int64_t> ParseLength(const MString& text) {
  constexpr int32_t kMostDigits = 18;
  if (text.IsEmpty() || text.Length() > kMostDigits || !text.IsDigitsOnly()) return {};
  return MLocale::ParseInt64(text, 10);
}

MString JoinFields(const MHTTPFields& fields, MString (*encode)(const MString&)) {
  MString text;
  for (const MHTTPField& field : fields) {
    if (!text.IsEmpty()) text.Append("&");
    text.Append(field.name + "=" + encode(field.value));
  }
  return text;
}

}  // namespace

void MHTTPStream::Open(Method method, const MString& host, const MString& path, uint16_t port) {
  m_status = -1;
  m_method = method;
  m_end = std::chrono::steady_clock::now() + std::chrono::milliseconds(longestTalk);
  Connect(port, host);
  m_host = host;
  m_path = path;
  m_port = port;
  m_query.Clear();
  m_body.Clear();
}

void MHTTPStream::OpenGet(const MString& host, const MString& path, const MHTTPFields& fields, uint16_t port) {
  Open(Get, host, path, port);
  m_query = JoinFields(fields, EncodeURLValue);
}

void MHTTPStream::OpenPost(const MString& host, const MString& path, const MHTTPFields& fields, uint16_t port) {
  Open(Post, host, path, port);
  m_body = JoinFields(fields, EncodeURLValueUTF8);
}

bool MHTTPStream::SendRequest(int32_t redirectsAllowed) {
  for (;; --redirectsAllowed) {
    WriteRequest();
    ReadReplyHeader();
    const bool isRedirected = redirectsAllowed > 0 && m_status / 100 == 3 && Redirect(GetHeader("Location"));
    if (!isRedirected) return m_status / 100 == 2;
  }
}

// Lines end with a line feed alone, as the maker's service has always had them.
void MHTTPStream::WriteRequest() {
  const MSharedBuffer body = m_body.ToUTF8Buffer(false);
  MTextWriter writer(*this, "utf-8");
  if (m_method == Post) {
    writer.WriteLine(Format("POST {0} HTTP/1.0", EncodeURLPath(m_path)));
    writer.WriteLine("Content-Type: application/x-www-form-urlencoded");
    writer.WriteLine(Format("Content-Length: {0}", body.Size()));
  } else {
    const MString target = EncodeURLPath(m_path);
    writer.WriteLine(Format("GET {0} HTTP/1.0", m_query.IsEmpty() ? target : target + "?" + m_query));
  }
  writer.WriteLine(Format("Host: {0}:{1}", m_host, m_port));
  writer.WriteLine("Connection: Close");
  writer.WriteLine("");
  writer.Flush();
  Write(body.Data(), body.Size());
}

void MHTTPStream::ReadReplyHeader() {
  m_headers.Clear();
  m_contentLength.reset();
  m_bytesLeft = kLongestHeader;
  // A larger buffer would take the beginning of the body.
  MTextReader reader(*this, "utf-8", 1);
  MString line;
  if (!reader.ReadLine(line)) Fail("Invalid HTTP reply header.");
  const int32_t space = line.IndexOf(u' ');
  if (space < 0) Fail("Invalid HTTP reply header line.");
  m_status = static_cast<int32_t>(MLocale::ParseInt64(line.Mid(space + 1, 3), 10));
  m_statusText = line.Mid(space + 4).Trimmed();

  std::optional<int64_t> length;
  if (m_status == kNoContent) length = 0;
  for (;;) {
    if (!reader.ReadLine(line)) Fail("MHTTPStream reading HTTP reply header.");
    if (line.IsEmpty()) break;
    const int32_t colon = line.IndexOf(u':');
    if (colon < 0) Fail("MHTTPStream invalid HTTP reply header line.");
    MHTTPField field = {line.Mid(0, colon).Trimmed(), line.Mid(colon + 1).Trimmed()};
    if (MLocale::CompareNoCase(field.name, "Content-length") == 0) length = ParseLength(field.value);
    m_headers.InsertSortedNoCase(std::move(field));
  }
  m_contentLength = length;
  m_bytesLeft = std::min(length.value_or(longestBody), longestBody);
}

// Servers may keep the connection open behind the reply.
int32_t MHTTPStream::Read(void* data, int32_t size) {
  const int32_t read = MTCPClient::Read(data, static_cast<int32_t>(std::min<int64_t>(size, m_bytesLeft)));
  if (read < 0 && m_contentLength) Fail("Could not read from socket stream.");
  m_bytesLeft -= std::max(read, 0);
  return read;
}

const MString& MHTTPStream::GetHeader(const MString& name) const {
  const int32_t index = m_headers.FindSortedNoCase(name);
  if (index < 0) Fail("Requested HTTP header not found.");
  return m_headers[index].value;
}

bool MHTTPStream::Redirect(const MString& location) {
  if (location.FindString("://") >= 0) {
    MString host, path;
    uint16_t port;
    ParseURL(location, host, path, port);
    const bool isSameServer = port == m_port && MLocale::CompareNoCase(host, m_host) == 0;
    if (!m_body.IsEmpty() && !isSameServer) return false;
    m_host = host;
    m_path = path;
    m_port = port;
  } else if (location[0] == u'/') {
    m_path = location;
  } else {
    m_path = ResolveRelativePath(location, m_path);
    if (m_path[0] != u'/') m_path = "/" + m_path;
  }
  m_query.Clear();
  Connect(m_port, m_host);
  return true;
}
