#pragma once
#include "engine/assets/MeshBuilder.h"

// Something that stands in the way of an obstacle course, and flies when it is hit.
struct Thing {
  const char* name;   // unlike all others: its mesh is called after it
  engine::vec3 size;  // metres: the box that cars hit, which `build` has to fill
  float force;        // with which it flies
  const char* sound;  // below things/
  void (*build)(engine::MeshBuilder& m, const engine::vec3& size);
};

// What stands on a course, by the room that it takes in the patterns of RoadWorks.cpp. These lay what is stacked 1.1 m
// above each other.
struct ThingSet {
  const Thing &small, &wide, &stacked, &lengthwise, &round, &tall, &low;
};
const ThingSet& ThingsOf(int course);  // by the number of an obstacle course; −1 for any other course
