#pragma once
#include "game/Game.h"

// Not used so far.

// Tells the player that the account is in use on another device, and quits the game. Only needed in games whose manager
// doesn't do so.
class CloseGameOnSaveConflictPrompt : public Component {
 public:
  void OnStart() override;
  MEMBERS(CloseGameOnSaveConflictPrompt, Component)
};
