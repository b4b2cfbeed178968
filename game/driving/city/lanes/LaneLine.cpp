// Turns a route along the lanes into the line that a car drives.
#include <ranges>

#include "game/driving/city/lanes/GroundPlane.h"
#include "game/driving/city/lanes/LaneNetwork.h"

using namespace ground;

namespace {

constexpr float pointSpacing = 4;  // metres
constexpr float joinLength = 22;   // metres over which the line merges from the car into its lane
// Metres over which the line leaves its lane for the goal. Short, because cars are parked at the kerb.
constexpr float exitLength = 7;

// Adds a curve from one lane, in the direction `out`, to another, in the direction `in`. For `reach` see ReachOf().
void AddBend(std::vector<vec3>& line, vec3 from, vec3 out, vec3 to, vec3 in, float reach) {
  const float length = glm::distance(from, to) + reach;
  const int pieces = std::max(2, int(length / 2));
  for (int i = 1; i < pieces; ++i)
    line.push_back(CubicBezier(from, from + out * reach, to - in * reach, to, float(i) / float(pieces)));
}

// Adds a U-turn near `target`, wide enough for a car. Returns false if there is no room for it on the street.
bool AddUTurn(std::vector<vec3>& line, vec3 from, vec3 out, vec3 to, vec3 target) {
  constexpr float radius = 4.5f, beforeTarget = 0.5f, maxOffMesh = 1;  // metres
  constexpr int pieces = 7;
  const vec3 right(out.z, 0, -out.x), streetCentre = (from + to) * 0.5f;
  const float ahead = std::max(FlatDot(target - streetCentre, out) - beforeTarget, radius);
  const vec3 circleCentre = streetCentre + out * ahead;
  std::vector<vec3> circle;
  for (int i = 0; i <= pieces; ++i) {
    const float angle = glm::pi<float>() * float(i) / pieces;
    circle.push_back(circleCentre + radius * (right * std::cos(angle) + out * std::sin(angle)));
    if (!Navigation::Nearest(circle.back(), maxOffMesh)) return false;
  }
  const float reach = glm::distance(from, circle.front()) / 2;
  AddBend(line, from, out, circle.front(), out, reach);
  line.insert(line.end(), circle.begin(), circle.end());
  AddBend(line, circle.back(), -out, to, -out, reach);
  return true;
}

// How far the control points of a bend are from its ends, so that the curve is close to a circular arc.
float ReachOf(vec3 from, vec3 out, vec3 to, vec3 in) {
  constexpr float uTurnBelow = -0.7f;  // cosine
  const float distance = glm::distance(from, to), cosine = FlatDot(out, in);
  if (cosine < uTurnBelow) return 11;  // metres; around the centre of the junction
  const float angle = std::acos(glm::clamp(cosine, -1.f, 1.f));
  return angle < 0.05f ? distance / 3 : distance * (2.f / 3) * std::tan(angle / 4) / std::sin(angle / 2);
}

float BlendLength(std::span<const vec3> piece, float wanted) {
  return std::max(std::min(LengthOf(piece), wanted), 0.1f);
}

// Moves the first of these points to `target`, and the following ones less and less, up to `within` metres from it.
void MoveStartTo(vec3 target, auto&& points, float within) {
  const vec3 shift = target - *points.begin();
  vec3 previous = *points.begin();
  float metres = 0;
  for (vec3& point : points) {
    metres += glm::distance(point, previous);
    previous = point;
    point += shift * (1 - glm::smoothstep(0.f, within, metres));
  }
}

}  // namespace

std::vector<vec3> LaneNetwork::Draw(const std::vector<Leg>& legs, vec3 car, vec3 heading, vec3 goal, const Place& start,
                                    const Place& end) const {
  std::vector<vec3> line;
  const Way& first = ways[legs.front().way];
  if (start.junction) {
    line.push_back(car);
    AddBend(line, car, heading, first.At(0), first.Direction(0), glm::distance(car, first.At(0)) / 3);
  }
  int lane = start.junction ? 0 : first.NearestLane(legs.front().from, car);
  size_t firstLegPoints = 0;
  for (size_t i = 0; i < legs.size(); ++i) {
    const bool isLast = i + 1 == legs.size();
    const Link turn = isLast ? Link{legs[i].way, lane, 0} : ChooseTurn(legs[i + 1].way, legs[i].way, lane);
    AddLeg(line, legs[i], lane, turn.lane);
    if (i == 0) firstLegPoints = line.size();
    if (!isLast) AddTurn(line, legs[i], legs[i + 1], turn);
    lane = turn.nextLane;
  }

  if (!start.junction) {
    const auto piece = std::span(line).first(firstLegPoints);
    MoveStartTo(car, piece, BlendLength(piece, joinLength));
  }
  if (end.junction) {
    line.push_back(goal);
  } else {
    // `piece` has as many points as AddLeg() has added for the last leg, or one fewer if the leg is shorter than
    // `pointSpacing`.
    const auto piece = std::span(line).last(std::min(line.size(), size_t(Metres(legs.back()) / pointSpacing) + 1));
    MoveStartTo(goal, piece | std::views::reverse, BlendLength(piece, exitLength));
  }
  return line;
}

// Finds the turn that needs the fewest lane changes before it.
LaneNetwork::Link LaneNetwork::ChooseTurn(size_t next, size_t way, int lane) const {
  if (ways[way].opposite == next) return {next, 0, 0};  // a U-turn between the innermost lanes
  Link best{next, lane, 0};
  int fewest = std::numeric_limits<int>::max();
  for (const Link& link : ways[way].links)
    if (const int changes = std::abs(link.lane - lane); link.way == next && changes < fewest) {
      fewest = changes;
      best = link;
    }
  return best;
}

// Follows a street, and changes to the lane in which the car leaves it. Draw() relies on the number of points.
void LaneNetwork::AddLeg(std::vector<vec3>& line, const Leg& leg, int lane, int exitLane) const {
  const Way& way = ways[leg.way];
  const int pieces = std::max(1, int(Metres(leg) / pointSpacing));
  for (int k = 0; k <= pieces; ++k) {
    const float progress = float(k) / float(pieces), fraction = Lerp(leg.from, leg.to, progress);
    line.push_back(Lerp(way.At(fraction, lane), way.At(fraction, exitLane), glm::smoothstep(0.1f, 0.6f, progress)));
  }
}

void LaneNetwork::AddTurn(std::vector<vec3>& line, const Leg& leg, const Leg& onto, const Link& turn) const {
  const Way &way = ways[leg.way], &next = ways[onto.way];
  const vec3 from = line.back(), out = way.Direction(leg.to, turn.lane);
  const vec3 to = next.At(onto.from, turn.nextLane), in = next.Direction(onto.from, turn.nextLane);
  // A leg that ends early leads to a closed junction, and the car turns before that.
  const vec3 turnsAt = leg.to < 1 ? way.At(1) - out * uTurnCentre : junctions[way.endJunction];
  const bool isUTurn = way.opposite == onto.way;
  if (isUTurn && AddUTurn(line, from, out, to, turnsAt)) return;
  AddBend(line, from, out, to, in, ReachOf(from, out, to, in));
}
