#include "game/driving/vehicles/ai/VKX_AICarController.h"

// Computer drivers take each bend a little faster or slower than planned, and make a mistake in some of them.

namespace {

// A bend is a series of points that turn to the same side.
constexpr float slightTurn = 3;  // degrees at one point
constexpr float minBend = 25;    // degrees of a whole bend
constexpr float bendStep = 20;   // metres; points farther apart belong to two bends

// The `cornerSpeedMultiplier` of the calmest and the boldest archetype, and the fraction that they use of the speed
// which the tyres seem to allow. A fraction of 0.85 is fastest; from 0.9 on the car is carried off the road and loses
// more than it gains.
constexpr float calmest = 0.8f, boldest = 0.98f;
constexpr float calmFactor = 0.79f, boldFactor = 0.86f;

constexpr float variation = 0.03f;  // fraction by which a driver is faster or slower than planned

// After a mistake a driver is careful for a while. After a long time without one it gets careless.
constexpr double careful = 35;        // seconds after a mistake until the next one is possible
constexpr double carelessFrom = 100;  // seconds without one, after which the next becomes more likely
constexpr double carelessAt = 160;    // seconds without one, after which the next is certain
constexpr double firstMistake = 10;   // seconds after the start; a driver under pressure doesn't wait for it
constexpr double underPressure = 8;   // seconds from one mistake to the next

constexpr float fastestReaction = 0.05f, slowestReaction = 0.3f;  // reaction time at the start signal, in seconds

constexpr float tooFast = 1.06f;      // times the planned speed, when the driver brakes late
constexpr float beyondKerb = 1;       // metres beyond the usable road
constexpr double recoveryTime = 1.2;  // seconds after the bend until the driver heads back to its lane

// Everything that can go wrong in a bend: a mistake that isn't listed never happens. BendSpeedFactor and MistakeLane
// contain the effects.
using Mistake = VKX_AICarController::Mistake;
constexpr struct Blunder {
  Mistake kind;
  float lift;  // seconds off the throttle after the bend
} blunders[] = {{Mistake::Lifts, 0.5f}, {Mistake::RunsWide, 0.4f}, {Mistake::TouchesKerb, 0.3f}};
// With other cars near, EnterBend turns every mistake into this one, and LeaveBend looks it up in the list.
static_assert(blunders[0].kind == Mistake::Lifts);

}  // namespace

void VKX_AICarController::ResetMistakes() {
  mistake = Mistake::None;
  mistakes = respawns = 0;
  _bend = {};
  _bendVariation = 1;
  _lastMistake = Time::fixedNow - careful + firstMistake;
  _liftUntil = Time::fixedNow + double(Random::Range(fastestReaction, slowestReaction));
}

void VKX_AICarController::FindBends() {
  _bends.clear();
  for (int i = 0; i < int(_racePath.size()); ++i) {
    const vec3 before = GetPrevPathPoint(i), here = _racePath[i], after = GetNextPathPoint(i);
    const float right = glm::dot(RightOf(Flat(here - before)), Flat(after - here));
    const float turn = std::copysign(glm::degrees(ComputeDeflectionRad(before, here, after)), right);
    if (std::abs(turn) < slightTurn) continue;
    Bend* bend = _bends.empty() ? nullptr : &_bends.back();
    if (bend && bend->last == i - 1 && bend->turn * turn > 0 && HorizontalDist(before, here) < bendStep) {
      bend->last = i;
      bend->turn += turn;
    } else
      _bends.push_back({i, i, turn});
  }
  std::erase_if(_bends, [](const Bend& bend) { return std::abs(bend.turn) < minBend; });
}

// Called at the last point before the bend.
void VKX_AICarController::EnterBend(const Bend& bend) {
  _bend = bend;
  _bendVariation = Random::Range(1 - variation, 1 + variation);
  const double secondsSinceMistake = Time::fixedNow - _lastMistake;
  const float careless = Clamp01(float((secondsSinceMistake - carelessFrom) / (carelessAt - carelessFrom)));
  const bool fails = Random::Chance(std::max(archetype.mistakeProbability, careless)) || pressed;
  const Blunder& drawn = Random::OneOf(blunders);  // always drawn, so that the same seed gives the same race
  const double minInterval = pressed ? underPressure : careful;
  if (archetype.mistakeProbability <= 0 || secondsSinceMistake < minInterval || !fails) return;
  mistake = _alone ? drawn.kind : Mistake::Lifts;  // with cars near, only the mistake that harms nobody else
  _mistakeEnds = INFINITY;
  _lastMistake = Time::fixedNow;
  ++mistakes;
}

void VKX_AICarController::LeaveBend() {
  _bendVariation = 1;
  if (mistake == Mistake::None) return;
  _liftUntil = Time::fixedNow + double(std::ranges::find(blunders, mistake, &Blunder::kind)->lift);
  _mistakeEnds = Time::fixedNow + recoveryTime;
}

float VKX_AICarController::BendSpeedFactor() const {
  const float bold = (archetype.cornerSpeedMultiplier - calmest) / (boldest - calmest);
  return Lerp(calmFactor, boldFactor, bold) * _bendVariation * (mistake == Mistake::RunsWide ? tooFast : 1);
}

// The lane that a mistake leads to: the outside of the bend, or over the kerb on its inside. Without a mistake it is
// the driver's own lane. Also ends the mistake. That only happens while no car is beside the driver, so a mistake can
// last into the next bend.
float VKX_AICarController::MistakeLane(const Room& road, float lane) {
  if (Time::fixedNow > _mistakeEnds) mistake = Mistake::None;
  if (_pathIdx <= _bend.first) return lane;  // not in the bend yet
  const bool right = _bend.turn > 0;
  if (mistake == Mistake::RunsWide) return right ? road.left : road.right;
  if (mistake == Mistake::TouchesKerb && _mistakeEnds == INFINITY)
    return right ? road.right + beyondKerb : road.left - beyondKerb;
  return lane;
}

// Closes the throttle for a moment, at the start and after a mistake in a bend.
void VKX_AICarController::LiftOff() {
  if (Time::fixedNow < _liftUntil && carController->direction == 1) gasInput = 0;
}
