#pragma once
#include "engine/interface/Image.h"
#include "game/cards/arenas/GameModeBoosts.h"
#include "game/cards/record/matches/ArenaInfo.h"

// Number and picture of an arena: the player's own, or one given to SetArena.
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

// A button that says what a match in an arena costs: beside its own words, or in a label, with what it pays.
class ArenaPlayButton : public GameModeButton {
 public:
  std::optional<ArenaInfo> currentArena;

  void UpdateEntryFee(const ArenaInfo& currentArenaInfo);
  void FreemiumChange(int amount);
  void OnEnable() override;
  MEMBERS(ArenaPlayButton, GameModeButton)
};

// A bubble with what a match in an arena pays. It closes at the next click or key.
class MiniArenaWindow : public Component {
 public:
  Ref<Text> coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText;

  void SetInfo(const ArenaInfo& arenaInfo);
  void Close();
  void OnCreate() override { made = Time::frame; }
  void OnUpdate() override;
  MEMBERS(MiniArenaWindow, Component, coinsPerWinText, dailyCollectLimitText, trophyPerWinText, trophyPerLoseText)

 private:
  int64_t made = 0;  // the frame
};
