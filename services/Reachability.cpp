#include "services/Reachability.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/icmp6.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <unistd.h>

#include <chrono>

#include "engine/platform/Device.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/App.h"
#include "services/Settings.h"

using engine::WebRequest;

namespace services {
namespace {

constexpr int64_t nothingCame = -1;
constexpr int longestPing = 10'000;  // milliseconds

WebCheck::Status status = WebCheck::Status::PendingVerification;
std::shared_ptr<WebRequest> request;

WebCheck::Status Judge(const WebRequest& answer) {
  if (answer.Result() == engine::WebResult::ConnectionError) return WebCheck::Status::Offline;
  if (answer.Result() != engine::WebResult::Success) return WebCheck::Status::Error;
  return answer.Body() == Settings::Text("reachability.expected") ? WebCheck::Status::NetVerified
                                                                  : WebCheck::Status::Mismatch;
}

const engine::AtFrame check(engine::FramePhase::Begin, [] {
  if (!request || !request->Done()) return;
  status = Judge(*request);
  request.reset();
});

// Answered here while the settings say so: then the device profile decides whether there is a network.
const engine::AtStartup serve(engine::Wave::Earliest, [] {
  if (!Settings::Get<bool>("reachability.local")) return;
  WebRequest::Serve(
      Settings::Need("reachability.page"), [](const WebRequest&, std::function<void(WebRequest::Answer)> reply) {
        Answers::Later("reachability", [reply](const std::string& failure) {
          WebRequest::Answer answer;
          answer.body = Settings::Text("reachability.expected");
          if (!failure.empty() || !engine::Device::Reachable())
            answer = {engine::WebResult::ConnectionError, 0, "", failure.empty() ? "no network" : failure, {}};
          reply(answer);
        });
      });
});

int64_t Echo(const std::string& address) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_flags = AI_NUMERICHOST;
  if (::getaddrinfo(address.c_str(), nullptr, &wanted, &found) != 0) return nothingCame;
  const std::unique_ptr<addrinfo, decltype(&::freeaddrinfo)> target(found, &::freeaddrinfo);
  const bool six = target->ai_family == AF_INET6;
  const int handle =
      ::socket(target->ai_family, SOCK_DGRAM | SOCK_CLOEXEC, six ? int(IPPROTO_ICMPV6) : int(IPPROTO_ICMP));
  if (handle < 0) return nothingCame;
  const uint8_t packet[8] = {uint8_t(six ? ICMP6_ECHO_REQUEST : ICMP_ECHO)};  // the system fills in sum and number
  const auto start = std::chrono::steady_clock::now();
  int64_t result = nothingCame;
  pollfd waited{handle, POLLIN, 0};
  if (::sendto(handle, packet, sizeof packet, 0, target->ai_addr, target->ai_addrlen) == ssize_t(sizeof packet) &&
      ::poll(&waited, 1, longestPing) > 0 && (waited.revents & POLLIN)) {
    const auto took = std::chrono::steady_clock::now() - start;
    result = std::max<int64_t>(1, std::chrono::duration_cast<std::chrono::milliseconds>(took).count());
  }
  ::close(handle);
  return result;
}

}  // namespace

WebCheck::Status WebCheck::Current() {
  static const bool begun = (Verify(), true);
  return begun && engine::Device::Reachable() ? status : Status::Offline;
}
void WebCheck::Verify() {
  if (request) return;
  status = Status::PendingVerification;
  request = WebRequest::Get(Settings::Need("reachability.page"));
  request->timeOut = 10;
  request->Send();
}
void WebCheck::NetVerified() { status = Status::NetVerified; }

Ping::Ping(std::string address) : task(engine::Task<int64_t>::Run([address] { return Echo(address); })) {}
bool Ping::Done() const { return task.Done(); }
int64_t Ping::Milliseconds() const { return task.Succeeded() ? task.Value() : nothingCame; }

}  // namespace services
