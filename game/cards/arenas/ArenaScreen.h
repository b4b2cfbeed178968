#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/windows/QvWindow.h"

class ArenaPrefab;
class KxScrollSnapBehaviour;

// Shows the player's arena in the menu, and opens the list of all arenas. Also shows or hides other parts of the menu,
// depending on the settings in the catalogue of arenas.
class ArenaScreen : public Component {
 public:
  Ref<SceneObject> mainMenuSlotContainer, arenaListPrefab;
  // Parts that the catalogue shows or hides. home_arena.json sets none of them yet, so chests, quests and PLAY are
  // always shown.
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

// The list of all arenas. Opens at the highest one that the player can play in.
class ArenaList : public QvWindow {
 public:
  Ref<SceneObject> arenaContainer;
  Ref<KxScrollSnapBehaviour> vss;

  void PopulateArenaContainer();
  void SetActiveFirstArena(bool isActive);  // shows or hides the finger that points at it

  void OnEnable() override;
  void OnStart() override;
  MEMBERS(ArenaList, QvWindow, arenaContainer, vss)

 private:
  std::vector<Ref<ArenaPrefab>> tiles;
};

// The PLAY button, with the stake and the prize of the next match.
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
  // What the button shows at the moment.
  bool guided = false;  // the next match belongs to a guide, and is free
  bool pays = true;     // a win pays a prize
};
