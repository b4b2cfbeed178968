#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class ArenaIconDisplay;
class AvatarPrefab;

// Labels that follow the player's record while they are switched on.

class ExperienceListener : public Component {
 public:
  Ref<Text> experienceLevel, experienceProgress, bonusInfo, upgradeLevel;
  Ref<Image> experienceProgressBar;

  void OverrideExperieinceInfo(int newExperienceLevel);
  void OnEnable() override;
  MEMBERS(ExperienceListener, Component, experienceLevel, experienceProgress, bonusInfo, upgradeLevel,
          experienceProgressBar)

 private:
  void Refresh();
};

class ArenaLevelListener : public Component {
 public:
  Ref<Text> arenaLevelText, trophyProgressText;
  Ref<Image> trophyProgressBar;

  void OnEnable() override;
  void OnStart() override { Refresh(); }  // the arenas may not be there when it is enabled for the first time
  MEMBERS(ArenaLevelListener, Component, arenaLevelText, trophyProgressText, trophyProgressBar)

 private:
  void Refresh();
};

// Name, money and trophies: each writes into the text beside it.

class NicknameListener : public Component {
 public:
  void OnEnable() override;
  MEMBERS(NicknameListener, Component)

 private:
  void Refresh();
};

// Coins, gems or tickets. Large sums are short: 250K, 2.5M.
class CurrencyListener : public Component {
 public:
  static std::string Compact(int value);
  MEMBERS(CurrencyListener, Component)

 protected:
  void Show(int value);
};
class FreemiumListener : public CurrencyListener {
 public:
  void OnEnable() override;
  MEMBERS(FreemiumListener, CurrencyListener)
};
class PremiumListener : public CurrencyListener {
 public:
  void OnEnable() override;
  MEMBERS(PremiumListener, CurrencyListener)
};
class TicketListener : public CurrencyListener {
 public:
  void OnEnable() override;
  MEMBERS(TicketListener, CurrencyListener)

 private:
  void Refresh();
};

class TrophyListener : public Component {
 public:
  bool UndoGameStartDeduction = false;  // shows the trophies from before a match, which counts as lost until it ends
  void OnEnable() override;
  MEMBERS(TrophyListener, Component, UndoGameStartDeduction)

 private:
  void Refresh();
};

// The name plate of a player or of his opponent, around a match.
class PlayerHUD : public Component {
 public:
  bool isPlayer = false;
  Ref<Image> playerFlag;  // nothing sets its picture so far
  Ref<Text> playerName, playerTrophyCount, playerExperienceLevel, playerCriticalMultiplier;
  Ref<ArenaIconDisplay> arenaDisplay;
  Ref<AvatarPrefab> avatarPrefab;

  void ShowOriginalTrophyCount();
  void OnEnable() override;
  MEMBERS(PlayerHUD, Component, isPlayer, playerFlag, playerName, playerTrophyCount, playerExperienceLevel,
          playerCriticalMultiplier, arenaDisplay, avatarPrefab, ShowOriginalTrophyCount)

 private:
  void ShowPlayer();
  void ShowOpponent();
  void ShowAvatar(int avatar);
  int originalTrophyCount = 0;  // 0: the present one is shown
  bool isVip = false;
};
