#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/windows/QvWindow.h"

class ArenaPrefab;
class KxScrollSnapBehaviour;

// The place of the present arena in the menu. It switches on what the catalogue of arenas wants to be shown there, and
// opens the list of all arenas.
class ArenaScreen : public Component {
 public:
  Ref<SceneObject> mainMenuSlotContainer, arenaListPrefab;
  // Parts that the catalogue shows or hides. home_arena.json names none so far: chests, quests and PLAY always show.
  Ref<SceneObject> chestSystemObj, luckyDropObj, chestsTopAnchor, chestsMidAnchor, chestsBottomAnchor;
  Ref<SceneObject> trophyPassObj, questsObj, freeChestsObj;
  Ref<SceneObject> singlePlayButton, leftSidePlayButton;
  Ref<Text> playBtnTxt;

  void PopulateMainMenuSlot();
  void Open();

  void OnCreate() override;
  void OnStart() override { PopulateMainMenuSlot(); }
  MEMBERS(ArenaScreen, Component, mainMenuSlotContainer, arenaListPrefab, chestSystemObj, luckyDropObj, chestsTopAnchor,
          chestsMidAnchor, chestsBottomAnchor, trophyPassObj, questsObj, freeChestsObj, singlePlayButton,
          leftSidePlayButton, playBtnTxt, Open)
};

// All arenas, the player's in the middle.
class ArenaList : public QvWindow {
 public:
  Ref<SceneObject> arenaContainer;
  Ref<KxScrollSnapBehaviour> vss;

  void PopulateArenaContainer();
  void SetActiveFirstArena(bool isActive);  // a finger points at it

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(ArenaList, QvWindow, arenaContainer, vss)

 private:
  std::vector<Ref<ArenaPrefab>> tiles;
};

// PLAY, with what a match costs.
class NavBarPlayButton : public Component {
 public:
  Ref<Button> button;
  Ref<Image> playButtonImg;

  void Play();
  void ShowStake();

  void OnEnable() override;
  void OnStart() override;
  void OnUpdate() override;
  MEMBERS(NavBarPlayButton, Component, button, playButtonImg, Play)

 private:
  // What the button says of the next match
  bool guided = false;  // it costs nothing
  bool pays = true;     // a win brings its prize
};
