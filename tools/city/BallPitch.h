#pragma once
#include "tools/city/Objects.h"
#include "tools/city/Plan.h"

// A lawn with two goals for the ball of free roaming.
class BallPitch {
 public:
  static constexpr const char* tag = "ballSpawnPoint";  // of its middle in the plan

  explicit BallPitch(const PlanLayout& layout);
  void Build(CityMesh& mesh, Solids& solids) const;
  engine::Json Parts(const Objects& objects) const;  // where the ball lies, and what notices it in a goal
  std::vector<engine::vec3> Kept() const;            // x, z and radius of what nobody else may build on

 private:
  engine::vec3 On(float right, float ahead, float above = 0) const;  // metres from the middle
  engine::vec3 middle{0}, along{0, 0, 1}, across{1, 0, 0};
  float angle = 0;
};
