#pragma once
#include "game/driving/player/GameState.h"
#include "game/driving/player/missions/MissionData.h"

class VKX_CarControllerV3;
namespace engine {
class Collider;
}

// Facts about the drive of the moment that many read and GameplayManager writes.
struct DriveFacts {
  GameState gameState = GameState::PRE_LOADING, prevGameState = GameState::PRE_LOADING;
  SharedMission currentMissionData;     // that is played, or was played last
  Ref<VKX_CarControllerV3> currentCar;  // the player's
};

const DriveFacts& ThisDrive();  // as long as there is no driving game: the values above

const Transform* GoalOfCourse();             // the line at which the race ends; none without a race
bool IsPlayersCar(const Collider& touched);  // rather than a rival's; also true for the cars of other players
VKX_CarControllerV3* CarAtHand();  // that CarManager has made for the player, in the garage too; none when it is gone
