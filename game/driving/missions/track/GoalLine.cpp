#include "game/driving/missions/track/GoalLine.h"

#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/missions/RacingMode.h"
#include "game/driving/missions/guidance/WayPointTracker.h"
#include "game/driving/missions/track/RacingTrack.h"
#include "game/driving/missions/track/UltraOptimizedRaceFinish.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"
#include "game/shared/device/performance/ObjectPoolingManager.h"

REGISTER(GoalLine)

namespace {

constexpr float TRIGGER_COOLDOWN = 0.1f;  // seconds
constexpr float crossingDuration = 2;     // seconds within which all contacts with a car count as one crossing
constexpr float maxCarDistance = 25;      // metres; in a race, contacts further from the line's centre don't count
constexpr int placeWithoutTrack = 6;      // low enough not to win anything

const char* YesOrNo(bool yes) { return yes ? "True" : "False"; }

// The kinds of mission that are over for the player once rivals have taken all rewarded places.
bool IsRaceOrBoss(const MissionData& mission) {
  static_assert(CountUpTo<MissionType::DistanceJump>() == 12, "may rivals end the new kind of mission?");
  return mission.mType == MissionType::Race || mission.mType == MissionType::Boss;
}

}  // namespace

void GoalLine::OnCreate() {
  _visualHandle = RaceGateVisualPolisher::PolishFinishGate(this);
  if (effectName.empty()) return;
  effect = Template::Load("InGameAssets/Effects/" + effectName);
  if (!effect) return;
  ObjectPoolingManager& pools = *ObjectPoolingManager::Instance();
  if (pools.GetTotalCount(EFFECT_POOL_KEY) > 0) return;  // created by an earlier track
  ObjectPoolingManager::PoolConfig pool;
  pool.poolKey = EFFECT_POOL_KEY;
  pool.object = effect;
  pool.initialPoolSize = 2;
  pool.maxPoolSize = 5;
  pools.CreatePool(pool);
}

void GoalLine::AttachOverhead(SceneObject* parts) {
  if (!parts) return;
  parts->SetParent(object, false);
  _visualHandle = RaceGateVisualPolisher::PolishFinishGate(this);
}

void GoalLine::OnEnable() {
  isPlayerWon = true;
  hasTriggered = false;
  playerFinalPosition = -1;
  lastContacts.clear();
  RaceGateVisualPolisher::EnsureFinishGroundStripe(this, _visualHandle);
  RaceGateVisualPolisher::SetFinishGateFlash(_visualHandle, false);
}

void GoalLine::OnDisable() {
  if (currentEffect && ObjectPoolingManager::Available()) ObjectPoolingManager::Instance()->Return(currentEffect.Get());
  currentEffect = nullptr;
}

RacingTrack* GoalLine::GetCurrentRacingTrack() const {
  const RacingMode* mode = GameplayManager::Available() ? GameplayManager::Instance()->racingMode.Get() : nullptr;
  if (mode && mode->currentTrack) return mode->currentTrack.Get();
  return object->GetInParents<RacingTrack>(Inactive::Include);
}

// Each car has two colliders that touch the line, named "Top…" and "Bottom…" in its template, but crosses it only once.
bool GoalLine::NoteContact(const VKX_CarControllerV3& car) {
  double& lastContact = lastContacts[car.Id()];
  const bool isNewCrossing = lastContact == 0 || Time::now - lastContact > double(crossingDuration);
  lastContact = Time::now;
  return isNewCrossing;
}

void GoalLine::OnTriggerEnter(Collider& other) {
  const std::string& name = other.object->name;
  if (!name.starts_with("Top") && !name.starts_with("Bottom")) return;
  VKX_CarControllerV3* car = other.object->GetInParents<VKX_CarControllerV3>();
  const SharedMission mission = ThisDrive().currentMissionData;
  if (!car || !mission) return;
  const vec3 apart = car->transform->WorldPosition() - transform->WorldPosition();
  if (IsRaceOrBoss(*mission) && glm::length(apart) > maxCarDistance) return;
  const bool isNewCrossing = NoteContact(*car);
  if (!isNewCrossing) return;
  if (CarManager::Available() && CarManager::Instance()->currentCar == car)
    OnPlayerCrossed(*car);
  else
    OnRivalCrossed(*car);
}

void GoalLine::OnPlayerCrossed(VKX_CarControllerV3& car) {
  cachedPlayerController = &car;
  // In a live race, players who have left out a part of the course have to go back for it.
  WayPointTracker* tracker = car.Get<WayPointTracker>();
  if (GameplayManager::Instance()->InOnlineRace() && tracker && !tracker->HasCoveredAllWayPoints()) return;
  RacingTrack* track = GetCurrentRacingTrack();
  const bool wasLastLap = !track || track->requiredLaps < 2 || track->OnPlayerCrossedFinishLine(tracker);
  if (!wasLastLap) {
    lastTriggerTime = Time::now;
    return;
  }
  if (hasTriggered || raceFinishProcessing || Time::now - lastTriggerTime < double(TRIGGER_COOLDOWN)) return;
  lastTriggerTime = Time::now;
  hasTriggered = raceFinishProcessing = true;
  if (track) {
    playerFinalPosition = track->RecordFinish(car.object->name);
    isPlayerWon = playerFinalPosition == 1 && GameplayManager::Instance()->Judge(GameEndReason::Success).Won();
    Log("[GoalLine] Player finished: place {}", playerFinalPosition);
  }
  RaceGateVisualPolisher::SetFinishGateFlash(_visualHandle, true);
  Finish();
}

void GoalLine::OnRivalCrossed(VKX_CarControllerV3& car) {
  RacingTrack* track = GetCurrentRacingTrack();
  VKX_AICarController* driver = car.Get<VKX_AICarController>();
  if (!driver || !track) return;
  if (track->requiredLaps <= 1)
    track->MarkAIFinished(driver);
  else if (!track->OnAICrossedFinishLine(driver))
    return;
  track->RecordFinish(car.object->name);
  CheckAndEndRaceForAIFinish(*track);
}

void GoalLine::Finish() {
  if (GameplayManager::Instance()->gameState != GameState::MISSION_FAIL) TriggerObject();
  int place = playerFinalPosition;
  if (place < 1) place = isPlayerWon ? 1 : -1;  // there is no course
  UltraOptimizedRaceFinish::TriggerRaceFinish(cachedPlayerController.Get(), place);
}

// Returns how many places earn a reward. Only counts rewards that the mission sets itself, not the defaults of
// PositionRewardConfig.
int GoalLine::GetRewardingPositionCount(const MissionData& missionData) {
  if (const int threshold = int(missionData.Condition(ConditionType::PositionProgressThreshold)); threshold > 0)
    return threshold;
  int rewarded = 0;
  using enum ConditionType;
  for (int reward = int(Position1stRewardMult); reward < int(PositionProgressThreshold); ++reward) {
    if (missionData.Condition(ConditionType(reward)) <= 0) break;
    ++rewarded;
  }
  const int allPlaces = int(missionData.npcCarIds.size()) + 1;
  return rewarded > 0 ? rewarded : allPlaces;
}

// Ends the race for the player once rivals have taken all rewarded places. Without such places, it ends when the first
// rival finishes.
void GoalLine::CheckAndEndRaceForAIFinish(RacingTrack& track) {
  if (hasTriggered) return Log("[GoalLine] CheckAndEndRaceForAIFinish: hasTriggered=true, skipping");
  const SharedMission mission = ThisDrive().currentMissionData;
  if (!mission) return;
  if (!IsRaceOrBoss(*mission))
    return Log("[GoalLine] CheckAndEndRaceForAIFinish: wrong mType={}, skipping", NameOf(mission->mType));
  const int finished = track.FinishedCount();
  const bool hasPositionRewards = PositionRewardConfig::FromMissionData(*mission).enabled;
  Log("[GoalLine] CheckAndEndRaceForAIFinish: aiFinished={}, totalAIs={}, posRewards={}", finished,
      track.carAIControllers.size(), YesOrNo(hasPositionRewards));
  if (!hasPositionRewards) {
    if (finished < 1) return;
    Log("[GoalLine] Triggering OpponentWon (no position rewards, AI finished first)");
    return TriggerOpponentWon();
  }
  const int rewarded = GetRewardingPositionCount(*mission);
  Log("[GoalLine] Position rewards enabled: rewardingPositions={}, aiFinished={}", rewarded, finished);
  if (finished < rewarded) return;
  Log("[GoalLine] Triggering OpponentWon (aiFinished {} >= threshold {})", finished, rewarded);
  TriggerOpponentWon();
}

void GoalLine::TriggerOpponentWon() {
  if (hasTriggered || raceFinishProcessing) return;
  hasTriggered = raceFinishProcessing = true;
  isPlayerWon = false;
  if (CarManager::Available()) cachedPlayerController = CarManager::Instance()->currentCar;
  const RacingTrack* track = GetCurrentRacingTrack();
  const WayPointTracker* tracker = cachedPlayerController ? cachedPlayerController->Get<WayPointTracker>() : nullptr;
  playerFinalPosition = track && tracker ? track->PlaceOnRoad(*tracker) : placeWithoutTrack;
  Log("[GoalLine] OpponentWon - final position: {}", playerFinalPosition);
  UltraOptimizedRaceFinish::TriggerRaceFinish(cachedPlayerController.Get(), playerFinalPosition);
}

void GoalLine::TriggerObject() {
  if (!isPlayerWon || !effect || !goalParticleContainer) return;
  if (currentEffect) {  // restarts the effect
    currentEffect->SetActive(false);
    currentEffect->SetActive(true);
    return;
  }
  const Transform& container = *goalParticleContainer->transform;
  currentEffect = ObjectPoolingManager::Instance()->Get(EFFECT_POOL_KEY, container.WorldPosition(),
                                                        container.WorldRotation(), goalParticleContainer.Get());
}
