#pragma once
#include "game/Game.h"

// Not used so far.

// Quits the game when the account is used on another device. For games whose manager doesn't tell the player.
class CloseGameOnSaveConflictPrompt : public Component {
 public:
  void OnStart() override;
  MEMBERS(CloseGameOnSaveConflictPrompt, Component)
};
