#pragma once
#include <map>

#include "engine/assets/MeshBuilder.h"

constexpr engine::vec3 up(0, 1, 0);
constexpr float unpaved = 20;  // uv.x of ground without paving slabs; the shader draws none from 15 on

// The materials of the city. Objects.cpp lists their files in content/materials.
enum class Surface { Road, Pave, Facade, Shop, Solid, Prop, Leaf, Small, Sign, Cut, Paint, Cover, Lamp, Count };
enum class Detail { Near, Middle, Far, Count };

// Collects everything that is drawn, sorted into squares of the ground, so that each square can be culled and
// simplified separately. Small things have smaller squares, because they are simplified much closer to the camera than
// houses are.
class CityMesh {
 public:
  static constexpr float square = 115, smallSquare = square / 2;  // metres; small ones are for single objects

  struct Square {
    engine::MeshBuilder parts[int(Detail::Count)][int(Surface::Count)];
    std::vector<engine::Bounds> occluders;  // nothing behind them is visible
  };
  using Squares = std::map<std::pair<int, int>, Square>;

  // Sorted into large squares, for houses and streets.
  engine::MeshBuilder& At(engine::vec3 position, Surface surface, Detail detail = Detail::Near) {
    return squares[Key(position, square)].parts[int(detail)][int(surface)];
  }
  // Sorted into small squares, for single objects such as trees and benches.
  engine::MeshBuilder& Thing(engine::vec3 position, Surface surface, Detail detail = Detail::Near) {
    return things[Key(position, smallSquare)].parts[int(detail)][int(surface)];
  }
  // Purely decorative, without colliders. Hidden at the lowest quality level.
  engine::MeshBuilder& Decoration(engine::vec3 position) {
    return decoration[Key(position, smallSquare)].parts[int(Detail::Near)][int(Surface::Small)];
  }
  void AddOccluder(const engine::Bounds& box) { squares[Key(box.Centre(), square)].occluders.push_back(box); }
  // Adds a lamp. `size` is that of its glow in metres. With 0 there is no glow, and a negative value is half the width
  // of a shop window, which is only visible as a reflection on wet streets. Only a few lamps may be larger than 0.95,
  // because these are visible from far away: see WorldPicture::DrawLights(). `pool` is the radius of the light on the
  // ground; there is none if it is 0 or less.
  void AddLamp(engine::vec3 position, engine::vec3 colour, float size, float pool);

  Squares squares, things, decoration;
  engine::MeshBuilder backdrop[2];  // [0]: whatever is visible from everywhere; [1]: water

  static std::pair<int, int> Key(engine::vec3 position, float size) {
    return {int(std::floor(position.x / size)), int(std::floor(position.z / size))};
  }
};
