#pragma once
#include "game/Game.h"

// Tells the player once that what an older version had stored could not be taken over, and offers a mail to support.
class MigrateSaveDataWarning : public Component {
 public:
  void OnStart() override;
  MEMBERS(MigrateSaveDataWarning, Component)
};
