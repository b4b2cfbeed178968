// Where on the road a rival drives because of the others, and what he gains behind them. `bench/races` tells how often
// a race is won with these numbers.
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

constexpr float widestLaneWish = 1.4f;  // metres
constexpr float passesAside = 1.3f;     // metres beside the middle of the road, to get past a rival
constexpr float coversMore = 1.1f;      // times how far aside the car is against which he defends
constexpr float settledAfter = 4;       // seconds after the start until he thinks of lanes
constexpr float defendsAfter = 4.5f;    // seconds after the start until he defends his place
constexpr float towingSpeed = 30;       // km/h from which a car gives slipstream
constexpr float threatNear = 25;        // metres

float InLane(float offset) { return glm::clamp(offset, -widestLaneWish, widestLaneWish); }

}  // namespace

float VKX_AIRacingEnhancements::SlipstreamOf(const Transform& other, const VKX_CarControllerV3& car) const {
  const float distance = DistanceTo(other);
  if (car.speed < towingSpeed || distance < slipstreamMinDistance || distance > slipstreamMaxDistance) return 1;
  if (AngleTo(other) > slipstreamConeAngle / 2) return 1;
  const float near = Clamp01(1 - (distance - slipstreamMinDistance) / (slipstreamMaxDistance - slipstreamMinDistance));
  return 1 + (slipstreamMaxBonus - 1) * near;
}

void VKX_AIRacingEnhancements::FeelSlipstream() {
  float best = 1;
  static const std::string nobody = "None", player = "Player";
  const std::string* towedBy = &nobody;
  if (playerTransform && playerCarController) {
    best = SlipstreamOf(*playerTransform, *playerCarController);
    if (best > 1) towedBy = &player;
  }
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    if (!rival.carController) return;
    const float bonus = SlipstreamOf(*rival.transform, *rival.carController);
    if (bonus <= best) return;
    best = bonus;
    towedBy = &rival.object->name;
  });
  const float most = slipstreamMaxBonus - 1, target = most == 0 ? 0 : (best - 1) / most;
  const float seconds = target > slipstreamStrength ? slipstreamBuildUpTime : slipstreamDecayTime;
  slipstreamStrength = MoveTowards(slipstreamStrength, target, Time::delta / seconds);
  slipstreamTarget = slipstreamStrength > 0.1f ? *towedBy : nobody;
  currentSlipstreamBonus = 1 + most * Clamp01(slipstreamStrength);
}

// Lines up behind a car ahead.
void VKX_AIRacingEnhancements::SeekSlipstream() {
  if (Time::now - lastSlipstreamSeekDecisionTime < double(SLIPSTREAM_SEEK_DECISION_INTERVAL)) return;
  lastSlipstreamSeekDecisionTime = Time::now;
  isSeekingSlipstream = false;
  if (slipstreamStrength > 0.5f) return;

  constexpr float tooNear = 5;     // metres
  constexpr float widest = 60;     // degrees
  constexpr float worthIt = 0.3f;  // a score that nobody beyond 0.7 of slipstreamMaxDistance reaches
  float best = 0;
  Transform* target = nullptr;
  const auto judge = [&](Transform& other) {
    const float distance = DistanceTo(other), angle = AngleTo(other);
    if (distance < tooNear || distance > 1.5f * slipstreamMaxDistance || angle > widest) return;
    const float score = (1 - angle / widest) * (1 - Clamp01(distance / slipstreamMaxDistance));
    if (score <= best) return;
    best = score;
    target = &other;
  };
  if (playerTransform && playerCarController && playerCarController->speed > towingSpeed) judge(*playerTransform);
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    if (rival.carController && rival.carController->speed >= towingSpeed) judge(*rival.transform);
  });

  isSeekingSlipstream = timeSinceRaceStart > settledAfter && target && best > worthIt;
  slipstreamSeekTarget = isSeekingSlipstream ? target : nullptr;
  if (isSeekingSlipstream) targetLaneOffset = InLane(widestLaneWish * SideOf(*target) / DistanceTo(*target));
}

// Keeps to one side while he passes: a car that is nearly straight ahead would make him waver.
int VKX_AIRacingEnhancements::GetStableAvoidSide(float currentSide) {
  const bool waited = Time::now - lastSideChangeTime > double(SIDE_CHANGE_COOLDOWN);
  const bool wrong = currentSide * float(preferredAvoidSide) > SIDE_HYSTERESIS;
  if (preferredAvoidSide != 0 && !(wrong && waited)) return preferredAvoidSide;
  preferredAvoidSide = currentSide > 0 ? -1 : 1;
  lastSideChangeTime = Time::now;
  return preferredAvoidSide;
}

void VKX_AIRacingEnhancements::Compete() {
  if (allAIRacers.size() < 2) return;
  if (timeSinceRaceStart < settledAfter) {
    targetLaneOffset = 0;
    return;
  }
  float nearest = aiOvertakeDistance;
  const Transform* other = nullptr;
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    const float distance = DistanceTo(*rival.transform);
    if (distance >= nearest) return;
    nearest = distance;
    other = rival.transform;
  });
  if (other)
    targetLaneOffset = InLane(passesAside * float(GetStableAvoidSide(SideOf(*other))));
  else if (!isSeekingSlipstream && !isDefending)
    targetLaneOffset = Lerp(targetLaneOffset, baseLanePreference, Clamp01(Time::delta));
}

// Moves in front of a car that comes up behind him.
void VKX_AIRacingEnhancements::Defend() {
  if (Time::now - lastDefendingCheckTime < double(DEFENDING_CHECK_INTERVAL)) return;
  lastDefendingCheckTime = Time::now;
  isDefending = false;
  if (!isLeading && !isAheadOfPlayer) return;

  float nearest = threatNear;
  const Transform* threat = nullptr;
  if (isAheadOfPlayer && playerTransform && distanceToPlayer < nearest) {
    nearest = distanceToPlayer;
    threat = playerTransform.Get();
  }
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    const float distance = DistanceTo(*rival.transform);
    if (rival.currentRacePosition <= currentRacePosition || distance >= nearest) return;
    nearest = distance;
    threat = rival.transform;
  });
  if (timeSinceRaceStart <= defendsAfter || !threat) return;
  isDefending = true;
  defendingTargetOffset = coversMore * SideOf(*threat);
  targetLaneOffset = InLane(defendingTargetOffset);
}

void VKX_AIRacingEnhancements::ChangeLane() {
  if (std::abs(currentLaneOffset - targetLaneOffset) <= 0.01f) return;
  currentLaneOffset = Lerp(currentLaneOffset, targetLaneOffset, Clamp01(Time::delta * laneChangeSpeed));
  if (aiController) aiController->lateralLaneOffset = currentLaneOffset;
}
