#include "services/SocialNetwork.h"

#include "services/Analytics.h"

namespace services {
namespace {
bool initialized = false;
}

engine::Task<> SocialNetwork::Initialize(engine::Action<bool>) {
  return Answers::Give<std::monostate>("social", [] {
    initialized = true;
    return std::monostate();
  });
}
bool SocialNetwork::Initialized() { return initialized; }

void SocialNetwork::ActivateApp() { Analytics::LogCustom("app_activated", engine::Json::object()); }

void SocialNetwork::Log(std::string_view event, double value, const engine::Json& parameters) {
  engine::Json logged = parameters;
  logged["value"] = value;
  Analytics::LogCustom(event, logged);
}

}  // namespace services
