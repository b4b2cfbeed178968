#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Objects.h"
#include "tools/city/Race.h"

// What makes a course one for something else than racing. Each kind has a file of its own:
//   SpeedTrap.cpp   a camera over the line, which shows the driver his speed
//   RoadWorks.cpp   things all over the road, which fly when they are hit
//   BrokenBridge.cpp   a ramp, a gap, and gates that tell how far somebody came
class Stunts {
 public:
  Stunts(const Course& course, const SignAtlas& signs, const Objects& objects, Solids& solids)
      : course(course), signs(signs), objects(objects), solids(solids), furniture(local, signs, solids) {}
  engine::Json Build();  // further children of the course's dressing

 private:
  void SpeedTrap();
  void RoadWorks();
  void BrokenBridge();

  // One more object, placed on the road and turned with it. `with` names its components.
  engine::Json Placed(const std::string& name, engine::vec3 place, float angle, engine::Json with) const;
  engine::Json Level(const std::string& name, const engine::MeshData& mesh, float until = Objects::sight) const;
  engine::vec2 Paint(const char* sign) const;  // the middle of a sign that has one colour

  const Course& course;
  const SignAtlas& signs;
  const Objects& objects;
  Solids& solids;
  CityMesh local;
  Furniture furniture;
  engine::Json children = engine::Json::array();
};
