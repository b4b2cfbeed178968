#pragma once
#include "tools/city/Objects.h"
#include "tools/city/Plan.h"

// Builds the pitch with two goals for the ball of free roaming.
class BallPitch {
 public:
  static constexpr const char* tag = "ballSpawnPoint";  // marks its centre in places.json

  explicit BallPitch(const PlanLayout& layout);
  void Build(CityMesh& mesh, Solids& solids) const;
  engine::Json Parts(const Objects& objects) const;   // the ball's spawn point, and the triggers in the goals
  std::vector<engine::vec3> ReservedCircles() const;  // x, z and radius of circles that must stay free

 private:
  engine::vec3 On(float right, float ahead, float above = 0) const;  // metres from the middle
  engine::vec3 middle{0}, along{0, 0, 1}, across{1, 0, 0};
  float angle = 0;
};
