#pragma once
#include "game/Game.h"

// Tells the player once that save data of an older version couldn't be migrated, and offers to write to support.
class MigrateSaveDataWarning : public Component {
 public:
  void OnStart() override;
  MEMBERS(MigrateSaveDataWarning, Component)
};
