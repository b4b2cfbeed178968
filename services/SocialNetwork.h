#pragma once
#include "engine/base/Event.h"
#include "engine/base/Json.h"
#include "services/Answers.h"

namespace services {

// A social network that is told when the game starts, for players who came from there. The local version logs it.
class SocialNetwork {
 public:
  // `gameShown` is told whenever a window of the network covers the game or leaves it.
  static engine::Task<> Initialize(engine::Action<bool> gameShown);
  static bool Initialized();
  static void ActivateApp();
  static void Log(std::string_view event, double value, const engine::Json& parameters);
};

}  // namespace services
