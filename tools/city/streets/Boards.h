#pragma once
#include "engine/base/Json.h"
#include "tools/city/Furniture.h"
#include "tools/city/Objects.h"
#include "tools/city/Plan.h"

// Builds billboards at the positions with the tag "billboard". The game shows ads on them. Until an ad has loaded, they
// show two of the city's own posters.
class Boards {
 public:
  static constexpr const char* tag = "billboard";
  Boards(const PlanLayout& layout, const SignAtlas& signs, CityMesh& mesh, Solids& solids, const Objects& objects)
      : layout(layout), signs(signs), mesh(mesh), solids(solids), objects(objects) {}

  engine::Json Build();  // one object with all of them

 private:
  void Frame(engine::vec3 foot, engine::vec3 facing);
  engine::Json Posters(size_t number) const;

  const PlanLayout& layout;
  const SignAtlas& signs;
  CityMesh& mesh;
  Solids& solids;
  const Objects& objects;
};
