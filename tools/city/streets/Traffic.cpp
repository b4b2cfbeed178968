#include "tools/city/streets/Traffic.h"

#include "engine/assets/MeshBuilder.h"
#include "engine/base/Spline.h"
#include "game/driving/city/traffic/RoadPlan.h"
#include "tools/city/Furniture.h"
#include "tools/city/streets/Lanes.h"

using namespace engine;

namespace {

// Metres before the edge of a junction. `stopDistance` is that of the middle of the first car at a red light, so that
// its front stays behind the stop line, which road.glsl paints at 7.2.
constexpr float decisionDistance = 21, triggerDistance = 17, stopDistance = 9.4f;
static_assert(stopDistance < triggerDistance && triggerDistance < decisionDistance,
              "a car has to know whether it turns left when a light notices it");
constexpr float nodeSpacing = 24;         // metres
constexpr float nodeSpacingInBends = 15;  // metres

std::string LampsFor(const SignalPost& post) { return fmt::format("city/signal_{}", std::lround(post.arm * 10)); }

vec3 AlongGround(vec3 v) { return glm::normalize(vec3(v.x, 0, v.z)); }

// A lane whose positions are given in metres from the edge of the junction where it begins.
struct LaneLine {
  Spline line;
  vec3 startDirection, endDirection;
  float length;  // metres from the edge of one junction to the edge of the next

  explicit LaneLine(const Lane& lane) : line(lane.nodes) {
    startDirection = AlongGround(lane.nodes[1] - lane.nodes[0]);
    endDirection = AlongGround(lane.nodes.back() - lane.nodes[lane.nodes.size() - 2]);
    length = line.Length() + 2 * laneInset;
  }
  vec3 At(float fromEdge) const { return line.At(std::clamp(fromEdge - laneInset, 0.f, line.Length())); }
  // Where cars enter and leave the lane, at the edges of the junctions.
  vec3 Entered() const { return line.At(0) - startDirection * laneInset; }
  vec3 Left() const { return line.At(line.Length()) + endDirection * laneInset; }
  bool Straight() const { return glm::dot(startDirection, endDirection) > 0.999f; }
};

// Adds nodes up to the one where cars decide where to turn. In a short lane that is the first node.
void LayNodes(const LaneLine& lane, PlannedLane& plan) {
  // Metres before the edge. Cars that appear closer to it might miss the traffic light.
  constexpr float minSpawnDistance = 26;
  const float last = lane.length - decisionDistance, way = last - laneInset;
  plan.nodes = {lane.At(laneInset)};
  if (way > 2) {
    const int pieces = std::max(1, int(std::round(way / (lane.Straight() ? nodeSpacing : nodeSpacingInBends))));
    for (int i = 1; i <= pieces; ++i) plan.nodes.push_back(lane.At(laneInset + way * float(i) / float(pieces)));
  }
  plan.places = lane.length - laneInset > minSpawnDistance ? std::max(1, int(plan.nodes.size()) - 1) : 0;
}

// An extra node between the traffic light and the junction, for lanes that bend there. Without it, cars would cut
// across the pavement.
std::optional<vec3> NodeBeforeJunction(const LaneLine& lane) {
  constexpr float nodeDistance = 8;     // metres before the edge
  constexpr float maxDeviation = 0.7f;  // metres that a straight line may be beside the lane
  const vec3 from = lane.At(lane.length - decisionDistance), way = AlongGround(lane.Left() - from);
  const vec3 node = lane.At(lane.length - nodeDistance), there = node - from;
  if (std::abs(way.x * there.z - way.z * there.x) < maxDeviation) return std::nullopt;
  return node;
}

// Nodes on the curve from one lane into the next: two, or one for a short turn.
std::vector<vec3> ArcBetween(const LaneLine& from, const LaneLine& to) {
  constexpr float shortTurn = 7;  // metres; shorter turns have a single node
  const vec3 a = from.Left(), b = to.Entered();
  // The corner at which the two lanes would meet. Their heights are nearly the same.
  const float crossed = from.endDirection.x * to.startDirection.z - from.endDirection.z * to.startDirection.x;
  vec3 corner = (a + b) * 0.5f;
  if (std::abs(crossed) > 0.2f)
    corner =
        a + from.endDirection * (((b.x - a.x) * to.startDirection.z - (b.z - a.z) * to.startDirection.x) / crossed);
  const auto on = [&](float t) { return (1 - t) * (1 - t) * a + 2 * t * (1 - t) * corner + t * t * b; };
  if (glm::distance(a, b) < shortTurn) return {on(0.5f)};
  return {on(1 / 3.f), on(2 / 3.f)};
}

PlannedLight LightFor(const SignalPost& post, const std::vector<const LaneLine*>& lanes) {
  constexpr float deep = 3;     // metres; length of the trigger
  constexpr float carHalf = 1;  // metres; half the width of a car
  constexpr float high = 2;     // metres; height of the trigger
  const vec3 right(post.ahead.z, 0, -post.ahead.x);
  PlannedLight light;
  light.foot = post.foot;
  light.heading = glm::degrees(std::atan2(post.ahead.x, post.ahead.z));
  light.lamps = LampsFor(post);
  Bounds laneBounds;
  for (const LaneLine* lane : lanes) {
    const vec3 way = lane->At(lane->length - triggerDistance) - post.foot;
    laneBounds.Add({glm::dot(way, right), way.y, glm::dot(way, post.ahead)});
    light.line = glm::dot(post.foot - lane->At(lane->length - stopDistance), post.ahead);
  }
  light.triggerCentre = laneBounds.Centre() + vec3(0, high / 2, 0);
  light.trigger = laneBounds.Size() + vec3(2 * carHalf, high, deep);
  return light;
}

}  // namespace

std::vector<SignalPost> SignalsAt(const PlanLayout& layout, const StreetPiece& s) {
  if (s.west + s.east + s.south + s.north < 3) return {};
  // Metres from the kerb. The first position that isn't on a road is used, because corners are rounded and another
  // street may run there.
  constexpr float offKerb[] = {1.9f, 3.5f, 5, 7, 9};
  const float halfX = (s.x1 - s.x0) / 2, halfZ = (s.z1 - s.z0) / 2;
  const vec3 centre(s.Centre().x, layout.plan.ground + layout.plan.kerb, s.Centre().y);
  std::vector<SignalPost> posts;
  const auto post = [&](bool hasStreet, vec3 ahead) {
    if (!hasStreet) return;
    const vec3 right(ahead.z, 0, -ahead.x);
    const float beside = right.x != 0 ? halfX : halfZ, along = right.x != 0 ? halfZ : halfX;
    for (const float beyond : {offKerb[0], offKerb[1]})
      for (const float off : offKerb) {
        const vec3 foot = centre + right * (beside + off) + ahead * (along + beyond);
        if (layout.RoadHalfWidth({foot.x, foot.z}) > 0 || layout.DistanceToCurves({foot.x, foot.z}) < 0.5f) continue;
        posts.push_back({foot, ahead, beside * 0.62f + off - 0.7f});  // its end is above the approaching lanes
        return;
      }
    throw std::runtime_error(fmt::format("no room for a traffic light at {:.0f}, {:.0f}", centre.x, centre.z));
  };
  post(s.south, {0, 0, 1});
  post(s.north, {0, 0, -1});
  post(s.west, {1, 0, 0});
  post(s.east, {-1, 0, 0});
  return posts;
}

std::vector<StreetPiece> JunctionsWithSignals(const PlanLayout& layout) {
  std::vector<StreetPiece> junctions = layout.pieces;
  std::erase_if(junctions, [&](const StreetPiece& s) { return !s.junction || SignalsAt(layout, s).empty(); });
  return junctions;
}

Json PlanTraffic(const PlanLayout& layout, const std::vector<Lane>& lanes) {
  std::vector<LaneLine> lines;
  std::map<std::string, int> numbers;
  for (const Lane& lane : lanes) {
    numbers[lane.name] = int(lines.size());
    lines.emplace_back(lane);
  }

  std::vector<PlannedLane> plans(lanes.size());
  for (size_t i = 0; i < lanes.size(); ++i) {
    PlannedLane& plan = plans[i];
    LayNodes(lines[i], plan);
    const vec3 way = lanes[i].nodes.back() - lanes[i].nodes.front();
    // Whether the lane leads north or east. This always differs between the two directions of a curved street.
    plan.right = way.z + way.x * 0.99f > 0;
    for (const LaneTurn& next : lanes[i].next) {
      const int to = numbers.at(next.lane);
      if (next.turn == "ahead") {
        plan.ahead.push_back(to);
        continue;
      }
      std::vector<vec3> arc = ArcBetween(lines[i], lines[to]);
      if (const auto before = NodeBeforeJunction(lines[i])) arc.insert(arc.begin(), *before);
      plan.turns.push_back({to, next.turn == "left", arc});
    }
  }

  std::vector<PlannedJunction> junctions;
  for (const StreetPiece& junction : JunctionsWithSignals(layout)) {
    const std::vector<SignalPost> posts = SignalsAt(layout, junction);
    const vec2 middle = junction.Centre();
    const float half = std::max(junction.x1 - junction.x0, junction.z1 - junction.z0) / 2;  // of the wider street
    PlannedJunction planned;
    planned.position = {middle.x, layout.plan.ground, middle.y};
    planned.dual = posts.size() == 4;
    // Seconds. Pedestrians need more time for a wide street, but nobody should wait for much longer than half a minute.
    planned.walk = 9;
    planned.green = 8;
    if (half > StreetClass::avenue) {
      planned.walk = half > StreetClass::boulevard ? 18 : 14;
      planned.green = half > StreetClass::boulevard ? 6 : 7;
    }
    for (const SignalPost& post : posts) {
      std::vector<const LaneLine*> approaching;
      for (const LaneLine& lane : lines)
        if (junction.Holds({lane.Left().x, lane.Left().z}, 1) && glm::dot(lane.endDirection, post.ahead) > 0.7f)
          approaching.push_back(&lane);
      if (!approaching.empty()) planned.lights.push_back(LightFor(post, approaching));
    }
    junctions.push_back(planned);
  }
  return {{"lanes", ToJson(plans)}, {"junctions", ToJson(junctions)}};
}

std::map<std::string, MeshData> SignalLamps(const PlanLayout& layout, const SignAtlas& signs) {
  // In the order of LensOf().
  const std::pair<const char*, vec3> colours[] = {
      {"green", HexColour(0x3cff8a)}, {"yellow", HexColour(0xffb52e)}, {"red", HexColour(0xff3b30)}};
  std::map<std::string, MeshData> meshes;
  for (const StreetPiece& junction : JunctionsWithSignals(layout))
    for (const SignalPost& post : SignalsAt(layout, junction))
      for (int k = 0; k < 3; ++k) {
        MeshData& mesh = meshes[LampsFor(post) + "_" + colours[k].first];
        if (!mesh.parts.empty()) continue;
        MeshBuilder lit, glow;
        glow.data[0] = 3;  // only visible from one side, see StrengthOf() in FrameBlock.cpp
        for (const vec3 head : SignalHeads(post.arm)) {
          const vec3 at = LensOf(head, k, {0, 0, -1}) - vec3(0, 0, 0.02f);
          const SignRect& r = signs["glow"];
          lit.colour = colours[k].second;
          lit.data[0] = 150;  // how strongly it glows, of 255
          const vec3 right(0.135f, 0, 0), above(0, 0.135f, 0);
          lit.Quad(at - right - above, at + right - above, at + right + above, at - right + above, {0, 0, -1}, r.low,
                   {r.high.x, r.low.y}, r.high, {r.low.x, r.high.y});
          AddGlow(glow, at - vec3(0, 0, 0.1f), colours[k].second * colours[k].second, 0.42f, -1);
        }
        AddPart(mesh, lit, "sign");
        AddPart(mesh, glow, "lamp");
      }
  return meshes;
}
