#include "tools/city/Traffic.h"

#include "engine/assets/MeshBuilder.h"
#include "engine/base/Spline.h"
#include "game/driving/city/traffic/RoadPlan.h"
#include "tools/city/Furniture.h"
#include "tools/city/Lanes.h"

using namespace engine;

namespace {

// Metres before the edge of a crossing. `stands` is the middle of the first car at a red light: its nose stays behind
// the stop line, which road.glsl paints at 7.2.
constexpr float chooses = 21, noticed = 17, stands = 9.4f;
static_assert(stands < noticed && noticed < chooses, "a car has to know whether it turns left when a light notices it");
constexpr float nodesApart = 24, apartInBends = 15;

std::string LampsFor(const SignalPost& post) { return fmt::format("city/signal_{}", std::lround(post.arm * 10)); }

vec3 AlongGround(vec3 v) { return glm::normalize(vec3(v.x, 0, v.z)); }

// A lane as a line that can be read by the metre, from edge to edge of its crossings.
struct LaneLine {
  Spline line;
  vec3 start, end;  // directions
  float length;     // from edge to edge

  explicit LaneLine(const Lane& lane) : line(lane.nodes) {
    start = AlongGround(lane.nodes[1] - lane.nodes[0]);
    end = AlongGround(lane.nodes.back() - lane.nodes[lane.nodes.size() - 2]);
    length = line.Length() + 2 * lanesBegin;
  }
  vec3 At(float fromEdge) const { return line.At(std::clamp(fromEdge - lanesBegin, 0.f, line.Length())); }
  vec3 Entered() const { return line.At(0) - start * lanesBegin; }
  vec3 Left() const { return line.At(line.Length()) + end * lanesBegin; }
  bool Straight() const { return glm::dot(start, end) > 0.999f; }
};

// Nodes up to the one where cars choose; in a short lane that is the first.
void LayNodes(const LaneLine& lane, PlannedLane& plan) {
  constexpr float clearOfLight = 26;  // metres before the edge: a car placed there still meets the light
  const float last = lane.length - chooses, way = last - lanesBegin;
  plan.nodes = {lane.At(lanesBegin)};
  if (way > 2) {
    const int pieces = std::max(1, int(std::round(way / (lane.Straight() ? nodesApart : apartInBends))));
    for (int i = 1; i <= pieces; ++i) plan.nodes.push_back(lane.At(lanesBegin + way * float(i) / float(pieces)));
  }
  plan.places = lane.length - lanesBegin > clearOfLight ? std::max(1, int(plan.nodes.size()) - 1) : 0;
}

// A node on the last metres of a lane, behind its light, where the way from the node at which cars choose straight to
// the crossing would lead over the pavement.
std::optional<vec3> BeforeCrossing(const LaneLine& lane) {
  constexpr float started = 8, kerbIsNear = 0.7f;  // metres: before the edge, and beside the lane
  const vec3 from = lane.At(lane.length - chooses), way = AlongGround(lane.Left() - from);
  const vec3 node = lane.At(lane.length - started), there = node - from;
  if (std::abs(way.x * there.z - way.z * there.x) < kerbIsNear) return std::nullopt;
  return node;
}

// Two nodes on the curve from one street into the other.
std::vector<vec3> ArcBetween(const LaneLine& from, const LaneLine& to) {
  constexpr float shortTurn = 7;  // metres, for a single node
  const vec3 a = from.Left(), b = to.Entered();
  // Where the two lanes would meet; their heights are nearly the same.
  const float crossed = from.end.x * to.start.z - from.end.z * to.start.x;
  vec3 corner = (a + b) * 0.5f;
  if (std::abs(crossed) > 0.2f)
    corner = a + from.end * (((b.x - a.x) * to.start.z - (b.z - a.z) * to.start.x) / crossed);
  const auto on = [&](float t) { return (1 - t) * (1 - t) * a + 2 * t * (1 - t) * corner + t * t * b; };
  if (glm::distance(a, b) < shortTurn) return {on(0.5f)};
  return {on(1 / 3.f), on(2 / 3.f)};
}

PlannedLight LightFor(const SignalPost& post, const std::vector<const LaneLine*>& lanes) {
  constexpr float deep = 3, carHalf = 1, high = 2;  // metres
  const vec3 right(post.ahead.z, 0, -post.ahead.x);
  PlannedLight light;
  light.foot = post.foot;
  light.heading = glm::degrees(std::atan2(post.ahead.x, post.ahead.z));
  light.lamps = LampsFor(post);
  Bounds over;
  for (const LaneLine* lane : lanes) {
    const vec3 way = lane->At(lane->length - noticed) - post.foot;
    over.Add({glm::dot(way, right), way.y, glm::dot(way, post.ahead)});
    light.line = glm::dot(post.foot - lane->At(lane->length - stands), post.ahead);
  }
  light.triggerCentre = over.Centre() + vec3(0, high / 2, 0);
  light.trigger = over.Size() + vec3(2 * carHalf, high, deep);
  return light;
}

}  // namespace

std::vector<SignalPost> SignalsAt(const PlanLayout& layout, const StreetPiece& s) {
  if (s.west + s.east + s.south + s.north < 3) return {};
  // Metres. The first will do that is not on a road: corners are round, and another street may run there.
  constexpr float offKerb[] = {1.9f, 3.5f, 5, 7, 9};
  const float halfX = (s.x1 - s.x0) / 2, halfZ = (s.z1 - s.z0) / 2;
  const vec3 centre(s.Centre().x, layout.plan.ground + layout.plan.kerb, s.Centre().y);
  std::vector<SignalPost> posts;
  const auto post = [&](bool anybodyComes, vec3 ahead) {
    if (!anybodyComes) return;
    const vec3 right(ahead.z, 0, -ahead.x);
    const float beside = right.x != 0 ? halfX : halfZ, along = right.x != 0 ? halfZ : halfX;
    for (const float off : offKerb) {
      const vec3 foot = centre + right * (beside + off) + ahead * (along + offKerb[0]);
      if (layout.RoadHalfWidth({foot.x, foot.z}) > 0 || layout.DistanceToCurves({foot.x, foot.z}) < 0.5f) continue;
      posts.push_back({foot, ahead, beside * 0.62f + off - 0.7f});  // its end hangs over the lanes of those who come
      return;
    }
  };
  post(s.south, {0, 0, 1});
  post(s.north, {0, 0, -1});
  post(s.west, {1, 0, 0});
  post(s.east, {-1, 0, 0});
  return posts;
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
    plan.right = way.z + way.x * 0.99f > 0;  // northbound and eastbound; never both lanes of a curved street
    for (const LaneTurn& next : lanes[i].next) {
      const int to = numbers.at(next.lane);
      if (next.turn == "ahead") {
        plan.ahead.push_back(to);
        continue;
      }
      std::vector<vec3> arc = ArcBetween(lines[i], lines[size_t(to)]);
      if (const auto before = BeforeCrossing(lines[i])) arc.insert(arc.begin(), *before);
      plan.turns.push_back({to, next.turn == "left", arc});
    }
  }

  // One for each crossing with lights, in the order of the pieces: PlanWalkways names them by their number.
  std::vector<PlannedJunction> junctions;
  for (const StreetPiece& crossing : layout.pieces) {
    const std::vector<SignalPost> posts = crossing.crossing ? SignalsAt(layout, crossing) : std::vector<SignalPost>();
    if (posts.empty()) continue;
    const vec2 middle = crossing.Centre();
    const float half = std::max(crossing.x1 - crossing.x0, crossing.z1 - crossing.z0) / 2;  // of the wider street
    PlannedJunction junction;
    junction.place = {middle.x, layout.plan.ground, middle.y};
    junction.dual = posts.size() == 4;
    // Seconds. People need time for a wide street; nobody may have to wait for much longer than half a minute.
    junction.walk = 9;
    junction.green = 8;
    if (half > StreetClass::avenue) {
      junction.walk = half > StreetClass::boulevard ? 18 : 14;
      junction.green = half > StreetClass::boulevard ? 6 : 7;
    }
    for (const SignalPost& post : posts) {
      std::vector<const LaneLine*> coming;
      for (const LaneLine& lane : lines)
        if (crossing.Holds({lane.Left().x, lane.Left().z}, 1) && glm::dot(lane.end, post.ahead) > 0.7f)
          coming.push_back(&lane);
      if (!coming.empty()) junction.lights.push_back(LightFor(post, coming));
    }
    junctions.push_back(junction);
  }
  return {{"lanes", ToJson(plans)}, {"junctions", ToJson(junctions)}};
}

std::map<std::string, MeshData> SignalLamps(const PlanLayout& layout, const SignAtlas& signs) {
  // In the order in which LensOf() counts the lenses.
  const std::pair<const char*, vec3> colours[] = {
      {"green", HexColour(0x3cff8a)}, {"yellow", HexColour(0xffb52e)}, {"red", HexColour(0xff3b30)}};
  std::map<std::string, MeshData> meshes;
  for (const StreetPiece& crossing : layout.pieces) {
    if (!crossing.crossing) continue;
    for (const SignalPost& post : SignalsAt(layout, crossing))
      for (int k = 0; k < 3; ++k) {
        MeshData& mesh = meshes[LampsFor(post) + "_" + colours[k].first];
        if (!mesh.parts.empty()) continue;
        MeshBuilder lit, glow;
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
  }
  return meshes;
}
