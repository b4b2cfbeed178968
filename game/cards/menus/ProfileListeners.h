#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/Game.h"

class ArenaIconDisplay;
class AvatarPrefab;

// Labels that show the player's data, and follow its changes while they are enabled.

class ExperienceListener : public Component {
 public:
  Ref<Text> experienceLevel, experienceProgress, bonusInfo, upgradeLevel;
  Ref<Image> experienceProgressBar;

  // Shows another level until the experience changes.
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
  void OnStart() override { Refresh(); }  // the arenas may not be loaded yet when it is first enabled
  MEMBERS(ArenaLevelListener, Component, arenaLevelText, trophyProgressText, trophyProgressBar)

 private:
  void Refresh();
};

// Name, currencies and trophies. Each of them writes into the Text on the same object.

class NicknameListener : public Component {
 public:
  void OnEnable() override;
  MEMBERS(NicknameListener, Component)

 private:
  void Refresh();
};

// Coins (freemium), gems (premium) or event tickets. Large amounts are shortened: 250K, 2.5M.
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
  bool UndoGameStartDeduction = false;  // show the trophies from before the match, which counts as lost until it ends
  void OnEnable() override;
  MEMBERS(TrophyListener, Component, UndoGameStartDeduction)

 private:
  void Refresh();
};

// The name plate of the player or the opponent. No template uses it so far.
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
  int originalTrophyCount = 0;  // 0 = show the current one
  bool isVip = false;
};
