#include "game/vehicles/ai/race/RacePace.h"

namespace {

constexpr float planShare = 0.95f;  // of the plan's speed that a rival of strength 1 drives

// On the day: shares of the race's time
constexpr float halfWayForm = 0.02f, goalForm = 0.028f;

// Seconds between him and the player
constexpr float clearGap = 0.4f, decides = 3;   // between two who are level; times a smaller gap
constexpr float ownGap = 1.5f;                  // up to here everybody drives for himself
constexpr float farGap = 0.2f;                  // share that is left of what lies beyond
constexpr float looksAhead = 4, launches = 12;  // metres; m/s that he may drive everywhere
constexpr float makesUp = 0.1f;                 // share of his speed for each second that he is late or early
constexpr float least = 0.8f, most = 1.12f;     // times his own speed

// A near thing is decided, a large gap drawn together.
float Settle(float gap) {
  const float size = std::abs(gap);
  const float wanted = std::min(size * decides, clearGap + (1 - clearGap / ownGap) * size);
  return std::copysign(size < ownGap ? wanted : ownGap + farGap * (size - ownGap), gap);
}

}  // namespace

void RacePace::Begin(CoursePlan course, float metres, float strength) {
  plan = std::move(course);
  length = std::max(metres, 1.f);
  slowness = 1 / (planShare * strength);
  const float whole = plan.SecondsTo(length) * slowness;
  formAtFirst = whole * Random::Range(-halfWayForm, halfWayForm);
  formInTheEnd = whole * Random::Range(-goalForm, goalForm);
  ownPlace = playersPlace = 0;
}

float RacePace::SecondsTo(float metres) const {
  const float done = Clamp01(metres / length);
  return plan.SecondsTo(metres) * slowness + formInTheEnd * done +
         formAtFirst * std::sin(done * std::numbers::pi_v<float>);
}

float RacePace::Speed(float seconds, vec3 here, vec3 player) {
  if (plan.Empty()) return INFINITY;
  ownPlace = plan.Follow(ownPlace, here);
  playersPlace = plan.Follow(playersPlace, player);
  const float players = SecondsTo(playersPlace);  // when he would have been there himself
  const float late = players - Settle(players - seconds) - SecondsTo(ownPlace);
  const float own = std::max(plan.SpeedReached(ownPlace + looksAhead), launches) / slowness;
  return own * glm::clamp(1 + makesUp * late, least, most);
}
