#pragma once

// The state of the driving game. Use GameplayManager::ChangeState() to switch to another one. GameplayManager itself
// also sets the state directly, when a race starts, is paused or is over.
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
  int zoneId = CurrentZone();

  static GameStateData ToGarage() { return {}; }
  static GameStateData ToOffer() { return {.showOffer = true}; }
  static GameStateData ToUpgrades() { return {.showUpgrade = true}; }
  static GameStateData ToMap() { return {.showMissionScreen = true}; }

 private:
  static int CurrentZone();
};
