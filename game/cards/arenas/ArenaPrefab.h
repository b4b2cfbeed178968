#pragma once
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

// Shows what the roads of an arena are like, and which cards can first be won there.
class ArenaConditionsContainer : public Component {
 public:
  std::vector<Ref<SceneObject>> powerUpsContainer;  // one for each round
  std::vector<Ref<SceneObject>> trafficContainer;   // one for each level of traffic
  Ref<SceneObject> oncomingContainer, offRoadContainer;
  std::vector<Ref<SceneObject>> cardsContainer;  // slots for cards

  void InitContainer(const ArenaInfo& arenaInfo);
  virtual void FillPoolOfCards(int arenaId);  // shows the cards that can first be won there
  MEMBERS(ArenaConditionsContainer, Component, powerUpsContainer, trafficContainer, oncomingContainer, offRoadContainer,
          cardsContainer)

 private:
  int shownArena = -1;  // id of the arena whose cards are shown; −1 = none
};

// The tile of an arena, in the list of arenas and on the home page. An arena is a league of card matches: it opens at a
// number of trophies, and sets the stake and the prize of its matches.
class ArenaPrefab : public Component {
 public:
  ArenaInfo arenaInfo;
  Ref<SceneObject> locked, betArea;
  Ref<Image> progressGraphic, arenaImg;
  Ref<Text> nameText, trophyWinText, trophyLoseText, betAmountText, trophyMinText, trophyProgressText, winAmountText;
  Ref<Text> leftToUnlockText, displayName;
  std::vector<Ref<Image>> mainColorComponents, accentColorComponents;
  Ref<SceneObject> fingerPoint;  // a finger that points at the tile
  Ref<SceneObject> playHere;     // shown to players who can't afford the stake of their own arena
  Ref<ArenaConditionsContainer> arenaContainer;
  bool ignoreButtonStart = false;  // tapping the tile doesn't start a match
  bool isInitialized = false, multiplayer = false;

  int Id() const { return arenaInfo.id; }
  void SetArenaPrefabInfo(const ArenaInfo& info);
  void UpdateInfo();  // shows the same arena again
  void SetActiveFingerPoint(bool isActive);
  void StartGame();  // if the player can afford the stake

  // Starts looking for an opponent or a co-op partner (OnlineStart.cpp).
  static void StartGameWithArenaInfo(const ArenaInfo& arenaInfo, MatchType matchType);
  static Routine DoAfterConnectedToMasterOrLobby(Action<> action);

  void OnEnable() override;
  MEMBERS(ArenaPrefab, Component, locked, betArea, progressGraphic, arenaImg, nameText, trophyWinText, trophyLoseText,
          betAmountText, trophyMinText, trophyProgressText, winAmountText, leftToUnlockText, displayName,
          mainColorComponents, accentColorComponents, fingerPoint, playHere, arenaContainer, ignoreButtonStart,
          StartGame)

 private:
  void CheckLocked();  // shows whether the arena is open, and the progress in it
  void FollowPlayer();
};
