// The course of a "FloorJump" mission: a ramp, and a building that is open at the front. The faster a car jumps, the
// higher the floor on which it lands.
#include "game/driving/player/missions/JumpGrades.h"
#include "tools/city/stunts/Stunts.h"

using namespace engine;

namespace {

// The front edges of the floors: metres ahead of the end of the ramp, and above it, found by driving. A car reaches the
// first floor if it enters the ramp at 102 km/h, and each further floor takes 12 km/h more. The test
// ReachedFloorDependsOnSpeed tries all of them.
constexpr vec2 frontEdges[] = {{44, 7.1f}, {54, 9.2f},  {59, 11.4f}, {62, 13.8f}, {68, 16},
                               {78, 19},   {90, 22.6f}, {101, 26},   {115, 29.8f}};
constexpr int floors = int(std::size(frontEdges));
constexpr float floorDepth = 75;      // metres from the last front edge to the back wall
constexpr float lineDistance = 45;    // metres from the last front edge to the finish line
constexpr float topFloorHeight = 17;  // metres; the fastest cars come in just below its ceiling

}  // namespace

void Stunts::FloorTower() {
  static_assert(std::size(jumpGrades) == floors);
  const Axis axis = FromRamp();
  MeshBuilder surface, steelwork, boards;
  boards.colour = vec3(1);
  // The upper end of the ramp: metres ahead of its foot, and above it.
  const vec2 lip =
      Ramp(axis, surface, {{5, 3}, {5, 6}, {5, 9}, {5, 12}, {5, 15}, {5, 18}, {5, 21}, {5, 24}, {5, 27}, {6, 30}});
  const float back = lip.x + frontEdges[floors - 1].x + floorDepth, finishLine = back - floorDepth + lineDistance,
              roof = lip.y + frontEdges[floors - 1].y + topFloorHeight;

  for (int k = 0; k < floors; ++k) {
    const float z = lip.x + frontEdges[k].x, y = lip.y + frontEdges[k].y;
    const float ceiling = k + 1 < floors ? lip.y + frontEdges[k + 1].y : roof;
    Carriageway(axis, surface, "TownFloor", {z, y}, {back, y});
    surface.colour = HexColour(0xa9b4c6);  // the ceiling of the floor below
    surface.Quad(axis.At(-half, y - 0.4f, z), axis.At(half, y - 0.4f, z), axis.At(half, y - 0.4f, back),
                 axis.At(-half, y - 0.4f, back), -up);
    const float height = ceiling - y - 0.6f;  // up to the ceiling, because a car that is still in the air counts, too
    const auto trigger = [&](const char* name, float distance, Json with) {
      with["BoxCollider"] = {{"isTrigger", true}, {"size", {2 * half, height, 2}}};
      children.push_back(Placed(fmt::format("{}_{}", name, k + 1), axis.At(0, y + 0.2f + height / 2, distance),
                                axis.yaw, std::move(with)));
    };
    trigger("Gate", finishLine - 8, {{"Gate", {{"Value", k + 1}}}});
    trigger("Way out", finishLine, {{"GoalLine", {{"stripeWidth", 2 * half}}}});

    // What players see: the edge of the floor in its own colour, and its grade beside it.
    const vec3 colour = glm::mix(HexColour(0xffb52e), HexColour(0x3cff8a), float(k) / (floors - 1));
    surface.colour = colour;
    surface.Quad(axis.At(-half, y, z), axis.At(half, y, z), axis.At(half, y - 0.4f, z), axis.At(-half, y - 0.4f, z),
                 -axis.ahead);
    const std::string grade = std::string("grade ") + jumpGrades[k];
    for (const float side : {-1.f, 1.f}) {
      const float x = side * (half + 0.25f);
      furniture.Board(boards, grade, axis.At(side * (half + 1.2f), y + 1, z), axis.right * 0.9f, up * 0.9f, -axis.ahead,
                      0.9f);
      steelwork.colour = HexColour(0x2d343f);
      for (float post = z; post <= back; post += 14)
        steelwork.Tube(axis.At(x, k ? y : 0, post), axis.At(x, ceiling, post), 0.16f, 0.16f, 5);
      steelwork.colour = HexColour(0x19a7a0);  // a rail that keeps cars from falling off the side
      steelwork.Tube(axis.At(x, y + 0.9f, z), axis.At(x, y + 0.9f, back), 0.08f, 0.08f, 4);
      solids.boxes.push_back(
          {"Fence_", "Obstacles", axis.At(x, y + 0.6f, (z + back) / 2), {0.3f, 1.2f, back - z}, axis.yaw});
    }
  }

  // The back wall, the roof, and triggers for cars that miss the tower.
  solids.boxes.push_back(
      {"Building_", "Building", axis.At(0, roof / 2 - 2, back + 0.5f), {2 * half + 1, roof + 4, 1}, axis.yaw});
  surface.colour = HexColour(0xc3496b);
  surface.Quad(axis.At(-half, 0, back), axis.At(half, 0, back), axis.At(half, roof, back), axis.At(-half, roof, back),
               -axis.ahead);
  surface.colour = HexColour(0x7a2a4a);
  for (const vec3 side : {up, -up})
    surface.Quad(axis.At(-half, roof, lip.x + frontEdges[floors - 1].x),
                 axis.At(half, roof, lip.x + frontEdges[floors - 1].x), axis.At(half, roof, back),
                 axis.At(-half, roof, back), side);
  constexpr float aside = 16;  // metres on each side of the ramp and the tower
  for (const float x : {-half - 0.5f - aside, half + 0.5f})
    Detector(axis, "CarOffJumpDetector", {x, 0, 2}, {aside, 3, lip.x - 3});
  Detector(axis, "CarFallingDetector", {-aside - half, 0, lip.x + 4}, {2 * (aside + half), 1.6f, back - lip.x});

  MeshData whole;
  AddPart(whole, surface, "solid");
  AddPart(whole, steelwork, "prop");
  AddPart(whole, boards, "sign");
  children.push_back(Objects::MeshObject("Tower", Level(fmt::format("floor_tower_{}", course.track.number), whole)));
}
