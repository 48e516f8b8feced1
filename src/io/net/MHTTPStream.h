// One HTTP/1.0 request, and the body of its reply as a stream:
//
//   MHTTPStream reply;
//   reply.OpenGet("example.com", "/updatecheck.php", fields, 80);
//   if (reply.SendRequest(1)) line = reply.ReadRequiredLine();
//
// Connecting, sending and reading wait until the other side has been silent for too long (MSocketStream::patience), or
// all has taken too long.
// Failures of the connection, replies that are no HTTP, and those that end before they have told all throw; a reply
// that reports a failure does not.
#pragma once

#include <optional>

#include "core/containers/MList.h"
#include "io/net/MSocketStream.h"

// A field of a form, or a line of a reply's header.
struct MHTTPField {
  MString name;
  MString value;
};
using MHTTPFields = MList<MHTTPField>;

class MHTTPStream : public MTCPClient {
 public:
  // Both connect. The fields follow the path of a GET and are the body of a POST, in their order. Only their values are
  // encoded.
  void OpenGet(const MString& host, const MString& path, const MHTTPFields& fields, uint16_t port);
  void OpenPost(const MString& host, const MString& path, const MHTTPFields& fields, uint16_t port);

  // Sends the request and reads the reply's header. Follows that many redirects; what a form says goes to no other
  // server. Answers whether the server reports success.
  bool SendRequest(int32_t redirectsAllowed);

  int32_t GetStatus() const { return m_status; }  // -1 before the reply
  const MString& GetStatusText() const { return m_statusText; }
  // A line of the reply's header; throws when there is none of that name.
  const MString& GetHeader(const MString& name) const;
  // What the reply says of its body; 0 when it says nothing.
  int64_t GetSize() override { return m_contentLength.value_or(0); }

  int64_t longestBody = 1 << 20;  // the reply ends there, whatever the server still sends
  int32_t longestTalk = 120000;   // milliseconds from the opening to the last byte
  int32_t Read(void* data, int32_t size) override;

 private:
  enum Method { Get, Post };

  void Open(Method method, const MString& host, const MString& path, uint16_t port);
  void WriteRequest();
  void ReadReplyHeader();
  // Answers false, and changes nothing, when the body would go to another server.
  bool Redirect(const MString& location);

  Method m_method = Get;
  MString m_host;
  MString m_path;
  uint16_t m_port = 0;
  MString m_query;
  MString m_body;

  int32_t m_status = -1;
  MString m_statusText;
  std::optional<int64_t> m_contentLength;  // nothing when only the end of the connection tells
  int64_t m_bytesLeft = 0;                 // of the reply, at most
  MHTTPFields m_headers;                   // of the last reply, sorted by name
};
