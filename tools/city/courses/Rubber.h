#pragma once
#include "engine/assets/MeshBuilder.h"
#include "tools/city/SeededRandom.h"
#include "tools/city/courses/Course.h"

// The traces of earlier races on the asphalt of a course: tyre marks where cars start and turn, and oil where they
// stood.
class Rubber {
 public:
  Rubber(const PlanLayout& layout, const Course& course) : layout(layout), course(course) {}
  engine::MeshData Build();

 private:
  void Grid();
  void Bends();
  // Both tyre marks of one car, between two points of the course's line. `aside`: metres to the right of the line.
  void TyreMarks(size_t from, size_t to, float aside, float dark);
  void Strip(const std::vector<engine::vec3>& middle, float dark, bool wheelspin);
  void Oil(engine::vec3 position, float radius);

  const PlanLayout& layout;
  const Course& course;
  engine::MeshBuilder marks;  // here `skyVisibility` is how dark they are
  SeededRandom rng{23};
};
