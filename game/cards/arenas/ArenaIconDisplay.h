#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows the number and the icon of an arena: the player's own, or the one passed to SetArena().
class ArenaIconDisplay : public Component {
 public:
  bool trackPlayerArena = true;
  Ref<Text> arenaLevelText;
  Ref<Image> arenaLevelIcon;

  void SetArena(int arenaId);
  void UpdateCurrentArenaDisplay();
  void OnEnable() override;
  MEMBERS(ArenaIconDisplay, Component, trackPlayerArena, arenaLevelText, arenaLevelIcon)
};
