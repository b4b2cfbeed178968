#include "engine/platform/Sockets.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/icmp6.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <stdexcept>

namespace engine {
namespace {

double Now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

}  // namespace

void Socket::WaitFor(short event, double deadline) const {
  for (;;) {
    pollfd waited{handle, event, 0};
    const int ready = ::poll(&waited, 1, std::max(0, int((deadline - Now()) * 1000)));
    if (ready > 0) return;
    if (ready == 0) throw std::runtime_error(host + " did not answer in time");
    if (errno != EINTR) throw std::runtime_error(host + ": " + std::strerror(errno));
  }
}

Socket Socket::Connect(int type, const std::string& host, uint16_t port, float timeout, bool echo) {
  const double deadline = Now() + double(timeout);
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_socktype = type;
  if (const int error = ::getaddrinfo(host.c_str(), std::to_string(port).c_str(), &wanted, &found))
    throw std::runtime_error(host + ": " + ::gai_strerror(error));
  const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> addresses(found, &::freeaddrinfo);
  std::string problem = host + " has no address";
  for (const addrinfo* address = found; address; address = address->ai_next) {
    const int echoProtocol = address->ai_family == AF_INET6 ? int(IPPROTO_ICMPV6) : int(IPPROTO_ICMP);
    Socket socket(::socket(address->ai_family, type | SOCK_NONBLOCK | SOCK_CLOEXEC, echo ? echoProtocol : 0), host);
    try {
      if (socket.handle < 0) throw std::runtime_error(host + ": " + std::strerror(errno));
      if (::connect(socket.handle, address->ai_addr, address->ai_addrlen) != 0) {
        if (errno != EINPROGRESS) throw std::runtime_error(host + ": " + std::strerror(errno));
        socket.WaitFor(POLLOUT, deadline);
        int error = 0;
        socklen_t size = sizeof error;
        ::getsockopt(socket.handle, SOL_SOCKET, SO_ERROR, &error, &size);
        if (error) throw std::runtime_error(host + ": " + std::strerror(error));
      }
      return socket;
    } catch (const std::runtime_error& error) {
      problem = error.what();
    }
  }
  throw std::runtime_error(problem);
}

Socket Socket::Udp(const std::string& host, uint16_t port, float timeout) {
  return Connect(SOCK_DGRAM, host, port, timeout);
}
Socket Socket::Tcp(const std::string& host, uint16_t port, float timeout) {
  return Connect(SOCK_STREAM, host, port, timeout);
}
double Socket::Ping(const std::string& host, float timeout) {
  Socket socket = Connect(SOCK_DGRAM, host, 0, timeout, true);  // true: for echo requests
  int family = 0;
  socklen_t size = sizeof family;
  ::getsockopt(socket.handle, SOL_SOCKET, SO_DOMAIN, &family, &size);
  const char packet[8] = {char(family == AF_INET6 ? ICMP6_ECHO_REQUEST : ICMP_ECHO)};  // the system fills in the rest
  const double start = Now();
  socket.Send({packet, sizeof packet}, timeout);
  socket.Receive(sizeof packet, timeout);
  return Now() - start;
}
Socket::Socket(Socket&& other) noexcept : handle(std::exchange(other.handle, -1)), host(std::move(other.host)) {}
Socket& Socket::operator=(Socket&& other) noexcept {
  std::swap(handle, other.handle);
  std::swap(host, other.host);
  return *this;
}
Socket::~Socket() {
  if (handle >= 0) ::close(handle);
}

void Socket::Send(std::string_view data, float timeout) {
  const double deadline = Now() + double(timeout);
  while (!data.empty()) {
    WaitFor(POLLOUT, deadline);
    const ssize_t sent = ::send(handle, data.data(), data.size(), MSG_NOSIGNAL);
    if (sent < 0 && errno != EAGAIN && errno != EINTR) throw std::runtime_error(host + ": " + std::strerror(errno));
    if (sent > 0) data.remove_prefix(size_t(sent));
  }
}

std::string Socket::Receive(size_t maxBytes, float timeout) {
  const double deadline = Now() + double(timeout);
  std::string data(maxBytes, '\0');
  for (;;) {
    WaitFor(POLLIN, deadline);
    const ssize_t got = ::recv(handle, data.data(), maxBytes, 0);
    if (got < 0 && (errno == EAGAIN || errno == EINTR)) continue;
    if (got < 0) throw std::runtime_error(host + ": " + std::strerror(errno));
    data.resize(size_t(got));
    return data;
  }
}

std::string Socket::ReceiveAll(size_t maxBytes, float timeout) {
  const double deadline = Now() + double(timeout);
  std::string received;
  for (;;) {
    const std::string chunk = Receive(4096, float(deadline - Now()));
    if (chunk.empty()) return received;
    received += chunk;
    if (received.size() > maxBytes) throw std::runtime_error(host + " answered with too much");
  }
}

}  // namespace engine
