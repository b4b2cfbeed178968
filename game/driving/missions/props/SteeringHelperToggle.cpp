#include "game/driving/missions/props/SteeringHelperToggle.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(SteeringHelperToggle)

namespace {

void HelpSteering(const Collider& other, bool help) {
  const GameplayManager* game = GameplayManager::IfAvailable();
  if (IsPlayersCar(other) && game && game->currentCar) game->currentCar->steeringHelper = help;
}

}  // namespace

void SteeringHelperToggle::OnTriggerEnter(Collider& other) { HelpSteering(other, false); }
void SteeringHelperToggle::OnTriggerExit(Collider& other) { HelpSteering(other, true); }
