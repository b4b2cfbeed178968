#pragma once
#include "engine/assets/MeshBuilder.h"

// An obstacle on the road, which flies off when it is hit.
struct Obstacle {
  const char* name;   // unique, because its mesh is named after it
  engine::vec3 size;  // metres; the box that cars hit, which `build` has to fill
  float force;        // how strongly it flies off
  const char* sound;  // below things/
  void (*build)(engine::MeshBuilder& m, const engine::vec3& size);
};

// The obstacles of a course, by their role in the patterns of RoadWorks.cpp. Stacked ones are placed 1.1 m above each
// other.
struct ObstacleSet {
  const Obstacle &small, &wide, &stacked, &lengthwise, &round, &tall, &low;
};
const ObstacleSet& ObstaclesOf(int course);  // by the number of an obstacle course; −1 for any other course
