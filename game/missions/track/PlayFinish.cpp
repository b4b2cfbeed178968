// A step for scripts that play the game:
//   finish                      takes the player's car to the end of its course, and over the line
#include "engine/play/PlayScript.h"
#include "game/city/guidance/WayPointTracker.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/RacingMode.h"
#include "game/missions/track/RacingTrack.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/ai/VKX_AIZones.h"

namespace {

bool Finish(PlayStep& step) {
  const RacingMode* mode = GameplayManager::Instance()->racingMode.Get();
  const RacingTrack* track = mode ? mode->currentTrack.Get() : nullptr;
  VKX_CarControllerV3* car = CarManager::Instance()->currentCar.Get();
  if (!track || !car) throw std::runtime_error("there is no race");
  constexpr float before = -8, behind = 8, eachFrame = 0.4f;  // metres from the line
  const float ahead = before + eachFrame * float(step.frame++);
  car->Get<WayPointTracker>()->SetCurrentWaypoint(track->wayPointsContainer->waypoints.size() - 1);
  const quat heading = track->goalPoint->WorldRotation();
  car->transform->SetWorldPose(track->goalPoint->WorldPosition() + heading * vec3(0, 0.6f, ahead), heading);
  return ahead > behind;
}
const PlayVerb finish("finish", &Finish);

}  // namespace
