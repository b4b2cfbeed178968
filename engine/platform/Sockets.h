#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// A connection for worker threads. Every call blocks, but no longer than its timeout, except for name lookups, which
// take as long as the system allows. Supports IPv4 and IPv6. Failures throw a std::runtime_error that names the host.
class Socket {
 public:
  static Socket Udp(const std::string& host, uint16_t port, float seconds);
  static Socket Tcp(const std::string& host, uint16_t port, float seconds);
  static double Ping(const std::string& host, float seconds);  // round-trip time of one echo request, in seconds
  Socket(Socket&& other) noexcept;
  Socket& operator=(Socket&& other) noexcept;
  ~Socket();

  void Send(std::string_view data, float seconds = 3);
  std::string Receive(size_t most, float seconds);     // at least one byte; empty once the other side closed
  std::string ReceiveAll(size_t most, float seconds);  // until the other side closes; longer answers fail

 private:
  explicit Socket(int handle, std::string host) : handle(handle), host(std::move(host)) {}
  static Socket Connect(int type, const std::string& host, uint16_t port, float seconds, bool echo = false);
  void WaitFor(short event, double until) const;
  int handle = -1;
  std::string host;
};

}  // namespace engine
