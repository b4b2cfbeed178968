#include "game/driving/vehicles/ai/VKX_AICarController.h"

// A computer driver takes each bend a little faster or slower than he means to, and in some he makes a mistake.

namespace {

// A bend is a row of points that turn to one side.
constexpr float slightTurn = 3, leastBend = 25;  // degrees at one point; of a whole bend
constexpr float bendStep = 20;                   // metres: points farther apart belong to two bends

// Share of the speed that his tyres seem to allow. At 0.85 he is fastest; from 0.9 on he is carried out of the road,
// and loses more than he gains. The archetypes lie in between.
constexpr float calmest = 0.8f, boldest = 0.98f;  // as archetypes count it
constexpr float calmShare = 0.79f, boldShare = 0.86f;

constexpr float ofTheDay = 0.03f;  // share by which he is faster or slower than he means to be

// After a mistake a driver is careful for a while; after a long time without one he gets careless.
constexpr double careful = 35, carelessFrom = 100, carelessAt = 160;  // seconds
constexpr double firstMistake = 10;                                   // seconds after the start, at the earliest
constexpr double underPressure = 8;                                   // seconds from one to the next

constexpr float quickest = 0.05f, slowest = 0.3f;  // seconds until he reacts to the start signal

constexpr float tooFast = 1.06f;         // times the speed that was meant, when he brakes late
constexpr float overKerb = 1;            // metres beyond the road that he means to use
constexpr double collectsHimself = 1.2;  // seconds after the bend until he is back in his lane

// All that can go wrong in a bend, and what is not in this list never happens. BendShare and MistakeLane hold the
// effects.
using Mistake = VKX_AICarController::Mistake;
constexpr struct Blunder {
  Mistake kind;
  float lift;  // seconds off the gas behind the bend
} blunders[] = {{Mistake::Lifts, 0.5f}, {Mistake::RunsWide, 0.4f}, {Mistake::TouchesKerb, 0.3f}};
// With cars near, each of them becomes this one, and LeaveBend looks for it in the list.
static_assert(blunders[0].kind == Mistake::Lifts);

}  // namespace

void VKX_AICarController::BeginAfresh() {
  mistake = Mistake::None;
  mistakes = returns = 0;
  _bend = {};
  _form = 1;
  _lastMistake = Time::fixedNow - careful + firstMistake;
  _liftsUntil = Time::fixedNow + double(Random::Range(quickest, slowest));
}

void VKX_AICarController::FindBends() {
  _bends.clear();
  for (int i = 0; i < int(_racePath.size()); ++i) {
    const vec3 before = GetPrevPathPoint(i), here = _racePath[size_t(i)], after = GetNextPathPoint(i);
    const float right = glm::dot(RightOf(Flat(here - before)), Flat(after - here));
    const float turn = std::copysign(glm::degrees(ComputeDeflectionRad(before, here, after)), right);
    if (std::abs(turn) < slightTurn) continue;
    Bend* last = _bends.empty() ? nullptr : &_bends.back();
    if (last && last->last == i - 1 && last->turn * turn > 0 && HorizontalDist(before, here) < bendStep) {
      last->last = i;
      last->turn += turn;
    } else
      _bends.push_back({i, i, turn});
  }
  std::erase_if(_bends, [](const Bend& bend) { return std::abs(bend.turn) < leastBend; });
}

// At the last point before the bend.
void VKX_AICarController::MeetBend(const Bend& bend) {
  _bend = bend;
  _form = Random::Range(1 - ofTheDay, 1 + ofTheDay);
  const double since = Time::fixedNow - _lastMistake;
  const float careless = Clamp01(float((since - carelessFrom) / (carelessAt - carelessFrom)));
  const bool fails = Random::Chance(std::max(archetype.mistakeProbability, careless));
  const Blunder& drawn = Random::OneOf(blunders);  // in any case, or the same seed would give another race
  if (archetype.mistakeProbability <= 0 || since < (pressed ? underPressure : careful) || !(fails || pressed)) return;
  mistake = _alone ? drawn.kind : Mistake::Lifts;  // with cars near, only the mistake that harms nobody else
  _mistakeEnds = INFINITY;
  _lastMistake = Time::fixedNow;
  ++mistakes;
}

void VKX_AICarController::LeaveBend() {
  _form = 1;
  if (mistake == Mistake::None) return;
  _liftsUntil = Time::fixedNow + double(std::ranges::find(blunders, mistake, &Blunder::kind)->lift);
  _mistakeEnds = Time::fixedNow + collectsHimself;
}

float VKX_AICarController::BendShare() const {
  const float bold = (archetype.cornerSpeedMultiplier - calmest) / (boldest - calmest);
  return Lerp(calmShare, boldShare, bold) * _form * (mistake == Mistake::RunsWide ? tooFast : 1);
}

// Where a mistake carries him: to the outside of the bend, or over the kerb on its inside. Without one it is his own
// lane. This is only asked while nobody is beside him; until then a mistake lasts, even into the next bend.
float VKX_AICarController::MistakeLane(const Room& road, float lane) {
  if (Time::fixedNow > _mistakeEnds) mistake = Mistake::None;
  if (_pathIdx <= _bend.first) return lane;
  const bool right = _bend.turn > 0;
  if (mistake == Mistake::RunsWide) return right ? road.left : road.right;
  if (mistake == Mistake::TouchesKerb && _mistakeEnds == INFINITY)
    return right ? road.right + overKerb : road.left - overKerb;
  return lane;
}

// What he does at the start and behind a bend: his foot stays off the gas for a moment.
void VKX_AICarController::Hesitate() {
  if (Time::fixedNow < _liftsUntil && carController->direction == 1) gasInput = 0;
}
