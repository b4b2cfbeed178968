#pragma once
#include "game/Game.h"

// Not used so far.

// Ends the game when the account begins to play on another device. For games whose manager does not tell the player.
class CloseGameOnSaveConflictPrompt : public Component {
 public:
  void OnStart() override;
  MEMBERS(CloseGameOnSaveConflictPrompt, Component)
};
