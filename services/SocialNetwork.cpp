#include "services/SocialNetwork.h"

#include "services/Analytics.h"

namespace services {

engine::Task<> SocialNetwork::Initialize(engine::Action<bool>) {
  return Answers::Give<std::monostate>("social", [] { return std::monostate(); });
}

void SocialNetwork::ActivateApp() { Analytics::LogCustom("app_activated", engine::Json::object()); }

}  // namespace services
