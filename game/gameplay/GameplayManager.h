#pragma once
#include "game/core/Singleton.h"
#include "game/missions/MissionData.h"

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

// The flow of the game from the garage through a mission and back.
class GameplayManager : public Singleton<GameplayManager> {
 public:
  GameState gameState = GameState::PRE_LOADING;
  std::shared_ptr<MissionData> currentMissionData;  // the mission being played
  static inline Event<bool> OnLiveRaceComplete;     // whether the player has won

  static bool IsTutorialShown();  // the first steps are done
  void ChangeState(GameState) { NotBuilt("GameplayManager::ChangeState"); }
  MEMBERS(GameplayManager, Component)
};
