#include "tools/city/landscape/BallPitch.h"

#include "tools/city/CityMesh.h"
#include "tools/city/landscape/Parks.h"

using namespace engine;

namespace {

constexpr float halfLength = 22, halfWidth = 12;                    // metres
constexpr float halfGoal = 4, goalHeight = 3.2f, goalDepth = 2.4f;  // metres; large enough for a car
constexpr float ballRadius = 1.1f;                                  // ball_low.json has a collider of the same size

// A beach ball: six coloured slices and white caps.
MeshData BallMesh() {
  constexpr int slices = 24, rings = 12;
  constexpr uint32_t colours[] = {0xff4fa3, 0xfdf8ec, 0x28c7c0};
  MeshBuilder m;
  const auto at = [](int slice, int ring) {
    const float longitude = 2 * pi * float(slice) / slices, polarAngle = pi * float(ring) / rings;
    return vec3(std::sin(polarAngle) * std::cos(longitude), std::cos(polarAngle),
                std::sin(polarAngle) * std::sin(longitude));
  };
  for (int s = 0; s < slices; ++s)
    for (int r = 0; r < rings; ++r) {
      m.colour = HexColour(r == 0 || r == rings - 1 ? 0xfdf8ec : colours[s / 4 % 3]);
      const vec3 corners[] = {at(s, r), at(s + 1, r), at(s + 1, r + 1), at(s, r + 1)};
      uint32_t made[4];
      for (int i = 0; i < 4; ++i) made[i] = m.Add(corners[i] * ballRadius, corners[i]);
      const vec3 out = corners[0] + corners[2];
      if (r > 0) m.JoinFacing(made[0], made[1], made[2], out);
      if (r < rings - 1) m.JoinFacing(made[0], made[2], made[3], out);
    }
  MeshData mesh;
  AddPart(mesh, m, "prop");
  return mesh;
}

}  // namespace

BallPitch::BallPitch(const PlanLayout& layout) {
  for (const NamedPlace& place : layout.plan.places)
    if (place.tag == tag) {
      middle = {place.at.x, layout.plan.ground + Parks::lawnAbove, place.at.y};
      angle = place.at.z;
    }
  if (middle == vec3(0)) throw std::runtime_error("the plan has no place for the ball");
  along = FromEuler({0, angle, 0}) * along;
  across = FromEuler({0, angle, 0}) * across;
}

vec3 BallPitch::On(float right, float ahead, float above) const {
  return middle + across * right + along * ahead + up * above;
}

// Four circles are enough to cover the lawn between the lines. A much longer pitch would need more.
std::vector<vec3> BallPitch::ReservedCircles() const {
  std::vector<vec3> spots;
  for (const float ahead : {-1.f, -0.33f, 0.33f, 1.f}) {
    const vec3 spot = On(0, ahead * (halfLength - halfWidth / 2));
    spots.push_back({spot.x, spot.z, halfWidth + 2});
  }
  return spots;
}

void BallPitch::Build(CityMesh& mesh, Solids& solids) const {
  MeshBuilder& paint = mesh.At(middle, Surface::Pave);
  paint.colour = HexColour(0xf4f4f0);
  const auto line = [&](vec2 from, vec2 to) {
    constexpr float half = 0.12f, above = 0.03f;
    const vec2 out = glm::abs(glm::normalize(to - from));
    const vec2 aside = vec2(out.y, out.x) * half;
    const auto corner = [&](vec2 p) { return On(p.x, p.y, above); };
    paint.Quad(corner(from - aside), corner(from + aside), corner(to + aside), corner(to - aside), up, {unpaved, 0},
               {unpaved, 0}, {unpaved, 0}, {unpaved, 0});
  };
  for (const float side : {-1.f, 1.f}) {
    line({side * halfWidth, -halfLength}, {side * halfWidth, halfLength});
    line({-halfWidth, side * halfLength}, {halfWidth, side * halfLength});
  }
  line({-halfWidth, 0}, {halfWidth, 0});

  MeshBuilder& m = mesh.At(middle, Surface::Solid);
  const auto bar = [&](vec3 from, vec3 to, float radius) {
    m.Tube(On(from.x, from.z, from.y), On(to.x, to.z, to.y), radius, radius, radius > 0.05f ? 8 : 4, true, true);
  };
  const auto solid = [&](float right, float ahead, vec3 size) {
    solids.boxes.push_back({"Post_", "Default", On(right, ahead, size.y / 2), size, angle});
  };
  for (const float end : {-1.f, 1.f}) {
    const float front = end * halfLength, back = end * (halfLength + goalDepth);
    m.colour = HexColour(0xff4fa3);
    bar({-halfGoal, goalHeight, front}, {halfGoal, goalHeight, front}, 0.14f);
    for (const float side : {-halfGoal, halfGoal}) {
      bar({side, 0, front}, {side, goalHeight, front}, 0.14f);
      solid(side, front, {0.3f, goalHeight, 0.3f});
    }
    m.colour = HexColour(0xf4f4f0);
    for (float x = -halfGoal; x <= halfGoal; x += 0.8f) {
      bar({x, 0, back}, {x, goalHeight, back}, 0.025f);
      bar({x, goalHeight, front}, {x, goalHeight, back}, 0.025f);
    }
    for (float y = 0.8f; y <= goalHeight; y += 0.8f) bar({-halfGoal, y, back}, {halfGoal, y, back}, 0.025f);
    for (const float side : {-halfGoal, halfGoal})
      for (float y = 0.8f; y < goalHeight; y += 0.8f) bar({side, y, front}, {side, y, back}, 0.025f);
    solid(0, back, {2 * halfGoal, goalHeight, 0.25f});
  }
}

Json BallPitch::Parts(const Objects& objects) const {
  objects.Level("city/ball", BallMesh());
  const std::string here = "InGameObjects/BallPitch/";
  Json parts = Json::array();
  parts.push_back({{"name", "BallSpawnPoint"}, {"tag", tag}, {"position", Objects::Numbers(middle + up * 2.f)}});
  for (const float end : {-1.f, 1.f}) {
    const std::string name = end < 0 ? "Goal_1" : "Goal_2";
    Json fireworks = Json::array(), goal{{"goalFireworksCenter", here + name + "/Centre"},
                                         {"goalFireworksLeft", here + name + "/Left"},
                                         {"goalFireworksRight", here + name + "/Right"}};
    for (const auto& [childName, right] : {std::pair("Centre", 0.f), {"Left", -halfGoal}, {"Right", halfGoal}})
      fireworks.push_back({{"name", childName},
                           {"from", "InGameAssets/Effects/GoalFireworks"},
                           {"active", false},
                           {"position", {right, goalHeight, 0}}});
    // One sound for all three. It is only heard nearby, since other players in the city may score, too.
    fireworks[0]["with"]["SoundSource"] = {{"clip", "/reward"}, {"playOnStart", true}, {"near", 15}, {"far", 80}};
    parts.push_back({{"name", name},
                     {"position", Objects::Numbers(On(0, end * (halfLength + goalDepth / 2)))},
                     {"angles", {0, angle, 0}},
                     {"with",
                      {{"Goal", goal},
                       {"BoxCollider",
                        {{"isTrigger", true},
                         {"size", {2 * halfGoal - 1, goalHeight, 0.5f}},
                         {"centre", {0, goalHeight / 2, 0}}}}}},
                     {"children", fireworks}});
  }
  return {{"name", "BallPitch"}, {"children", parts}};
}
