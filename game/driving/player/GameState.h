#pragma once

// Where the player is. GameplayManager::ChangeState moves on from one to the next; IN_PLAYING and GAME_PAUSE are
// written directly, because they only let a mission run or stand still.
enum class GameState {
  PRE_LOADING,
  IN_GARAGE,
  IN_MISSION_SCREEN,
  GAME_LOADING,
  GAME_BEGIN,
  IN_PLAYING,
  MISSION_SUCCESS,
  MISSION_FAIL,
  GAME_END,
  GAME_PAUSE,
  MISSION_RESTART
};

// What a change of state brings along for the screens.
struct GameStateData {
  bool showMissionScreen = false, showOffer = false, showUpgrade = false;
  int zoneId = -1;  // the player's current one

  static GameStateData ToGarage() { return {false, false, false}; }
  static GameStateData ToOffer() { return {true, false, false}; }
  static GameStateData ToUpgrades() { return {false, true, false}; }
  static GameStateData ToMap() { return {false, false, true}; }

 private:
  GameStateData(bool showOffer, bool showUpgrade, bool showMissionScreen);
};
