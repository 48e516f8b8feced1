/*
 * Runs MHTTPStream and MTCPClient against a LoopbackServer on this machine, which hands out
 * prepared replies and records the requests it got. A typical test opens a GET or POST, calls
 * SendRequest with the number of redirects allowed, then reads headers and body from the same
 * stream. Expected requests are compared as whole text, so a change in field order or escaping
 * shows up. The later tests cover replies that are malformed, cut short, endless or absent.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/text/MFormat.h"
#include "io/net/MHTTPStream.h"
#include "io/net/url.h"
#include "support/LoopbackServer.h"
#include "support/throws.h"

namespace {

using testing::ElementsAre;

MHTTPFields Fields(std::initializer_list<MHTTPField> list) {
  MHTTPFields fields;
  for (const MHTTPField& field : list) fields.Append(field);
  return fields;
}

// The tail of an expected request, from the Host line to the empty line. The port differs from
// server to server, so it has to be filled in.
std::string HostLines(const LoopbackServer& server) {
  return "Host: 127.0.0.1:" + std::to_string(server.port) + "\nConnection: Close\n\n";
}

TEST(WebAddress, IsTakenApart) {
  // The last case has no scheme, and its port 0 falls back to 80. The query remains part of the
  // path.
  const struct {
    const char *url, *host, *path;
    int port;
  } cases[] = {
      {"http://10.0.0.2:8080/x", "10.0.0.2", "/x", 8080},
      {"http://10.0.0.2", "10.0.0.2", "/", 80},
      {"host:0/a/b?c", "host", "/a/b?c", 80},
  };
  for (const auto& test : cases) {
    MString host, path;
    uint16_t port;
    ParseURL(test.url, host, path, port);
    EXPECT_EQ(host, test.host);
    EXPECT_EQ(path, test.path);
    EXPECT_EQ(port, test.port);
  }
}

TEST(HttpStream, GetSendsItsFieldsWithThePath) {
  // Extra blanks around the status text and the length must be ignored. The length of 13 counts
  // the line break too: 5 + 2 + 6.
  LoopbackServer server({"HTTP/1.1 200  OK \r\ncontent-length:  13 \r\nX-Thing: a:b\r\nAge: 5\r\n\r\nfirst\r\nsecond"});
  MHTTPStream stream;
  stream.OpenGet("127.0.0.1", u"/a b/é.php", Fields({{"v", "1.2"}, {"p", "x y"}}), server.port);
  // Opening leaves the status at -1; a real one arrives with SendRequest.
  EXPECT_EQ(stream.GetStatus(), -1);
  EXPECT_TRUE(stream.SendRequest(1));
  EXPECT_EQ(stream.GetStatus(), 200);
  EXPECT_EQ(stream.GetStatusText(), "OK");
  EXPECT_EQ(stream.GetSize(), 13);
  EXPECT_EQ(stream.GetHeader("x-thing"), "a:b");
  EXPECT_THROWS(stream.GetHeader("Server"), "Requested HTTP header not found.", 513);
  EXPECT_EQ(stream.ReadRequiredLine(), "first");
  // The last line counts although no line break follows it; the next attempt throws.
  EXPECT_EQ(stream.ReadRequiredLine(), "second");
  EXPECT_THROWS(stream.ReadRequiredLine(), "Could not load a line from stream.", 256);
  // In the path é is sent as the single byte E9, while the form fields of a POST use UTF-8.
  EXPECT_THAT(server.GetRequests(), ElementsAre("GET /a%20b/%E9.php?v=1%2E2&p=x%20y HTTP/1.0\n" + HostLines(server)));
}

TEST(HttpStream, PostSendsItsFieldsAsTheBody) {
  LoopbackServer server({"HTTP/1.0 404 Not found\n\nwhy", "HTTP/1.0 204\n\n"});
  MHTTPStream stream;
  stream.OpenPost("127.0.0.1", "/p", Fields({{"a", "a+b, c"}, {"b", u"é"}}), server.port);
  // A status of 404 gives false, not an exception, and the body can still be read.
  EXPECT_FALSE(stream.SendRequest(1));
  EXPECT_EQ(stream.ReadAllText(false), "why");
  // The same stream can be opened again, and nothing of the earlier form may leak into the new
  // request. Without fields the length is still sent, as 0.
  stream.OpenPost("127.0.0.1", "/p", {}, server.port);
  EXPECT_TRUE(stream.SendRequest(1));
  const std::string head = "POST /p HTTP/1.0\nContent-Type: application/x-www-form-urlencoded\nContent-Length: ";
  EXPECT_THAT(server.GetRequests(), ElementsAre(head + "23\n" + HostLines(server) + "a=a%2Bb%2C%20c&b=%C3%A9",
                                                head + "0\n" + HostLines(server)));
}

// Where a reply says how long it is, nothing else counts: not the end of the connection, which may come too early or
// never.
TEST(HttpStream, EndsTheReplyWhereItsLengthSays) {
  // A missing text means that reading must throw. A length that is empty or no number is ignored,
  // and the body then runs to the end of the connection.
  const struct {
    const char *header, *body;
    std::optional<const char*> text;
  } cases[] = {
      {"Content-Length: 4", "full", "full"}, {"content-length: 4", "fuller", "full"},
      {"Content-Length: 5", "full", {}},     {"Content-Length: 40", "", {}},
      {"Content-Length: 0", "x", ""},        {"Content-Length: many", "full", "full"},
      {"Content-Length:", "full", "full"},   {"Age: 1", "full", "full"},
  };
  for (const auto& [header, body, text] : cases) {
    SCOPED_TRACE(header);
    const LoopbackServer server({std::string("HTTP/1.0 200 OK\r\n") + header + "\r\n\r\n" + body});
    MHTTPStream stream;
    stream.OpenGet("127.0.0.1", "/", {}, server.port);
    // A body that is too short does not show yet; the exception comes from ReadAllText.
    EXPECT_TRUE(stream.SendRequest(0));
    if (text) {
      EXPECT_EQ(stream.ReadAllText(false), *text);
    } else {
      EXPECT_THROWS(stream.ReadAllText(false), "Could not read from socket stream.", MExceptionHttp);
    }
  }

  // These connections stay open after the reply, so a client that waited for their end would not
  // finish. Status 204 has no body and needs no length to say so.
  const LoopbackServer patient(
      {"HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nfull" + std::string(LoopbackServer::kStaysOpen),
       std::string("HTTP/1.1 204 No Content\r\n\r\n") + LoopbackServer::kStaysOpen});
  for (const char* text : {"full", ""}) {
    MHTTPStream stream;
    stream.OpenGet("127.0.0.1", "/", {}, patient.port);
    EXPECT_TRUE(stream.SendRequest(0));
    EXPECT_EQ(stream.ReadAllText(false), text);
  }
}

TEST(HttpStream, FollowsAsManyRedirectsAsAllowed) {
  // Returns the request targets in the order the server saw them. When the call is meant to fail,
  // both prepared replies are redirects.
  const auto paths = [](const MString& path, const std::string& location, int32_t allowed, bool succeeds) {
    const std::string redirect = "HTTP/1.0 302 Moved\nLocation: " + location + "\nOld: 1\n\n";
    LoopbackServer server({redirect, succeeds ? "HTTP/1.0 200 OK\n\n" : redirect});
    MHTTPStream stream;
    stream.OpenGet("127.0.0.1", path, Fields({{"a", "1"}}), server.port);
    EXPECT_EQ(stream.SendRequest(allowed), succeeds);
    if (succeeds) {
      // Headers of the redirect must be forgotten once the final reply is in.
      EXPECT_THROWS(stream.GetHeader("Old"), "Requested HTTP header not found.", 513);
    }
    std::vector<std::string> result;
    for (const std::string& request : server.GetRequests())
      result.push_back(request.substr(4, request.find(" HTTP") - 4));
    return result;
  };
  // A relative location replaces the last part of the path, and the original fields are not sent
  // again.
  EXPECT_THAT(paths("/a/b.php", "c.php", 1, true), ElementsAre("/a/b.php?a=1", "/a/c.php"));
  EXPECT_THAT(paths("/b.php", "c.php", 1, true), ElementsAre("/b.php?a=1", "/c.php"));
  EXPECT_THAT(paths("/a/b.php", "/c.php", 1, true), ElementsAre("/a/b.php?a=1", "/c.php"));
  // With no redirect allowed, the 302 itself is the result, and it counts as failure.
  EXPECT_THAT(paths("/a", "/b", 0, false), ElementsAre("/a?a=1"));
  EXPECT_THAT(paths("/a", "/b", 1, false), ElementsAre("/a?a=1", "/b"));
}

// A GET goes wherever it is sent; what a form says is for its own server alone.
TEST(HttpStream, TakesNoFormToAnotherServer) {
  for (const bool isForm : {false, true}) {
    // This server has to exist first, because its port goes into the other one's Location line.
    // The differing port alone makes it another server.
    LoopbackServer other({"HTTP/1.0 200 OK\n\n"});
    LoopbackServer first({"HTTP/1.0 307 Moved\nLocation: http://127.0.0.1:" + std::to_string(other.port) + "/x\n\n"});
    MHTTPStream stream;
    const MHTTPFields fields = Fields({{"a", "1"}});
    isForm ? stream.OpenPost("127.0.0.1", "/p", fields, first.port)
           : stream.OpenGet("127.0.0.1", "/p", fields, first.port);
    EXPECT_EQ(stream.SendRequest(1), !isForm);
    // The return value does not suffice: the form must not even have been sent.
    EXPECT_EQ(other.GetRequests().size(), isForm ? 0u : 1u);
  }
}

TEST(HttpStream, RefusesRepliesThatAreNone) {
  const std::pair<std::string, const char*> cases[] = {
      {"", "Invalid HTTP reply header."},
      {"nonsense\n", "Invalid HTTP reply header line."},
      {"HTTP/1.0 200 OK\nAge: 1\n", "MHTTPStream reading HTTP reply header."},
      {"HTTP/1.0 200 OK\nnonsense\n\n", "MHTTPStream invalid HTTP reply header line."},
      {"HTTP/1.0 302 Moved\n\n", "Requested HTTP header not found."},
  };
  for (const auto& [reply, message] : cases) {
    LoopbackServer server({reply});
    MHTTPStream stream;
    stream.OpenGet("127.0.0.1", "/", {}, server.port);
    // One redirect is allowed so that the 302 without a Location gets as far as looking for it.
    EXPECT_THROWS(stream.SendRequest(1), message, 513);
  }
}

TEST(SocketStream, TellsWhyItCannotConnectReadOrWrite) {
  MTCPClient client;
  char data[100];
  // Even a transfer of no bytes is refused while there is no connection.
  EXPECT_THROWS(client.Read(data, 0), "The network socket stream has not been initialized.", 512);
  EXPECT_THROWS(client.Write(data, 0), "Could not write to socket stream.", 512);
  EXPECT_THROWS(client.Connect(80, "no..such..host"), "Could not resolve network name \"no..such..host\".", 512);
  // A port on which nothing is expected to listen, so that the connection is refused.
  constexpr uint16_t closed = 1;
  EXPECT_THROWS(client.Connect(closed, "127.0.0.1"),
                Format("Could not connect to a TCP server (host 127.0.0.1, port {0}, code {1}).", closed, ECONNREFUSED),
                512);

  LoopbackServer server({"ten bytes."});
  client.Connect(server.port, "127.0.0.1");
  client.Write("\n\n", 2);
  // Zero bytes wanted gives 0, whereas the end of the connection gives -1, so callers can tell
  // them apart.
  EXPECT_EQ(client.Read(data, 0), 0);
  EXPECT_EQ(client.Read(data, 100), 10);
  EXPECT_EQ(client.Read(data, 100), -1);
  // The other side is gone; this must neither hang nor end the process.
  std::string much(1 << 24, 'x');
  EXPECT_THROW(client.Write(much.data(), static_cast<int32_t>(much.size())), MException);
}

TEST(MHTTPStream, GivesUpOnAServerThatStaysSilent) {
  LoopbackServer server({});
  MHTTPStream stream;
  // Without this limit, the request would wait for a server that has no reply prepared.
  stream.patience = 50;
  stream.OpenGet("127.0.0.1", "/", {}, server.port);
  EXPECT_THROWS(stream.SendRequest(0), "Could not read from socket stream.", MExceptionNetwork);
}

TEST(MHTTPStream, EndsAReplyThatNeverDoes) {
  LoopbackServer server(
      {"HTTP/1.0 200 OK\n\n" + std::string(3000, 'x'), "HTTP/1.0 200 OK\na:" + std::string(50000, 'x')});
  MHTTPStream stream;
  // A body over the limit is cut to 2000 characters without an error. The second reply has a
  // header line that never ends, and that one must throw.
  stream.longestBody = 2000;
  stream.OpenGet("127.0.0.1", "/", {}, server.port);
  EXPECT_TRUE(stream.SendRequest(0));
  EXPECT_EQ(stream.ReadAllText(false).Length(), 2000);
  stream.OpenGet("127.0.0.1", "/", {}, server.port);
  EXPECT_THROWS(stream.SendRequest(0), "MHTTPStream reading HTTP reply header.", MExceptionHttp);

  LoopbackServer late({"HTTP/1.0 200 OK\n\n"});
  // With no time allowed for the exchange, even a proper reply comes too late.
  stream.longestTalk = 0;
  stream.OpenGet("127.0.0.1", "/", {}, late.port);
  EXPECT_THROW(stream.SendRequest(0), MException);
}

}  // namespace
