#pragma once
#include "game/driving/player/GameState.h"
#include "game/driving/player/missions/MissionData.h"

class VKX_CarControllerV3;
namespace engine {
class Collider;
}

// The state of the current drive. GameplayManager writes it, and much of the game reads it.
struct DriveFacts {
  GameState gameState = GameState::PRE_LOADING, prevGameState = GameState::PRE_LOADING;
  SharedMission currentMissionData;     // the current mission, or the last one
  Ref<VKX_CarControllerV3> currentCar;  // the player's
};

const DriveFacts& ThisDrive();  // the defaults above if there is no driving game

const Transform* FinishLine();               // null if there is no course
bool IsPlayersCar(const Collider& touched);  // true for the cars of all players, false for rivals
VKX_CarControllerV3* CurrentCar();           // the player's car, also in the garage; null if there is none
