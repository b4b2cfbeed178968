#pragma once
#include "engine/interface/Image.h"
#include "game/cards/arenas/GameModeBoosts.h"
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/windows/Tooltip.h"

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

// A button that shows the stake and the prize of a match in an arena, beside its label or in `entryFee`.
class ArenaPlayButton : public GameModeButton {
 public:
  std::optional<ArenaInfo> currentArena;

  void UpdateEntryFee(const ArenaInfo& currentArenaInfo);
  void FreemiumChange(int amount);
  void OnEnable() override;
  MEMBERS(ArenaPlayButton, GameModeButton)
};

// Shows what matches in an arena pay.
class MiniArenaWindow : public Bubble {
 public:
  Ref<Text> coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText;

  void SetInfo(const ArenaInfo& arenaInfo);
  MEMBERS(MiniArenaWindow, Bubble, coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText)
};
