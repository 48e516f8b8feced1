// A web server on this machine that answers each connection with the next of its replies and keeps what it was sent.
#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

class LoopbackServer {
 public:
  // Comes in pieces, for as long as somebody listens.
  static constexpr char kEndless[] = "endless";
  // Behind a reply: the other side has to end the connection.
  static constexpr char kStaysOpen[] = "\x1";

  // Without replies it takes connections and stays silent.
  explicit LoopbackServer(std::vector<std::string> replies) : m_replies(std::move(replies)) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(address);
    m_listener = socket(AF_INET, SOCK_STREAM, 0);
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(m_listener, 8) != 0 ||
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
      throw std::runtime_error("cannot listen");
    }
    port = ntohs(address.sin_port);
    m_thread = std::thread([this] { Serve(); });
  }
  ~LoopbackServer() { Stop(); }

  // The requests so far. Call it when all replies have been fetched.
  const std::vector<std::string>& GetRequests() {
    Stop();
    return m_requests;
  }

  uint16_t port = 0;

 private:
  void Stop() {
    if (!m_thread.joinable()) return;
    shutdown(m_listener, SHUT_RDWR);
    m_thread.join();
    close(m_listener);
  }

  void Serve() {
    for (const std::string& reply : m_replies) {
      const int connection = accept(m_listener, nullptr, nullptr);
      if (connection < 0) return;
      std::string& request = m_requests.emplace_back();
      char block[4096];
      while (!IsWhole(request)) {
        const ssize_t count = recv(connection, block, sizeof(block), 0);
        if (count <= 0) break;
        request.append(block, count);
      }
      if (reply == kEndless) {
        while (send(connection, "x", 1, MSG_NOSIGNAL) == 1) std::this_thread::sleep_for(std::chrono::milliseconds(50));
      } else {
        const bool staysOpen = reply.ends_with(kStaysOpen);
        send(connection, reply.data(), reply.size() - staysOpen, MSG_NOSIGNAL);
        while (staysOpen && recv(connection, block, sizeof(block), 0) > 0) {
        }
      }
      close(connection);
    }
  }

  static bool IsWhole(const std::string& request) {
    const size_t body = request.find("\n\n");
    if (body == std::string::npos) return false;
    const size_t length = request.find("Content-Length: ");
    return length == std::string::npos || request.size() >= body + 2 + std::strtoul(&request[length + 16], nullptr, 10);
  }

  std::vector<std::string> m_replies;
  std::vector<std::string> m_requests;
  int m_listener;
  std::thread m_thread;
};
