#pragma once
#include "game/shared/liveevents/gameloop/GameLoopManager.h"

namespace StandardModules::GameLoop {

struct GameLoopRegistration {
  std::string LoopId;
  // Its sequences, as JSON. Called at each initialisation.
  std::function<std::string()> ConfigProvider;
  GameLoopManager::Entries FallbackSequence;
  GameLoopManager::Validator IsValidEntry;  // null = every name is valid
  std::string DebugLabel;                   // shown instead of the id
  std::function<std::string()> DebugTagProvider;
  bool RequireExplicitModeKey = false;
};

// All loops of the game. They are registered before the first scene, and get their sequences once the remote values are
// known.
class GameLoopRegistry {
 public:
  static void Register(GameLoopRegistration registration);  // replaces an earlier one; throws without an id
  static void InitializeAll();
};

}  // namespace StandardModules::GameLoop

using StandardModules::GameLoop::GameLoopRegistration;
using StandardModules::GameLoop::GameLoopRegistry;
