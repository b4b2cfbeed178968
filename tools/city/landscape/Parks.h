#pragma once
#include "engine/base/Spline.h"
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"

// Builds parks: lawn, paths, trees, flowers, a fountain or a pond, and a lake if the plan asks for one. Curved streets
// may lead through them.
class Parks {
 public:
  Parks(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  static constexpr float lawnAbove = 0.1f;  // metres above the ground of the city
  void Build(const Block& block);
  std::vector<std::vector<engine::vec2>> lakes;  // their shores

 private:
  struct Spot {
    engine::vec2 position;
    float radius;
  };
  void Lawn();
  void Path(const engine::Spline& line, SeededRandom& rng);
  std::vector<engine::vec3> Ring(float in, float radius) const;
  void PlantAlongStreets(SeededRandom& rng);
  void Trees(SeededRandom& rng);
  void Fountain(engine::vec2 position, SeededRandom& rng);
  void Pond(engine::vec2 position, float radius, SeededRandom& rng);
  void Pavilion(engine::vec2 position);
  // Lakes.cpp
  struct Basin;
  void Lake(SeededRandom& rng);
  Basin FindRoomForLake() const;
  void Bank(engine::vec3 middle, const std::array<engine::vec3, 4>& corners);
  void RowingBoat(engine::vec3 position, SeededRandom& rng);
  void Ducks(engine::vec3 position, SeededRandom& rng);
  bool Free(engine::vec2 position, float radius) const;
  engine::vec2 WidestSpot(float& radius) const;
  engine::vec3 On(engine::vec2 position, float above = 0) const { return {position.x, y + above, position.y}; }

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
  // Of the park that is being built:
  engine::vec2 low{0}, high{0};
  float y = 0;  // height of the lawn
  // Circles that are already occupied.
  std::vector<Spot> taken;
};
