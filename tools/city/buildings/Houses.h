#pragma once
#include <deque>

#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Fills blocks with houses: two rows back to back, with shops on the ground floor. Towers have a wider base.
class Houses {
 public:
  Houses(const PlanLayout& layout, CityMesh& mesh, const SignAtlas& signs, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), signs(signs), furniture(furniture), solids(solids) {}
  void FillBlock(const Block& block, const District& district);

 private:
  struct Windows {  // one window with the wall around it: its size in metres, and the fractions of it that are glass
    float width, height, glassWidth, glassHeight;
    // Brightness of the band that the windows of a floor form. 128 = like the wall, 0 = no bands, and only faint
    // ledges.
    uint8_t band = 0;
  };
  enum SideIndex { West, East, South, North };
  struct Side {
    engine::vec2 a, b;  // ends on the ground
    engine::vec3 normal;
    bool street = false;  // whether it faces a street
    float hidden = 0;     // metres above the pavement up to which a neighbour covers it
  };
  struct House {
    House(engine::vec2 x, engine::vec2 z, float height);
    float x0, x1, z0, z1, height;
    bool tower;
    Side sides[4];  // by SideIndex
  };
  struct Row {
    SideIndex front;       // faces the street
    engine::vec2 along;    // ends of the row
    float street, middle;  // positions across it: its front, and the middle of the block
  };
  struct Look {
    engine::vec3 wall, trim, roof, balcony;
    Windows windows;
    uint8_t seed;
    bool shore, balconies;
  };

  engine::vec2 BuildRow(const Row& row, const District& district, SeededRandom& rng);
  Look ChooseLook(const House& house, const District& district, SeededRandom& rng);
  void Build(const House& house, const District& district, SeededRandom& rng);
  // `from` and `to` are heights. `shadeBelow` is how much of the sky the lower edge sees, from 0 to 1.
  void Wall(engine::MeshBuilder& into, const Side& side, float from, float to, const Windows& windows,
            engine::vec3 colour, uint8_t seed, float shadeBelow);
  void GroundFloor(const Side& side, const Look& look, SeededRandom& rng);
  void Door(engine::vec3 foot, engine::vec3 facing, SeededRandom& rng);
  void YardWall(engine::vec3 low, engine::vec3 high, SeededRandom& rng);
  void Balconies(const Side& side, const Look& look, float from, float to);
  void Roof(float x0, float x1, float z0, float z1, float y, const Look& look, bool furnished, SeededRandom& rng);
  void Shaft(const House& house, const Look& look, float from, float to, SeededRandom& rng);
  void FinSign(const House& house, const Look& look, float top, SeededRandom& rng);
  void Billboard(const House& house, float top, SeededRandom& rng);

  const PlanLayout& layout;
  const float pavementY = layout.plan.ground + layout.plan.kerb;
  CityMesh& mesh;
  const SignAtlas& signs;
  Furniture& furniture;
  Solids& solids;
  std::deque<const std::string*> latestShops, latestFins;  // see DrawName()
};
