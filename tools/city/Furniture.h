#pragma once
#include "tools/Table.h"
#include "tools/city/CityMesh.h"
#include "tools/city/SeededRandom.h"
#include "tools/city/SignAtlas.h"
#include "tools/city/Solids.h"

// Right, as seen by somebody who looks at a face with this normal.
engine::vec3 ViewerRight(engine::vec3 normal);
// A horizontal unit vector. `angle` is in radians, from +x towards +z.
engine::vec3 DirectionAt(float angle);

// The two signal heads of a traffic light, relative to its foot, for cars that drive towards +z. `arm` is how far it
// reaches over the street.
std::array<engine::vec3, 2> SignalHeads(float arm);
// One of the three lenses of a head: green (0), amber or red.
engine::vec3 LensOf(engine::vec3 head, int lens, engine::vec3 facing);
// Adds a lamp to a "lamp" part. The parameters are those of CityMesh::AddLamp().
void AddGlow(engine::MeshBuilder& lamps, engine::vec3 position, engine::vec3 colour, float size, float pool);

// Adds single objects to the city. `position` is that of their foot, or the centre of a bush. Directions are
// horizontal.
class Furniture {
 public:
  Furniture(CityMesh& mesh, const SignAtlas& signs, Solids& solids) : mesh(mesh), signs(signs), solids(solids) {}

  // A pavement beside a street, from one position on the kerb to another. `kerb` is the height of its kerb, and `raced`
  // whether a race course runs along it.
  void Pavement(engine::vec3 from, engine::vec3 to, engine::vec3 outwards, float wide, float kerb, uint32_t colour,
                bool raced);
  void Palm(engine::vec3 position, float height, SeededRandom& rng);
  void Tree(engine::vec3 position, float height, SeededRandom& rng);
  // Metres from the kerb to a lamp, so that it stands in front of the boards of races.
  static constexpr float lampFromKerb = 0.55f;
  void StreetLamp(engine::vec3 position, engine::vec3 overStreet, float height);
  // The lenses are unlit, because the game lights them. `ahead` is the direction of travel of the cars that have to
  // stop here, and `arm` how far the traffic light reaches over the street.
  void TrafficLight(engine::vec3 position, engine::vec3 ahead, float arm);
  void Bench(engine::vec3 position, engine::vec3 facing);
  void BusStop(engine::vec3 position, engine::vec3 facing, SeededRandom& rng);
  void Hydrant(engine::vec3 position);
  void Trash(engine::vec3 position);
  void Planter(engine::vec3 position, float halfWidth, float halfDepth, SeededRandom& rng);
  void Bush(engine::vec3 position, engine::vec3 size, SeededRandom& rng);
  void Flowers(engine::vec3 position, engine::vec3 along, float halfLength, const Palette& colours, SeededRandom& rng);
  void Parasol(engine::MeshBuilder& mesh, engine::vec3 position, engine::vec3 colour, SeededRandom& rng);
  // People only become part of the mesh if they cheer at a game on the beach. For all others, `standing` gets a
  // position where the game shows somebody while the player is near.
  void Person(engine::vec3 position, float yaw, SeededRandom& rng, bool cheering = false);
  std::vector<engine::vec4> standing;  // position, and heading in degrees
  void Board(engine::MeshBuilder& into, const std::string& sign, engine::vec3 centre, engine::vec3 right,
             engine::vec3 up, engine::vec3 facing, float glow = 1);

 private:
  void Blob(engine::MeshBuilder& into, engine::vec3 centre, engine::vec3 size, SeededRandom& rng, engine::vec3 dark,
            engine::vec3 light);
  void Post(const std::string& stem, engine::vec3 foot, float halfWidth, float height);
  CityMesh& mesh;
  const SignAtlas& signs;
  Solids& solids;
};
