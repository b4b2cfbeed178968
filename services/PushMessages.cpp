/*
 * Raises `token` after a delayed answer and `received` for injected messages. Listeners must be
 * added before the event is raised if they are to hear it.
 */
#include "services/PushMessages.h"

#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"

namespace services {

engine::Event<const std::string&> PushMessages::token;
engine::Event<const PushMessage&> PushMessages::received;

void PushMessages::Start() {
  Answers::Later("push", [](const std::string& failure) {
    if (!failure.empty()) return engine::LogWarning("Notifications failed to get the fcm token: {}", failure);
    // Derived from the device's id, so the same id gives the same token at each start.
    token.Raise(engine::ToHex(engine::Sha256("push" + engine::Device::Id())));
  });
}
void PushMessages::Inject(PushMessage message) {
  engine::PostToMain([message = std::move(message)] { received.Raise(message); });
}

}  // namespace services
