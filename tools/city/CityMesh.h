#pragma once
#include <map>

#include "engine/assets/MeshBuilder.h"

// The materials of the city; their names are those of the files in content/materials.
enum class Surface { Road, Pave, Facade, Shop, Solid, Prop, Leaf, Small, Sign, Cut, Lamp, Count };
enum class Detail { Near, Middle, Far, Count };  // the far one holds only houses and streets

// Everything that is drawn, gathered by squares of the ground, so that each can be culled and coarsened by itself.
class CityMesh {
 public:
  static constexpr float square = 115;

  struct Square {
    engine::MeshBuilder parts[int(Detail::Count)][int(Surface::Count)];
  };
  engine::MeshBuilder& At(engine::vec3 place, Surface surface, Detail detail = Detail::Near) {
    return squares[Key(place)].parts[int(detail)][int(surface)];
  }
  // A light: what is seen of it, and the pool that it throws on the ground; none below 0.
  void AddLamp(engine::vec3 place, engine::vec3 colour, float size, float pool);

  std::map<std::pair<int, int>, Square> squares;
  engine::MeshBuilder backdrop[2];  // solid things seen from everywhere, and water

  static std::pair<int, int> Key(engine::vec3 place) {
    return {int(std::floor(place.x / square)), int(std::floor(place.z / square))};
  }
};
