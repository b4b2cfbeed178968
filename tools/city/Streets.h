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
  void Ground(const Block& block);  // its slab, and what stands along its kerbs

 private:
  void Carriageway(const StreetPiece& piece);
  void Curve(const CurvedStreet& curve);
  void Lights(const StreetPiece& crossing);
  void Paving(const Block& block);
  void Kerbstones(const Block& block);
  void Inside(const Block& block);
  void SolidSlab(const Block& block);
  void CloseBorder(const Block& block);
  void Kerbside(const Block& block);

  const PlanLayout& layout;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
};
