#pragma once
#include "engine/base/Event.h"
#include "engine/base/Json.h"
#include "services/Answers.h"

namespace services {

// Tells a social network when the game starts, for players who came from there. The local version only logs it.
class SocialNetwork {
 public:
  // `gameShown` gets false when a window of the network covers the game, and true when it closes.
  static engine::Task<> Initialize(engine::Action<bool> gameShown);
  static bool Initialized();
  static void ActivateApp();
  static void Log(std::string_view event, double value, const engine::Json& parameters);
};

}  // namespace services
