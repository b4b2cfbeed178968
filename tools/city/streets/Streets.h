#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Plan.h"
#include "tools/city/Solids.h"

// Builds carriageways, junctions and pavements, and everything that stands on them.
class Streets {
 public:
  Streets(const PlanLayout& layout, const SignAtlas& signs, CityMesh& mesh, Furniture& furniture, Solids& solids)
      : layout(layout), signs(signs), mesh(mesh), furniture(furniture), solids(solids) {}
  void Build();
  // The pavement around a block, and everything along its kerbs. Call it after Build().
  void Ground(const Block& block);

 private:
  void Carriageway(const StreetPiece& piece);
  void Curve(const CurvedStreet& curve);
  struct Ribbon;
  void CurvePavement(const Ribbon& street, size_t piece, float side);
  void CurveColliders(const Ribbon& street);
  void Embankment(Detail detail, engine::vec3 from, engine::vec3 to, engine::vec3 out);
  void GuardRail(engine::vec3 from, engine::vec3 to, engine::vec3 out, bool continues);
  void TrafficLights(const StreetPiece& junction);
  void Paving(const Block& block);
  void Kerbstones(const Block& block);
  void Interior(const Block& block);
  void SlabCollider(const Block& block);
  void CloseBorder(const Block& block);
  void Kerbside(const Block& block);
  void Stalls(engine::vec3 from, engine::vec3 to, engine::vec3 inwards, SeededRandom& rng);  // Market.cpp

  const PlanLayout& layout;
  const SignAtlas& signs;
  CityMesh& mesh;
  Furniture& furniture;
  Solids& solids;
  std::vector<size_t> carriageways;  // for each street piece, the index of its collider in solids.grounds
};
