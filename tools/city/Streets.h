#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Carriageways, crossings, pavements and what stands on them.
class Streets {
 public:
  Streets(const PlanLayout& layout, const SignAtlas& signs, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), signs(signs), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();
  void Ground(const Block& block);  // after Build(): the slab of a block, and what stands along its kerbs

 private:
  void Carriageway(const StreetPiece& piece);
  void Curve(const CurvedStreet& curve);
  void Outside(Detail detail, engine::vec3 from, engine::vec3 to, engine::vec3 out);
  void Border(engine::vec3 from, engine::vec3 to, engine::vec3 out);
  void Lights(const StreetPiece& crossing);
  void Paving(const Block& block);
  void Kerbstones(const Block& block);
  void Inside(const Block& block);
  void SolidSlab(const Block& block);
  void CloseBorder(const Block& block);
  void Kerbside(const Block& block);
  void Stalls(engine::vec3 from, engine::vec3 to, engine::vec3 in, Luck& luck);  // Market.cpp

  const PlanLayout& layout;
  const SignAtlas& signs;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
  std::vector<size_t> carriageways;  // index in the solids' grounds, for each street piece
};
