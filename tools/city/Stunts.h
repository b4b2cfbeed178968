#pragma once
#include "tools/city/Course.h"
#include "tools/city/Furniture.h"
#include "tools/city/Objects.h"

struct Thing;

// What a course has for something other than racing. Each kind has a file of its own:
//   SpeedTrap.cpp     a camera over the line, which shows the driver his speed
//   RoadWorks.cpp     things all over the road, which fly when they are hit; cones in the bends of race courses
//   BrokenBridge.cpp  a ramp, a gap, and gates that tell how far a car came
//   FloorTower.cpp    a steeper ramp, and a house that is open at the front
//   GuidePlaces.cpp   places where the guide of a new player speaks
class Stunts {
 public:
  Stunts(const Course& course, const SignAtlas& signs, const Objects& objects, Solids& solids)
      : course(course), signs(signs), objects(objects), solids(solids), furniture(local, signs, solids) {}
  engine::Json Build();  // further children of the course's dressing

 private:
  void SpeedTrap();
  engine::MeshData TrapHousing();
  engine::Json TrapDigit(int digit) const;
  engine::Json TrapFace(const char* name, uint32_t colour, bool smiles) const;
  void RoadWorks();
  void Cones();
  void PutThing(const Thing& thing, engine::vec3 place, float angle, float lift = 0);
  void BrokenBridge();
  void FloorTower();
  void GuidePlaces();

  // Straight on from the foot of a ramp: metres to the right, up and ahead.
  struct Axis {
    float yaw;
    engine::vec3 foot, ahead, right;
    engine::vec3 At(float x, float y, float z) const { return foot + right * x + up * y + ahead * z; }
  };
  Axis FromRamp() const;
  // A stretch of carriageway that rises evenly between two points, metres ahead and up. A car can drive on it.
  void Carriageway(const Axis& axis, engine::MeshBuilder& surface, const char* stem, engine::vec2 from,
                   engine::vec2 to);
  engine::vec2 Ramp(const Axis& axis, engine::MeshBuilder& surface, std::initializer_list<engine::vec2> parts);
  void Arrow(const Axis& axis, engine::MeshBuilder& surface, engine::vec2 from, engine::vec2 to);
  void Pool(const Axis& axis, engine::MeshBuilder& rubber, float from, float to);
  struct BridgeParts {
    engine::MeshBuilder surface, steelwork, boards;
  };
  void Strip(const Axis& axis, BridgeParts& parts, engine::vec2 lip, float begins, float ends);
  void LeapGate(const Axis& axis, BridgeParts& parts, int number, engine::vec3 place, float wayEnds);
  void Detector(const Axis& axis, const char* kind, engine::vec3 low, engine::vec3 size);
  // A further one needs a place in BrokenBridge.cpp and in FloorTower.cpp, a sign in SignAtlas.cpp, and its name in
  // MissionData::ConvertDistanceToTier.
  static constexpr const char* grades[] = {"E", "D", "C", "B", "B+", "A", "A+", "S", "S+"};  // of gates 1 to 9
  static constexpr float runUp = 260, half = 6;  // metres from the start to a ramp; half its width

  // One more object, placed on the road and turned with it. `with` names its components.
  engine::Json Placed(const std::string& name, engine::vec3 place, float angle, engine::Json with) const;
  engine::Json Level(const std::string& name, const engine::MeshData& mesh) const;
  engine::vec2 Paint(const char* sign) const;  // the middle of a sign that has one colour

  const Course& course;
  const SignAtlas& signs;
  const Objects& objects;
  Solids& solids;
  CityMesh local;
  Furniture furniture;
  engine::Json children = engine::Json::array();
  int stretches = 0;  // of carriageway
};
