// Reads and writes a TCP connection. Both wait until all bytes have gone through or the other side has closed.
// They throw when the connection breaks or stays silent.
//
// The stream closes its socket in the end.
#pragma once

#include <chrono>

#include "core/streams/MStream.h"
#include "io/net/MNetEntity.h"

class MSocketStream : public MStream {
 public:
  MSocketStream() = default;
  MSocketStream(const MSocketStream&) = delete;
  MSocketStream& operator=(const MSocketStream&) = delete;
  ~MSocketStream() override { Close(); }

  void Write(const void* data, int32_t size) override;
  // -1 when the connection has ended and nothing is left.
  int32_t Read(void* data, int32_t size) override;
  void Close();

  int32_t patience = 10000;  // milliseconds of silence; for the connections that are made from now on

 protected:
  // Replaces the socket that is there.
  void CreateTCPSocket();

  int32_t m_socket = -1;
  // Reading and writing fail from then on. Without it, a server could hold the other side for ever, byte by byte.
  std::chrono::steady_clock::time_point m_end = std::chrono::steady_clock::time_point::max();

 private:
  bool IsLate() const { return std::chrono::steady_clock::now() > m_end; }
};

// Connects the stream to a server.
class MTCPClient : public MSocketStream {
 public:
  // The host is a name or an address like "127.0.0.1".
  void Connect(uint16_t port, const MString& host);

 private:
  void ConnectToAddress(uint16_t port);

  MNetEntity m_server;
};
