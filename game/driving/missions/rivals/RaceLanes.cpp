// How rivals react to other cars: which lane they choose, and what they gain from slipstream.
// `bench/run fairness` shows how often races are won with these numbers.
#include "game/driving/missions/rivals/VKX_AIRacingEnhancements.h"
#include "game/driving/vehicles/ai/VKX_AICarController.h"

namespace {

constexpr float maxLaneOffset = 1.4f;   // metres
constexpr float overtakeOffset = 1.3f;  // metres from the middle of the road when overtaking another rival
// A defending rival moves over by this multiple of the attacker's distance to the side.
constexpr float blockingFactor = 1.1f;
constexpr float laneChangesAfter = 4;   // seconds after the start; no lane changes earlier
constexpr float defendingAfter = 4.5f;  // seconds after the start; no defending earlier
constexpr float minTowSpeed = 30;       // km/h; slower cars give no slipstream
constexpr float threatDistance = 25;    // metres

float ClampToLane(float offset) { return glm::clamp(offset, -maxLaneOffset, maxLaneOffset); }

}  // namespace

float VKX_AIRacingEnhancements::SlipstreamOf(const Transform& other, const VKX_CarControllerV3& car) const {
  const float distance = DistanceTo(other);
  if (car.speed < minTowSpeed || distance < slipstreamMinDistance || distance > slipstreamMaxDistance) return 1;
  if (AngleTo(other) > slipstreamConeAngle / 2) return 1;
  const float closeness =
      Clamp01(1 - (distance - slipstreamMinDistance) / (slipstreamMaxDistance - slipstreamMinDistance));
  return 1 + (slipstreamMaxBonus - 1) * closeness;
}

void VKX_AIRacingEnhancements::UpdateSlipstreamBonus() {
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
  const float maxBonus = slipstreamMaxBonus - 1, strength = maxBonus == 0 ? 0 : (best - 1) / maxBonus;
  const float seconds = strength > slipstreamStrength ? slipstreamBuildUpTime : slipstreamDecayTime;
  slipstreamStrength = MoveTowards(slipstreamStrength, strength, Time::delta / seconds);
  slipstreamTarget = slipstreamStrength > 0.1f ? *towedBy : nobody;
  currentSlipstreamBonus = 1 + maxBonus * Clamp01(slipstreamStrength);
}

// Lines up behind a car ahead.
void VKX_AIRacingEnhancements::SeekSlipstream() {
  if (Time::now - lastSlipstreamSeekDecisionTime < double(SLIPSTREAM_SEEK_DECISION_INTERVAL)) return;
  lastSlipstreamSeekDecisionTime = Time::now;
  isSeekingSlipstream = false;
  if (slipstreamStrength > 0.5f) return;

  constexpr float minDistance = 5;  // metres
  constexpr float maxAngle = 60;    // degrees
  constexpr float minScore = 0.3f;  // cars farther away than 0.7 × slipstreamMaxDistance never reach this score
  float best = 0;
  Transform* target = nullptr;
  const auto judge = [&](Transform& other) {
    const float distance = DistanceTo(other), angle = AngleTo(other);
    if (distance < minDistance || distance > 1.5f * slipstreamMaxDistance || angle > maxAngle) return;
    const float score = (1 - angle / maxAngle) * (1 - Clamp01(distance / slipstreamMaxDistance));
    if (score <= best) return;
    best = score;
    target = &other;
  };
  if (playerTransform && playerCarController && playerCarController->speed > minTowSpeed) judge(*playerTransform);
  EachRival([&](VKX_AIRacingEnhancements& rival) {
    if (rival.carController && rival.carController->speed >= minTowSpeed) judge(*rival.transform);
  });

  isSeekingSlipstream = timeSinceRaceStart > laneChangesAfter && target && best > minScore;
  slipstreamSeekTarget = isSeekingSlipstream ? target : nullptr;
  if (isSeekingSlipstream) targetLaneOffset = ClampToLane(maxLaneOffset * SideOf(*target) / DistanceTo(*target));
}

// Chooses the side on which to overtake a car that is `currentSide` metres to the right, and sticks to it for a while.
// Otherwise a car that is nearly straight ahead would make the rival weave.
int VKX_AIRacingEnhancements::GetStableAvoidSide(float currentSide) {
  const bool cooledDown = Time::now - lastSideChangeTime > double(SIDE_CHANGE_COOLDOWN);
  const bool isBlocked = currentSide * float(preferredAvoidSide) > SIDE_HYSTERESIS;
  const bool mustChoose = preferredAvoidSide == 0 || (isBlocked && cooledDown);
  if (!mustChoose) return preferredAvoidSide;
  preferredAvoidSide = currentSide > 0 ? -1 : 1;
  lastSideChangeTime = Time::now;
  return preferredAvoidSide;
}

// Moves to one side to overtake a rival close by.
void VKX_AIRacingEnhancements::Compete() {
  if (allAIRacers.size() < 2) return;
  if (timeSinceRaceStart < laneChangesAfter) {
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
    targetLaneOffset = ClampToLane(overtakeOffset * float(GetStableAvoidSide(SideOf(*other))));
  else if (!isSeekingSlipstream && !isDefending)
    targetLaneOffset = Lerp(targetLaneOffset, baseLanePreference, Clamp01(Time::delta));
}

// Blocks a car that is close behind.
void VKX_AIRacingEnhancements::Defend() {
  if (Time::now - lastDefendingCheckTime < double(DEFENDING_CHECK_INTERVAL)) return;
  lastDefendingCheckTime = Time::now;
  isDefending = false;
  if (!isLeading && !isAheadOfPlayer) return;

  float nearest = threatDistance;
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
  if (timeSinceRaceStart <= defendingAfter || !threat) return;
  isDefending = true;
  defendingTargetOffset = blockingFactor * SideOf(*threat);
  targetLaneOffset = ClampToLane(defendingTargetOffset);
}

void VKX_AIRacingEnhancements::ChangeLane() {
  if (std::abs(currentLaneOffset - targetLaneOffset) <= 0.01f) return;
  currentLaneOffset = Lerp(currentLaneOffset, targetLaneOffset, Clamp01(Time::delta * laneChangeSpeed));
  if (aiController) aiController->lateralLaneOffset = currentLaneOffset;
}
