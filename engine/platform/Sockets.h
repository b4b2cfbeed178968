#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// A connection for worker threads: every call blocks, none longer than its time-out, except to look up a name, which
// takes as long as the system lets it. Reaches IPv4 and IPv6 hosts.
// Failures throw std::runtime_error and name the host.
class Socket {
 public:
  static Socket Udp(const std::string& host, uint16_t port, float seconds);
  static Socket Tcp(const std::string& host, uint16_t port, float seconds);
  static double Ping(const std::string& host, float seconds);  // seconds there and back of one echo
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
