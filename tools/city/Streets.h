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

 private:
  void Carriageway(const StreetPiece& piece);
  void Curve(const CurvedStreet& curve);
  void Lights(const StreetPiece& crossing);
  void Kerbside(const Block& block);
  std::string AreaAt(engine::vec2 place) const;

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
