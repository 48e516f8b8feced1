#include "platform/sockets.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>

#include "platform/libraries.h"
#include "platform/threads.h"

namespace {

constinit thread_local const std::stop_token* t_stop = nullptr;

// Makes a call that waits for the socket, and makes it again when a signal has interrupted it.
template <class Call>
int32_t WaitIn(int32_t socket, Call call) {
  const std::stop_token stop = t_stop ? *t_stop : std::stop_token();
  const std::stop_callback wake(stop, [socket] { shutdown(socket, SHUT_RDWR); });
  while (!stop.stop_requested()) {
    const ssize_t result = call();
    // What was shut down here would look like an orderly end.
    if (!stop.stop_requested() && (result >= 0 || errno != EINTR)) return static_cast<int32_t>(result);
  }
  errno = ECANCELED;
  return -1;
}

HostEntry AskForHost(const std::string& name) {
  addrinfo wanted = {}, *found = nullptr;
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_STREAM;
  wanted.ai_flags = AI_CANONNAME;
  if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0) return {};
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
  return {found->ai_canonname ? found->ai_canonname : name,
          reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr};
}

}  // namespace

SocketStopScope::SocketStopScope(const std::stop_token& stop) { t_stop = &stop; }

SocketStopScope::~SocketStopScope() { t_stop = nullptr; }

// Nobody waits for this thread's end, which may come long after the caller has gone.
HostEntry FindHost(const std::string& name) {
  struct Question {
    std::mutex mutex;
    std::condition_variable_any isAnswered;
    std::optional<HostEntry> answer;
  };
  const auto asked = std::make_shared<Question>();
  RunDetached(HoldOwnLibrary(), [asked, name] {
    HostEntry answer = AskForHost(name);
    const std::lock_guard guard(asked->mutex);
    asked->answer = std::move(answer);
    asked->isAnswered.notify_all();
  });

  std::unique_lock lock(asked->mutex);
  const std::stop_token stop = t_stop ? *t_stop : std::stop_token();
  const bool isAnswered = asked->isAnswered.wait(lock, stop, [&] { return asked->answer.has_value(); });
  return isAnswered ? *asked->answer : HostEntry();
}

bool ParseAddress(const std::string& text, uint32_t& address) {
  return inet_pton(AF_INET, text.c_str(), &address) == 1;
}

int32_t CreateSocket(int32_t patience) {
  const int made = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, IPPROTO_TCP);
  const timeval limit = {patience / 1000, patience % 1000 * 1000};
  // The limit for sending is that for connecting, too.
  for (const int option : {SO_RCVTIMEO, SO_SNDTIMEO}) setsockopt(made, SOL_SOCKET, option, &limit, sizeof(limit));
  return made;
}

int32_t CloseSocket(int32_t socket) { return close(socket); }

int32_t ConnectSocket(int32_t socket, uint32_t address, uint16_t port) {
  sockaddr_in target = {};
  target.sin_family = AF_INET;
  target.sin_port = htons(port);
  target.sin_addr.s_addr = address;
  // After a signal the connection has gone on behind its back.
  const int32_t result =
      WaitIn(socket, [&] { return connect(socket, reinterpret_cast<const sockaddr*>(&target), sizeof(target)); });
  if (result == 0 || errno == EISCONN) return 0;
  return errno == EINPROGRESS || errno == EALREADY ? ETIMEDOUT : errno;
}

int32_t ReceiveFromSocket(int32_t socket, void* data, int32_t size) {
  return WaitIn(socket, [&] { return recv(socket, data, size, 0); });
}

// A closed connection must not raise the signal that ends the host.
int32_t SendToSocket(int32_t socket, const void* data, int32_t size) {
  return WaitIn(socket, [&] { return send(socket, data, size, MSG_NOSIGNAL); });
}
