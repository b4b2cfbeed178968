#pragma once
#include "engine/interface/Image.h"
#include "game/cards/arenas/GameModeBoosts.h"
#include "game/cards/record/matches/ArenaInfo.h"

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

// A tooltip that shows what matches in an arena pay. It closes at the next click or key press.
class MiniArenaWindow : public Component {
 public:
  Ref<Text> coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText;

  void SetInfo(const ArenaInfo& arenaInfo);
  void Close();
  void OnCreate() override { createdFrame = Time::frame; }
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(MiniArenaWindow, Component, coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText)

 private:
  int64_t createdFrame = 0;
};
