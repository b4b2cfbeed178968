// Timed errands: where they lead, how long they may take, and when the next one starts.
#include "game/driving/city/lanes/NavMeshController.h"
#include "game/driving/missions/PickDropOBJController.h"
#include "game/driving/missions/Pickup.h"
#include "game/driving/missions/TargetGenerator.h"

using namespace GameObjectives;

namespace {

constexpr float speedToPassenger = 16.68f, speedToGoal = 22.24f;  // m/s
constexpr float shortestErrand = 30, longestErrand = 60;          // seconds of driving that suit an errand
constexpr float timerRatio = 2.5f;                                // seconds on the clock for each second of driving
constexpr float extraTime = 10;                                   // seconds

}  // namespace

float PickDropOBJController::GetExpectedTime(const SceneObject& car, const Pickup& pickup, const Dropoff& dropoff) {
  const NavMeshController* streets = NavMeshController::IfAvailable();
  if (!streets) return 0;
  const vec3 passenger = pickup.transform->WorldPosition();
  return streets->calculateDistance(car.transform->WorldPosition(), passenger) / speedToPassenger +
         streets->calculateDistance(passenger, dropoff.transform->WorldPosition()) / speedToGoal;
}

bool PickDropOBJController::WithinTime(const SceneObject& car, const Pickup& pickup, const Dropoff& dropoff,
                                       float& timeLimit) {
  const float expected = GetExpectedTime(car, pickup, dropoff);
  timeLimit = expected * timerRatio;
  return expected >= shortestErrand && expected <= longestErrand;
}

int PickDropOBJController::GetPickUpBounty(int base, int random) {
  return base + int(Random::Range(0.f, 1.f) * float(random));
}

std::shared_ptr<PickupDropoff> PickDropOBJController::GetNewRandomPickDrop(int baseBounty, int randomBounty) {
  constexpr vec2 toPassenger(100, 250), toGoal(600, 900);  // metres: nearest, farthest
  TargetGenerator& targets = *TargetGenerator::Instance();
  const SceneObject* car = targets.source();
  Pickup* pickup = targets.GenerateRandomPickupTarget(toPassenger.x, toPassenger.y, TargetGenerator::allAreas);
  Dropoff* dropoff = pickup ? targets.GenerateRandomDropOffIndicator(pickup->transform->WorldPosition(), toGoal.x,
                                                                     toGoal.y, TargetGenerator::allAreas)
                            : nullptr;
  if (!car || !dropoff) {
    LogError("[PickDropOBJController] an errand needs a car, a passenger and a goal");
    if (pickup) Destroy(pickup->object);
    if (dropoff) Destroy(dropoff->object);
    return nullptr;
  }
  const float limit = GetExpectedTime(*car, *pickup, *dropoff) * timerRatio + extraTime;
  missionTime = int(limit);
  const int bounty = GetPickUpBounty(baseBounty, randomBounty);
  return std::make_shared<PickupDropoff>(
      pickup, dropoff, GameObjective{fmt::format("Require pick up of bounty ${}", bounty), bounty, 0},
      std::make_unique<TimeErrand>(limit, [this](PickupDropoff*, float secondsLeft) { TimingHandler(secondsLeft); }),
      [this](PickupDropoff* errand) { CompleteMission(errand); });
}

void PickDropOBJController::TimingHandler(float secondsLeft) { missionTime = int(std::floor(secondsLeft)); }

void PickDropOBJController::Remove(Errand* errand) {
  errand->cleanup();
  std::erase_if(pickupDropoff, [errand](const auto& known) { return known.get() == errand; });
}

void PickDropOBJController::GetNextMission() {
  if (currentMission) Remove(currentMission.get());
  constexpr int baseBounty = 50, randomBounty = 100;  // coins
  currentMission = GetNewRandomPickDrop(baseBounty, randomBounty);
  if (currentMission) pickupDropoff.push_back(currentMission);
}

// Never reached so far, because nothing calls PickupDropoff::completeHandler. Errands pay nothing.
void PickDropOBJController::CompleteMission(Errand* errand) {
  LogError("SHOULD'NT CALL THIS");
  const bool current = errand == currentMission.get();
  Remove(errand);
  if (current) GetNextMission();
}

// currentMission stays set, so that its target remains available.
void PickDropOBJController::CancelCurrentMission() {
  if (!currentMission) return;
  Remove(currentMission.get());
  Log("Finished cancelling current mission");
}

void PickDropOBJController::ResetTimer() {
  if (currentMission) missionTime = int(currentMission->getTimeLimit());
  for (const auto& errand : pickupDropoff) errand->resetTimer();
}

void PickDropOBJController::OnQuit() {
  for (const auto& errand : pickupDropoff) errand->stopTimer();
}
