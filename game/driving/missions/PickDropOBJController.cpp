#include "game/driving/missions/PickDropOBJController.h"

#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/TargetGenerator.h"
#include "game/driving/missions/TaxiMission.h"
#include "game/driving/player/missions/MissionData.h"

REGISTER(PickDropOBJController)

namespace {

// Limits the farthest distance to a goal, in metres. The nearest distance keeps growing with each ride.
constexpr float longestRide = 2000;
constexpr int allAreas = TargetGenerator::allAreas;
// Passengers only use the first areas in NavMeshController.cpp, up to the North.
constexpr int rideAreas = 3;

}  // namespace

std::shared_ptr<PassengerMission> PickDropOBJController::MakeRide(Pickup* pickup, Dropoff* dropoff, bool taxi) {
  if (!pickup || !dropoff) {
    LogError("[PickDropOBJController] there is no template for a passenger or his goal");
    return nullptr;
  }
  for (SceneObject* ring : {pickup->object, dropoff->object})
    if (missionHolder) ring->SetParent(missionHolder->object);
  const int coins = GetMissionReward(pickup->transform->WorldPosition(), dropoff->transform->WorldPosition());
  const auto ride = taxi ? std::make_shared<TaxiMission>(pickup, dropoff, coins)
                         : std::make_shared<PassengerMission>(pickup, dropoff, coins);
  pickup->setMission(ride);
  dropoff->setMission(ride);
  ride->Show(false);
  return ride;
}

std::shared_ptr<PassengerMission> PickDropOBJController::GetNewMission(int missionType, int level) {
  const bool pickUp = missionType == int(MissionType::PickUp), taxi = missionType == int(MissionType::Taxi);
  const int areas = pickUp || taxi ? rideAreas : allAreas;
  const vec2 toPassenger = pickUp ? vec2(300, 400) : vec2(50, 150);     // metres: nearest, farthest
  const float extraDistance = 100 * float(pickUp ? level + 2 : level);  // grows with each passenger delivered
  const vec2 toGoal(extraDistance + 300, std::min(extraDistance + 500, longestRide));  // metres from the passenger

  TargetGenerator& targets = *TargetGenerator::Instance();
  Pickup* pickup = targets.GenerateRandomPickupTarget(toPassenger.x, toPassenger.y, areas);
  if (!pickup) return MakeRide(nullptr, nullptr, taxi);  // logs the error
  const vec3 start = pickup->transform->WorldPosition();
  return MakeRide(pickup, targets.GenerateRandomDropOffIndicator(start, toGoal.x, toGoal.y, areas), taxi);
}

// A short ride round the corner.
std::shared_ptr<PassengerMission> PickDropOBJController::GetNewPickupTutorialMission() {
  constexpr float aside = 150;  // metres to the right of the passenger
  constexpr float back = 50;    // metres behind the passenger
  constexpr float around = 10;  // metres; both rings are placed at random within this radius
  TargetGenerator& targets = *TargetGenerator::Instance();
  Pickup* pickup = targets.GenerateRandomPickupTarget(0, around, allAreas);
  if (!pickup) return MakeRide(nullptr, nullptr, false);  // logs the error
  const Transform& start = *pickup->transform;
  const vec3 goal = start.WorldPosition() + aside * start.Right() - back * start.Forward();
  return MakeRide(pickup, targets.GenerateRandomDropOffIndicator(goal, 0, around, allAreas), false);
}

// These coins are not paid out so far. The player gets the rewards from MissionData.json.
int PickDropOBJController::GetMissionReward(vec3 pickup, vec3 dropoff) {
  constexpr float perMetre = 0.2f;  // coins
  const float metres =
      NavMeshController::Available() ? NavMeshController::Instance()->calculateDistance(pickup, dropoff) : 0;
  const int tip = Random::Range(0, 5);  // up to 4 coins
  return int(float(tip) + metres * perMetre);
}
