// Long jumps: a bridge whose middle part is missing, with a ramp in front of the gap.
#include "game/driving/player/missions/JumpGrades.h"
#include "tools/city/stunts/Stunts.h"

using namespace engine;

namespace {

constexpr float gap = 29;             // metres from the end of the ramp to the other side
constexpr float landingLength = 130;  // metres; length of the bridge on the other side
constexpr float rampDown = 26;        // metres over which the road then comes down to the ground
constexpr int poolCourse = 2;         // number of the course with water in the gap

// The positions of the gates in metres from the end of the ramp, found by driving. A car that enters the ramp at 90 +
// 12k km/h drives through gate k first. A car in the next speed class just clears it.
constexpr float gates[] = {35.3f, 43.4f, 52.1f, 60.6f, 72.6f, 84.5f, 97, 109.5f, 122};
constexpr int gateCount = int(std::size(gates));

}  // namespace

// An inflatable pool between both halves of the bridge, `from` and `to` metres from the foot of the ramp. Shark fins
// stick out of the water.
void Stunts::Pool(const Axis& axis, MeshBuilder& rubber, float from, float to) {
  constexpr float aside = half + 0.8f, level = 0.75f, thick = 0.42f;  // metres
  MeshBuilder water;
  water.colour = vec3(1);
  water.Quad(axis.At(-aside, level, from), axis.At(aside, level, from), axis.At(aside, level, to),
             axis.At(-aside, level, to), up);
  const vec2 corners[] = {{-aside, from}, {aside, from}, {aside, to}, {-aside, to}, {-aside, from}};
  const std::pair<float, uint32_t> rings[] = {{thick, 0xff5fa2}, {thick * 2.6f, 0xf7f3ea}};  // height, colour
  for (const auto& [height, colour] : rings)
    for (int i = 0; i < 4; ++i) {
      rubber.colour = HexColour(colour);
      rubber.Tube(axis.At(corners[i].x, height, corners[i].y), axis.At(corners[i + 1].x, height, corners[i + 1].y),
                  thick, thick, 8);
    }
  rubber.colour = HexColour(0x4a5a6e);
  for (const vec2 fin : {vec2(-3.1f, 0.3f), {2.4f, 0.45f}, {-0.6f, 0.72f}}) {
    const vec3 tail = axis.At(fin.x, level, glm::mix(from, to, fin.y)), nose = tail - axis.ahead * 1.5f,
               tip = tail + up * 1.2f + axis.ahead * 0.25f;
    rubber.Triangle(tail, nose, tip, axis.right);
    rubber.Triangle(tail, nose, tip, -axis.right);
  }
  MeshData pool;
  AddPart(pool, water, "water");
  children.push_back(Objects::MeshObject("Pool", Level("pool", pool)));
}

void Stunts::BrokenBridge() {
  const TrackData& track = course.track;
  const Axis axis = FromRamp();
  BridgeParts parts;
  const vec2 lip = Ramp(axis, parts.surface, {{5, 3}, {5, 6}, {5, 9}, {9, 12}});  // another ramp needs other `gates`
  const float height = lip.y, begins = lip.x + gap, ends = begins + landingLength;
  Carriageway(axis, parts.surface, "Ramp", {begins, height}, {ends, height});
  Carriageway(axis, parts.surface, "Ramp", {ends, height}, {ends + rampDown, 0});
  LandingStrip(axis, parts, lip, begins, ends);
  for (const float side : {-1.f, 1.f})
    for (float x = half + 0.6f; x < track.startHalfWidth + 6; x += 3) {  // closes the road beside the ramp
      parts.boards.colour = vec3(1);
      furniture.Board(parts.boards, "closed", axis.At(side * (x + 1.4f), 0.9f, 0), axis.right * 1.4f, up * 0.3f,
                      -axis.ahead, 0.4f);
    }
  static_assert(std::size(jumpGrades) == gateCount);
  for (int k = 1; k <= gateCount; ++k) DistanceGate(axis, parts, k, {0, height, lip.x + gates[k - 1]}, ends + rampDown);
  if (track.number == poolCourse) Pool(axis, parts.steelwork, lip.x + 2, begins - 2);

  // Triggers for cars that miss the ramp, and for cars that fall short.
  constexpr float aside = 16;
  for (const float x : {-half - 0.5f - aside, half + 0.5f}) {
    Detector(axis, "CarOffJumpDetector", {x, 0, 2}, {aside, 3, lip.x - 3});
    Detector(axis, "CarFallingDetector", {x, 0, begins}, {aside, 2, landingLength});
  }
  Detector(axis, "CarFallingDetector", {-aside - half, 0, lip.x + 4}, {2 * (aside + half), 1.6f, gap - 5});

  MeshData bridge;
  AddPart(bridge, parts.surface, "solid");
  AddPart(bridge, parts.steelwork, "prop");
  AddPart(bridge, parts.boards, "sign");
  children.push_back(Objects::MeshObject("Bridge", Level(fmt::format("broken_bridge_{}", track.number), bridge)));
}

// The bridge on the other side, from `begins` to `ends` metres: pillars, rails, and broken ends, which show from far
// away that a part is missing.
void Stunts::LandingStrip(const Axis& axis, BridgeParts& parts, vec2 lip, float begins, float ends) {
  const float height = lip.y;
  const vec3 ahead = axis.ahead, right = axis.right;
  const auto at = [&](float x, float y, float z) { return axis.At(x, y, z); };
  MeshBuilder &surface = parts.surface, &steelwork = parts.steelwork, &boards = parts.boards;
  for (float z = begins + 1; z < ends; z += 12)
    for (const float side : {-1.f, 1.f}) {
      steelwork.colour = HexColour(0x9a958c);
      steelwork.Tube(at(side * (half - 1), 0, z), at(side * (half - 1), height - 0.7f, z), 0.45f, 0.45f, 8);
    }
  for (const float side : {-1.f, 1.f}) {
    const float x = side * (half + 0.15f);
    for (float z = begins; z < ends; z += 4)
      furniture.Board(boards, "closed", at(side * (half - 0.02f), height + 0.5f, z + 2), ahead * 1.96f * side,
                      up * 0.3f, -right * side, 0.3f);
    solids.boxes.push_back({"Fence_",
                            "Obstacles",
                            at(x, height / 2, (begins + ends) / 2),
                            {0.3f, height + 2.4f, landingLength},
                            axis.yaw});
    for (const float z : {lip.x + 0.3f, begins - 0.3f}) {  // steel bars at the broken ends
      steelwork.colour = HexColour(0x8a4a2c);
      for (int k = 0; k < 5; ++k) {
        const float beside = side * (0.6f + float(k) * 1.2f), barLength = 0.6f + 0.5f * float((k * 7) % 3);
        steelwork.Tube(at(beside, height - 0.35f, z),
                       at(beside, height - 0.5f, z + (z < begins - 1 ? barLength : -barLength)), 0.05f, 0.04f, 4);
      }
    }
  }
  surface.colour = HexColour(0xa7a196);  // the front edge, so that players see what they have to clear
  surface.Quad(at(-half, height, begins), at(half, height, begins), at(half, height - 0.8f, begins),
               at(-half, height - 0.8f, begins), -ahead);
  furniture.Board(boards, "closed", at(0, height - 0.4f, begins - 0.03f), right * half, up * 0.35f, -ahead, 0.5f);
}

// Gates are low, because cars must not trigger them in the air. The last one is high and long, because beyond it the
// distance no longer matters.
void Stunts::DistanceGate(const Axis& axis, BridgeParts& parts, int k, vec3 position, float roadEnd) {
  const float height = position.y, z = position.z;
  const vec3 ahead = axis.ahead, right = axis.right;
  const auto at = [&](float x, float y, float z) { return axis.At(x, y, z); };
  const vec2 gateSize = k < gateCount ? vec2(0.7f, 1) : vec2(12, roadEnd - z);  // metres; height and length
  children.push_back(Placed(fmt::format("Gate_{}", k), at(0, height, z), axis.yaw,
                            {{"Gate", {{"Value", k}}},
                             {"BoxCollider",
                              {{"isTrigger", true},
                               {"size", {2 * half, gateSize.x, gateSize.y}},
                               {"centre", {0, gateSize.x / 2, (gateSize.y - 1) / 2}}}}}));
  parts.surface.colour = glm::mix(HexColour(0xffb52e), HexColour(0x3cff8a), float(k - 1) / (gateCount - 1));
  parts.surface.Quad(at(-half, height + 0.03f, z - 0.25f), at(half, height + 0.03f, z - 0.25f),
                     at(half, height + 0.03f, z + 0.25f), at(-half, height + 0.03f, z + 0.25f), up);
  parts.boards.colour = vec3(1);
  const std::string grade = std::string("grade ") + jumpGrades[k - 1];
  furniture.Board(parts.boards, grade, at(0, height + 0.035f, z - 2.6f), right * 1.6f, ahead * 1.9f, up, 0.3f);
  for (const float side : {-1.f, 1.f}) {
    const float x = side * (half + 1.1f);
    parts.steelwork.colour = HexColour(0x39414d);
    parts.steelwork.Tube(at(x, 0, z), at(x, height + 3.6f, z), 0.09f, 0.09f, 5);
    furniture.Board(parts.boards, grade, at(x, height + 2.7f, z - 0.12f), right * 0.9f, up * 0.9f, -ahead, 0.9f);
  }
}
