#pragma once
#include <map>

#include "engine/assets/MeshBuilder.h"

constexpr engine::vec3 up(0, 1, 0);
constexpr float noSlabs = 20;  // from this uv.x on ground is without paving

// The materials of the city; Objects.cpp has the names of their files in content/materials.
enum class Surface { Road, Pave, Facade, Shop, Solid, Prop, Leaf, Small, Sign, Cut, Paint, Cover, Lamp, Count };
enum class Detail { Near, Middle, Far, Count };

// Everything that is drawn, gathered by squares of the ground, so that each can be culled and coarsened by itself.
// Small things have smaller squares of their own: they become coarse much nearer than houses do.
class CityMesh {
 public:
  static constexpr float square = 115, small = square / 2;  // metres

  struct Square {
    engine::MeshBuilder parts[int(Detail::Count)][int(Surface::Count)];
    std::vector<engine::Bounds> solid;  // nothing is seen behind it
  };
  using Squares = std::map<std::pair<int, int>, Square>;

  engine::MeshBuilder& At(engine::vec3 place, Surface surface, Detail detail = Detail::Near) {
    return squares[Key(place, square)].parts[int(detail)][int(surface)];
  }
  engine::MeshBuilder& Thing(engine::vec3 place, Surface surface, Detail detail = Detail::Near) {
    return things[Key(place, small)].parts[int(detail)][int(surface)];
  }
  // Only to look at, nothing solid: a weak device does without.
  engine::MeshBuilder& Decoration(engine::vec3 place) {
    return decoration[Key(place, small)].parts[int(Detail::Near)][int(Surface::Small)];
  }
  void AddSolid(const engine::Bounds& box) { squares[Key(box.Centre(), square)].solid.push_back(box); }
  // A light: what is seen of it, and the pool that it throws on the ground; none below 0. A `size` below 0 belongs to a
  // window so wide on each side: instead of a glow it has a mirror image in wet streets. One above 0.95 is
  // seen from afar, as only a few may be: WorldPicture::DrawLights.
  void AddLamp(engine::vec3 place, engine::vec3 colour, float size, float pool);

  Squares squares, things, decoration;
  engine::MeshBuilder backdrop[2];  // solid things seen from everywhere, and water

  static std::pair<int, int> Key(engine::vec3 place, float size) {
    return {int(std::floor(place.x / size)), int(std::floor(place.z / size))};
  }
};
