/*
 * Keeps one status for the whole program and at most one request that updates it. Verify() sends
 * the request, a handler at the beginning of each frame waits for its end and judges it, and
 * Current() combines the result with the device's own network state. Ping is independent of this
 * and runs its own task.
 */
#include "services/Reachability.h"

#include <mutex>

#include "engine/platform/Device.h"
#include "engine/platform/Sockets.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/App.h"
#include "services/Settings.h"

using engine::WebRequest;

namespace services {
namespace {

constexpr float pingTimeout = 10, checkTimeout = 10;  // seconds

WebCheck::Status status = WebCheck::Status::PendingVerification;
std::shared_ptr<WebRequest> request;

// A connection error must be tested first, since it would otherwise count as Error like other
// failures. A successful answer with a different body is a Mismatch.
WebCheck::Status Judge(const WebRequest& answer) {
  if (answer.Result() == engine::WebResult::ConnectionError) return WebCheck::Status::Offline;
  if (answer.Result() != engine::WebResult::Success) return WebCheck::Status::Error;
  const bool matches = answer.Body() == Settings::Text("reachability.expected");
  return matches ? WebCheck::Status::NetVerified : WebCheck::Status::Mismatch;
}

const engine::AtFrame check(engine::FramePhase::Begin, [] {
  if (!request || !request->Done()) return;
  status = Judge(*request);
  // Verify() does nothing while there is a request, so it must be released before another check
  // can start.
  request.reset();
});

// While the setting "reachability.local" is on, the program answers the check itself, and the device profile decides
// whether there is a network.
const engine::AtStartup servesCheckPage(engine::StartupPhase::Earliest, [] {
  if (!Settings::Get<bool>("reachability.local")) return;
  const auto answerCheck = [](const WebRequest&, std::function<void(WebRequest::Answer)> reply) {
    Answers::Later("reachability", [reply](const std::string& failure) {
      WebRequest::Answer answer;
      answer.body = Settings::Text("reachability.expected");
      if (!failure.empty()) answer = {engine::WebResult::ConnectionError, 0, "", failure, {}};
      reply(answer);
    });
  };
  WebRequest::Serve(Settings::RequiredText("reachability.page"), answerCheck);
});

}  // namespace

WebCheck::Status WebCheck::Current() {
  static std::once_flag begun;
  // If Verify() throws, the flag stays unset and the next call tries again.
  std::call_once(begun, Verify);
  // A device without a network overrides even NetVerified, but the stored status remains for when
  // it is back online.
  return engine::Device::IsOnline() ? status : Status::Offline;
}
void WebCheck::Verify() {
  if (request) return;
  status = Status::PendingVerification;
  request = WebRequest::Get(Settings::RequiredText("reachability.page"));
  request->timeout = checkTimeout;
  request->Send();
}
// A check that is still running replaces this status when it ends.
void WebCheck::NetVerified() { status = Status::NetVerified; }

Ping::Ping(std::string address)
    : task(engine::Task<double>::Run([address] { return engine::Socket::Ping(address, pingTimeout); })) {}
bool Ping::Done() const { return task.Done(); }
int64_t Ping::Milliseconds() const {
  // Cut to whole milliseconds, but at least 1: 0.0237 s gives 23, and 0.0004 s gives 1 instead of
  // 0.
  return task.Succeeded() ? std::max(int64_t(1), int64_t(task.Value() * 1000)) : -1;
}

}  // namespace services
