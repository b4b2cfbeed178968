#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// A network connection for worker threads. Every call blocks, but no longer than its timeout, in seconds. Only name
// lookups may take longer, as long as the system allows. Supports IPv4 and IPv6. Failures throw a std::runtime_error
// that names the host.
class Socket {
 public:
  static Socket Udp(const std::string& host, uint16_t port, float timeout);
  static Socket Tcp(const std::string& host, uint16_t port, float timeout);
  static double Ping(const std::string& host, float timeout);  // round-trip time of one echo request, in seconds
  Socket(Socket&& other) noexcept;
  Socket& operator=(Socket&& other) noexcept;
  ~Socket();

  void Send(std::string_view data, float timeout = 3);
  std::string Receive(size_t maxBytes, float timeout);     // at least one byte; empty once the other side closed
  std::string ReceiveAll(size_t maxBytes, float timeout);  // until the other side closes; fails if the answer is longer

 private:
  explicit Socket(int handle, std::string host) : handle(handle), host(std::move(host)) {}
  static Socket Connect(int type, const std::string& host, uint16_t port, float timeout, bool echo = false);
  void WaitFor(short event, double deadline) const;
  int handle = -1;
  std::string host;
};

}  // namespace engine
