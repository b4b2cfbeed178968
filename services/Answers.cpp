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
  const Answers *own, *ofService;  // the entries of the call itself and of its service
  double since;
  std::function<void(const std::string&)> answer;

  const Answers& Behaviour() const { return *own == Answers() ? *ofService : *own; }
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
  std::erase_if(pendingCalls, [&](PendingCall& one) {
    const Answers& behaviour = one.Behaviour();
    if (behaviour.never || engine::Time::RealNow() < one.since + double(behaviour.delay)) return false;
    due.push_back(std::move(one));
    return true;
  });
  for (const PendingCall& one : due) {
    const std::string& simulated = one.Behaviour().failure;
    const std::string failure = simulated.empty() && NeedsNetwork(ServiceOf(one.call)) && !engine::Device::Reachable()
                                    ? "no network"
                                    : simulated;
    engine::Guard(one.call, [&] { one.answer(failure); });
  }
});

}  // namespace

Answers& Answers::Of(std::string_view service) {
  static std::map<std::string, Answers, std::less<>> all;
  const auto known = all.find(service);
  if (known != all.end()) return known->second;
  static_cast<void>(NeedsNetwork(ServiceOf(service)));  // throws when there is no such service
  return all[std::string(service)] = Settings::Get<Answers>("answers." + std::string(service));
}

void Answers::Later(std::string_view service, std::function<void(const std::string&)> answer) {
  const Answers &own = Of(service), &ofService = Of(ServiceOf(service));
  pendingCalls.push_back({std::string(service), &own, &ofService, engine::Time::RealNow(), std::move(answer)});
}

}  // namespace services
