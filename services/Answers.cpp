#include "services/Answers.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/platform/Device.h"
#include "engine/scene/App.h"
#include "services/Settings.h"

namespace services {
namespace {

struct PendingCall {
  std::string call;
  const Answers *ofCall, *ofService;  // the entries of the call itself and of its service
  double calledAt;
  std::function<void(const std::string&)> answer;

  const Answers& Behaviour() const { return *ofCall == Answers() ? *ofService : *ofCall; }
};
std::vector<PendingCall> pendingCalls;

std::string_view ServiceOf(std::string_view call) { return call.substr(0, call.find('.')); }

bool NeedsNetwork(std::string_view service) {
  if (std::ranges::count(Answers::onDevice, service)) return false;
  if (std::ranges::count(Answers::overNetwork, service)) return true;
  throw std::logic_error(fmt::format("Answers.h lists no service \"{}\"", service));
}

const engine::AtFrame answerWhatIsDue(engine::FramePhase::Begin, [] {
  std::vector<PendingCall> due;
  std::erase_if(pendingCalls, [&](PendingCall& pending) {
    const Answers& behaviour = pending.Behaviour();
    if (behaviour.never || engine::Time::RealNow() < pending.calledAt + double(behaviour.delay)) return false;
    due.push_back(std::move(pending));
    return true;
  });
  for (const PendingCall& pending : due) {
    std::string failure = pending.Behaviour().failure;
    if (failure.empty() && NeedsNetwork(ServiceOf(pending.call)) && !engine::Device::IsOnline()) failure = "no network";
    engine::Guard(pending.call, [&] { pending.answer(failure); });
  }
});

}  // namespace

Answers& Answers::Of(std::string_view call) {
  static std::map<std::string, Answers, std::less<>> all;
  const auto known = all.find(call);
  if (known != all.end()) return known->second;
  static_cast<void>(NeedsNetwork(ServiceOf(call)));  // throws if there is no such service
  Answers& answers = all[std::string(call)];
  const engine::Json entries = Settings::Find("answers");  // not by path, because names of calls contain dots
  if (const auto entry = entries.find(std::string(call)); entry != entries.end())
    engine::FromJson(*entry, "answers", answers);
  return answers;
}

void Answers::Later(std::string_view call, std::function<void(const std::string&)> answer) {
  const Answers &ofCall = Of(call), &ofService = Of(ServiceOf(call));
  pendingCalls.push_back({std::string(call), &ofCall, &ofService, engine::Time::RealNow(), std::move(answer)});
}

}  // namespace services
