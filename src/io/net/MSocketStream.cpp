#include "io/net/MSocketStream.h"

#include "core/MException.h"
#include "core/containers/MSharedBuffer.h"
#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "platform/sockets.h"

namespace {

[[noreturn]] void Fail(const MString& message) { throw MException("", message, MExceptionNetwork); }

}  // namespace

void MSocketStream::CreateTCPSocket() {
  Close();
  m_socket = CreateSocket(patience);
  if (m_socket == -1) Fail(Translate("Could not create TCP socket."));
}

void MSocketStream::Close() {
  if (m_socket != -1) CloseSocket(m_socket);
  m_socket = -1;
}

int32_t MSocketStream::Read(void* data, int32_t size) {
  if (m_socket == -1) Fail(Translate("The network socket stream has not been initialized."));
  int32_t done = 0;
  while (done < size) {
    const int32_t received = ReceiveFromSocket(m_socket, static_cast<char*>(data) + done, size - done);
    if (received < 0 || IsLate()) Fail(Translate("Could not read from socket stream."));
    if (received == 0) return done ? done : -1;
    done += received;
  }
  return done;
}

void MSocketStream::Write(const void* data, int32_t size) {
  if (m_socket == -1) Fail(Translate("Could not write to socket stream."));
  int32_t done = 0;
  while (done < size) {
    const int32_t sent = SendToSocket(m_socket, static_cast<const char*>(data) + done, size - done);
    if (sent <= 0 || IsLate()) {
      Fail(Translate(done ? "Not all data have been sent." : "All data were not sent before target disconnected."));
    }
    done += sent;
  }
}

void MTCPClient::Connect(uint16_t port, const MString& host) {
  CreateTCPSocket();
  uint32_t address;
  if (ParseAddress(reinterpret_cast<const char*>(host.ToAnsiBuffer(true).Data()), address)) {
    m_server.SetAddress(address);
  } else {
    m_server.ResolveName(host);
  }
  ConnectToAddress(port);
}

void MTCPClient::ConnectToAddress(uint16_t port) {
  if (const int32_t error = ConnectSocket(m_socket, m_server.address, port)) {
    Fail(Format(Translate("Could not connect to a TCP server (host {0}, port {1}, code {2})."),
                AddressToString(m_server.address), port, error));
  }
}
