#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Carriageways, crossings, pavements and what stands on them.
class Streets {
 public:
  Streets(const PlanLayout& layout, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();
  void Ground(const Block& block);
  void Park(const Block& block);

 private:
  void Carriageway(const StreetPiece& piece);
  void Curve(const CurvedStreet& curve);
  void Lights(const StreetPiece& crossing);
  void Kerbside(const Block& block);
  std::string AreaAt(engine::vec2 place) const;
  void SolidQuad(const std::string& stem, const std::string& layer, const std::string& tag, engine::vec3 a,
                 engine::vec3 b, engine::vec3 c, engine::vec3 d);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
