#pragma once
#include "engine/base/Event.h"
#include "engine/base/Json.h"
#include "services/Answers.h"

namespace services {

// Reports events such as the start of the game to a social network from which players come. The local version only logs
// them.
class SocialNetwork {
 public:
  // `gameShown` gets false when a window of the network covers the game, and true when it closes.
  static engine::Task<> Initialize(engine::Action<bool> gameShown);
  static bool Initialized();
  static void ActivateApp();
  static void Log(std::string_view event, double value, const engine::Json& parameters);
};

}  // namespace services
