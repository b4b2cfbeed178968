#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Objects.h"
#include "tools/city/courses/Course.h"

struct Obstacle;

// Builds the special parts of a course, mostly for missions other than races. Each kind has its own file:
//   SpeedTrap.cpp     a camera above the line, which shows the player's speed
//   RoadWorks.cpp     obstacles all over the road, which fly off when they are hit; also cones in the bends of races
//   BrokenBridge.cpp  a ramp, a gap, and gates that measure how far a car has jumped
//   FloorTower.cpp    a steeper ramp, and a building that is open at the front
//   GuidePlaces.cpp   places where the guide speaks to a new player
class Stunts {
 public:
  Stunts(const Course& course, const SignAtlas& signs, const Objects& objects, Solids& solids)
      : course(course), signs(signs), objects(objects), solids(solids), furniture(local, signs, solids) {}
  engine::Json Build();  // additional children of the course's dressing

 private:
  void SpeedTrap();
  engine::MeshData TrapHousing();
  engine::Json TrapDigit(int digit) const;
  engine::Json TrapFace(const char* name, uint32_t colour, bool smiles) const;
  void RoadWorks();
  void Cones();
  void PlaceObstacle(const Obstacle& obstacle, engine::vec3 position, float angle, float lift = 0);
  void BrokenBridge();
  void FloorTower();
  void GuidePlaces();

  // The coordinate system at the foot of a ramp. At() takes metres to the right, up, and ahead.
  struct Axis {
    float yaw;
    engine::vec3 foot, ahead, right;
    engine::vec3 At(float x, float y, float z) const { return foot + right * x + up * y + ahead * z; }
  };
  Axis FromRamp() const;
  // A piece of road that rises evenly between two points, which are given in metres ahead and up.
  void Carriageway(const Axis& axis, engine::MeshBuilder& surface, const char* stem, engine::vec2 from,
                   engine::vec2 to);
  engine::vec2 Ramp(const Axis& axis, engine::MeshBuilder& surface, std::initializer_list<engine::vec2> parts);
  void Arrow(const Axis& axis, engine::MeshBuilder& surface, engine::vec2 from, engine::vec2 to);
  void Pool(const Axis& axis, engine::MeshBuilder& rubber, float from, float to);
  struct BridgeParts {
    engine::MeshBuilder surface, steelwork, boards;
  };
  void LandingStrip(const Axis& axis, BridgeParts& parts, engine::vec2 lip, float begins, float ends);
  void DistanceGate(const Axis& axis, BridgeParts& parts, int number, engine::vec3 position, float roadEnd);
  void Detector(const Axis& axis, const char* kind, engine::vec3 low, engine::vec3 size);
  static constexpr float runUp = 260;  // metres from the start to a ramp
  static constexpr float half = 6;     // metres; half the width of a ramp

  // A new object at that position, turned by `angle` degrees. `with` contains its components.
  engine::Json Placed(const std::string& name, engine::vec3 position, float angle, engine::Json with) const;
  engine::Json Level(const std::string& name, const engine::MeshData& mesh) const;
  engine::vec2 ColourUv(const char* sign) const;  // uv of the middle of a sign that has only one colour

  const Course& course;
  const SignAtlas& signs;
  const Objects& objects;
  Solids& solids;
  CityMesh local;
  Furniture furniture;
  engine::Json children = engine::Json::array();
  int pieceCount = 0;  // number of carriageway pieces so far
};
