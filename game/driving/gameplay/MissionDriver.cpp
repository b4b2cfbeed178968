#include "game/driving/gameplay/MissionDriver.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/Mission.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/map/MapController.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

namespace {

// Where the current ride or the pin on the map leads. Empty on a race course.
std::optional<vec3> Destination(const GameplayManager& game) {
  if (const auto ride = game.CurrentRide()) return ride->GetTargetPoint();
  const MapController* map = MapController::IfAvailable();
  return map ? map->CustomGpsGoal() : std::nullopt;
}

}  // namespace

bool MissionDriver::FindRoute() {
  GameplayManager* game = GameplayManager::IfAvailable();
  if (!game || game->gameState != GameState::IN_PLAYING) return false;
  VKX_CarControllerV3* playersCar = game->GetCurrentCar();
  if (car != playersCar) driver.reset();  // joining a room gives the player another car
  car = playersCar;
  if (!car) return false;
  if (const auto destination = Destination(*game)) {
    const bool hasRoute = driver && goal == destination;
    if (hasRoute && !driver->IsLost()) return true;
    if (hasRoute && car->speed < 5) car->ForceResetUserCar();  // stuck: respawns, as a player would
    goal = destination;
    const vec3 here = car->transform->WorldPosition();
    PaceDriver::Path path{Spline(car->Get<WayPointTracker>()->GenerateDirectPathToGoal(here, *goal))};
    path.street = true;
    driver.emplace(*car, std::move(path), cityPace);
    return true;
  }
  const RacingTrack* track = game->CurrentTrack();
  if (!track || !track->wayPointsContainer) return false;
  if (driver && goal) {  // the driver was made for a ride or for the pin on the map, and not for this course
    driver.reset();
    goal.reset();
  }
  if (!driver) driver.emplace(*car, PaceDriver::Course(*track, *car), racePace);
  return true;
}

bool MissionDriver::MustWait() const { return car && !car->canControl; }
