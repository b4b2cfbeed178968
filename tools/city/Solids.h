#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/assets/MeshBuilder.h"

// A collider. The game recognises it by its name, which consists of a stem and a number.
struct SolidBox {
  std::string stem, layer;
  engine::vec3 centre, size;
  float yaw = 0;
  bool continues = false;  // as in BoxCollider
};
struct SolidGround {  // triangles of a carriageway or pavement
  std::string stem, layer, tag;
  engine::vec3 pivot;
  std::vector<engine::vec3> corners;  // three for each triangle
  std::string area;                   // of the navigation mesh; only for streets
  std::string material;               // decides how tyres grip and sound; empty = asphalt
};

struct Solids {
  std::vector<SolidBox> boxes;
  std::vector<SolidGround> grounds;

  void Road(const std::string& stem, const std::string& area, std::vector<engine::vec3> corners, engine::vec3 pivot) {
    grounds.push_back({stem, "Default", "Road", pivot, std::move(corners), area, ""});
  }
  void Pavement(engine::vec3 a, engine::vec3 b, engine::vec3 c, engine::vec3 d,
                const std::string& material = "pavement") {
    Pavement({a, b, c, a, c, d}, (a + b + c + d) * 0.25f, material);
  }
  void Pavement(std::vector<engine::vec3> corners, engine::vec3 pivot, const std::string& material = "pavement") {
    grounds.push_back({"Pavement_", "Pedestrian", "", pivot, std::move(corners), "", material});
  }
  void Box(const std::string& stem, const std::string& layer, engine::vec3 low, engine::vec3 high) {
    boxes.push_back({stem, layer, (low + high) * 0.5f, high - low});
  }
  // A wall that stands on the ground at `foot` and reaches into it. The longer it is, the deeper, because rivals take
  // long flat colliders for kerbs (RoadProbes::IsObstacle). Always build it in one piece: a car that slides along
  // several would get caught where they meet.
  void Wall(const std::string& stem, const std::string& layer, engine::vec3 foot, engine::vec3 size, float yaw) {
    constexpr float minDepth = 4;      // metres
    constexpr float flattest = 0.15f;  // total height, as a fraction of the length
    const float depth = std::max(minDepth, flattest * std::max(size.x, size.z) - size.y);
    const engine::vec3 below(0, depth, 0), height(0, size.y, 0);
    boxes.push_back({stem, layer, foot + (height - below) * 0.5f, size + below, yaw});
  }
};
