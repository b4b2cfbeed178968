#pragma once
#include "engine/assets/MeshBuilder.h"
#include "tools/city/Course.h"
#include "tools/city/Luck.h"

// What earlier races have left on the asphalt of a course: rubber where cars start and turn, and oil where they waited.
class Rubber {
 public:
  Rubber(const PlanLayout& layout, const Course& course) : layout(layout), course(course) {}
  engine::MeshData Build();

 private:
  void Grid();
  void Bends();
  // Both wheels of one car from one point of the course's line to another; `aside`: metres to the right of it.
  void Pass(size_t from, size_t to, float aside, float dark);
  void Strip(const std::vector<engine::vec3>& middle, float dark, bool burning);
  void Oil(engine::vec3 place, float radius);

  const PlanLayout& layout;
  const Course& course;
  engine::MeshBuilder marks;  // `open` says how dark
  Luck luck{23};
};
