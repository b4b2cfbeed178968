#pragma once
#include "game/cards/arenas/GameModeBoosts.h"
#include "game/cards/record/matches/ArenaInfo.h"

// A button that shows the stake and the prize of a match in an arena, beside its label or in `entryFee`.
class ArenaPlayButton : public GameModeButton {
 public:
  std::optional<ArenaInfo> currentArena;

  void UpdateEntryFee(const ArenaInfo& currentArenaInfo);
  void FreemiumChange(int amount);
  void OnEnable() override;
  MEMBERS(ArenaPlayButton, GameModeButton)
};
