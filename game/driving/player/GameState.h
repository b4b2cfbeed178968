#pragma once

// The state of the driving game. GameplayManager::ChangeState() switches between the states. Only IN_PLAYING and
// GAME_PAUSE are set directly, since they merely continue and pause a mission.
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

// Tells the screens what to show after a change of state.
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
