// Blocking TCP connections over IPv4. Addresses are in network byte order; a socket is a number, -1 none.
#pragma once

#include <cstdint>
#include <stop_token>
#include <string>

struct HostEntry {
  std::string name;  // the official one; empty when there is no such host
  uint32_t address = 0;
};
// Waits for a name server, half a minute at worst; see SocketStopScope.
HostEntry FindHost(const std::string& name);
// The address that "127.0.0.1" spells; answers false for anything else.
bool ParseAddress(const std::string& text, uint32_t& address);

// Connecting, sending and receiving fail after `patience` milliseconds in which nothing has moved.
int32_t CreateSocket(int32_t patience);
int32_t CloseSocket(int32_t socket);
// Answers 0 or the system's error code.
int32_t ConnectSocket(int32_t socket, uint32_t address, uint16_t port);

// These answer how many bytes were moved, 0 when the other side has closed and -1 for a failure.
int32_t ReceiveFromSocket(int32_t socket, void* data, int32_t size);
int32_t SendToSocket(int32_t socket, const void* data, int32_t size);

// Lets another thread end this one's waiting: once the stop is requested, looking up a name, connecting, sending and
// receiving fail at once on the thread that made the scope. The token outlives the scope, and a thread has one at a
// time.
class SocketStopScope {
 public:
  explicit SocketStopScope(const std::stop_token& stop);
  ~SocketStopScope();
  SocketStopScope(const SocketStopScope&) = delete;
  SocketStopScope& operator=(const SocketStopScope&) = delete;
};
