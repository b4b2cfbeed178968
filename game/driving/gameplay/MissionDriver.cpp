#include "game/driving/gameplay/MissionDriver.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/Mission.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

bool MissionDriver::FindRoute() {
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game || game->gameState != GameState::IN_PLAYING) return false;
  VKX_CarControllerV3* now = game->GetCurrentCar();
  if (car != now) driver.reset();  // joining a room gives the player another car
  car = now;
  if (!car) return false;
  std::optional<vec3> wanted;
  if (const auto ride = game->CurrentRide())
    wanted = ride->GetTargetPoint();
  else if (const MapController* map = MapController::IfAvailable())
    wanted = map->CustomGpsGoal();
  if (wanted) {  // the destination of a ride changes, and the car may miss the first turn
    if (driver && goal == wanted && !driver->IsLost()) return true;
    if (driver && goal == wanted && car->speed < 5) car->ForceResetUserCar();  // stuck: respawns, as a player would
    goal = wanted;
    const vec3 here = car->transform->WorldPosition();
    PaceDriver::Path way{Spline(car->Get<WayPointTracker>()->GenerateDirectPathToGoal(here, *goal))};
    way.street = true;
    driver.emplace(*car, std::move(way), pace);
    return true;
  }
  const RacingTrack* track = game->CurrentTrack();
  if (!track || !track->wayPointsContainer) return false;
  if (!driver || std::exchange(goal, {})) driver.emplace(*car, PaceDriver::Course(*track, *car), racing);
  return true;
}

bool MissionDriver::MustWait() const { return car && !car->canControl; }
