#pragma once
#include "game/Game.h"

// Tells the player that the account is in use on another device, and quits the game. QvGameManager already does this.
// Not used so far.
class CloseGameOnSaveConflictPrompt : public Component {
 public:
  void OnStart() override;
  MEMBERS(CloseGameOnSaveConflictPrompt, Component)
};
