#pragma once
#include "tools/city/CityMesh.h"
#include "tools/city/Luck.h"
#include "tools/city/SignAtlas.h"
#include "tools/city/Solids.h"

// The right-hand side of somebody who looks at a face with this normal.
engine::vec3 RightOf(engine::vec3 normal);
// Level, of length 1.
engine::vec3 Flat(float angle);

// The two heads of a traffic light, from its foot, for those who drive towards +z, and one of their three lenses: 0 is
// the green one.
std::array<engine::vec3, 2> SignalHeads(float arm);
engine::vec3 LensOf(engine::vec3 head, int lens, engine::vec3 facing);
// One light of a "lamp" part, like CityMesh::AddLamp.
void AddGlow(engine::MeshBuilder& lamps, engine::vec3 place, engine::vec3 colour, float size, float pool);

// Puts single things into the city. `place` is where they stand; directions lie flat.
class Furniture {
 public:
  Furniture(CityMesh& mesh, const SignAtlas& signs, Solids& solids) : mesh(mesh), signs(signs), solids(solids) {}

  // Between a street and its edge, from one place on the kerb to another and so wide. `kerb` is its height.
  void Pavement(engine::vec3 from, engine::vec3 to, engine::vec3 outwards, float wide, float kerb, uint32_t colour,
                bool raced);
  void Palm(engine::vec3 place, float height, Luck& luck);
  void Tree(engine::vec3 place, float height, Luck& luck);
  void StreetLamp(engine::vec3 place, engine::vec3 overStreet, float height);
  // Its lamps are dark: the game lights them. `ahead` is the way of those who see it, `arm` how far it reaches over
  // them.
  void TrafficLight(engine::vec3 place, engine::vec3 ahead, float arm);
  void Bench(engine::vec3 place, engine::vec3 facing);
  void BusStop(engine::vec3 place, engine::vec3 facing, Luck& luck);
  void Hydrant(engine::vec3 place);
  void Trash(engine::vec3 place);
  void Planter(engine::vec3 place, float halfWidth, float halfDepth, Luck& luck);
  void Bush(engine::vec3 place, engine::vec3 size, Luck& luck);
  void Flowers(engine::vec3 place, engine::vec3 along, float halfLength, Luck& luck);
  void Parasol(engine::MeshBuilder& mesh, engine::vec3 place, engine::vec3 colour, Luck& luck);
  // Only who cheers at a game on the beach is painted. Others stand there when the player is near: the game knows the
  // places.
  void Person(engine::vec3 place, float yaw, Luck& luck, bool cheering = false);
  std::vector<engine::vec4> standing;  // place and yaw in degrees
  void Board(engine::MeshBuilder& into, const std::string& sign, engine::vec3 centre, engine::vec3 right,
             engine::vec3 up, engine::vec3 facing, float glow = 1);

 private:
  void Blob(engine::MeshBuilder& into, engine::vec3 centre, engine::vec3 size, Luck& luck, engine::vec3 dark,
            engine::vec3 light);
  void Post(const std::string& stem, engine::vec3 foot, float halfWidth, float height);
  CityMesh& mesh;
  const SignAtlas& signs;
  Solids& solids;
};
