#include "tools/city/Objects.h"

#include "engine/base/Crypto.h"
#include "engine/base/File.h"
#include "game/driving/city/traffic/RoadPlan.h"

using namespace engine;

namespace {

constexpr const char* materials[] = {"road",  "pave", "facade", "shop",   "solid", "prop", "leaf",
                                     "small", "sign", "cut",    "parked", "cover", "lamp"};
static_assert(std::size(materials) == size_t(Surface::Count), "one for each surface, in their order");
// Metres at which each Detail begins, and at which the last one ends. Houses are visible across the whole city, even at
// the lowest quality: otherwise, towers at the end of long streets would suddenly appear in the sky. The lights of
// street lamps are visible as far as their posts: see `smallLampsUntil` in FrameBlock.h.
constexpr float houseDistances[] = {0, 150, 420, 4500}, thingDistances[] = {0, 70, 170, PlannedLight::seenUntil};
static_assert(std::size(houseDistances) == size_t(Detail::Count) + 1 &&
              std::size(thingDistances) == size_t(Detail::Count) + 1);

}  // namespace

Json Objects::Numbers(vec3 v) {
  const auto rounded = [](float x) { return std::round(double(x) * 1000) / 1000; };
  return Json::array({rounded(v.x), rounded(v.y), rounded(v.z)});
}

Json Objects::MeshObject(const std::string& name, const Json& levels) {
  return {{"name", name}, {"with", {{"MeshRenderer", {{"levels", levels}}}}}};
}

Json Objects::Level(const std::string& name, const MeshData& mesh, float from, float until) const {
  const std::string packed = mesh.Pack();
  const size_t sum = std::hash<std::string>()(packed);
  if (written.try_emplace(name, sum).first->second != sum)
    throw std::runtime_error("different meshes have the name " + name);
  WriteFile(out / "meshes" / (name + ".mesh"), packed);
  return {{"mesh", name}, {"from", from}, {"until", until}};
}

// Each square becomes one object with its detail levels. In the first level, parts with small details are split into
// cells, so that these can be culled separately.
void Objects::AddSquares(const CityMesh::Squares& squares, const std::string& kind, const float* distances, float cell,
                         Json& objects) const {
  for (const auto& [key, square] : squares) {
    Json levels = Json::array();
    const std::string name = fmt::format("{}_{}_{}", kind, key.first, key.second);
    for (int detail = 0; detail < int(Detail::Count); ++detail) {
      MeshData mesh;
      for (int s = 0; s < int(Surface::Count); ++s) {
        const bool split = s == int(Surface::Prop) || s == int(Surface::Sign) || s == int(Surface::Small);
        const char* material = materials[s];
        if (detail > 0 && s == int(Surface::Solid)) material = "far";
        if (detail == int(Detail::Far) && s == int(Surface::Prop)) material = "flat";
        AddPart(mesh, square.parts[detail][s], material, detail == 0 && split ? cell : 0);
      }
      // Occluders come last: DrawList.cpp reads them from the end, up to the first part with another material.
      if (detail == 0)
        for (const Bounds& box : square.occluders) mesh.parts.push_back({"hides", 0, 0, box});
      if (!mesh.parts.empty())
        levels.push_back(
            Level(fmt::format("city/{}_{}", name, detail), mesh, distances[detail], distances[detail + 1]));
    }
    if (!levels.empty()) objects.push_back(MeshObject(name, levels));
  }
}

Json Objects::Squares(const CityMesh& city) {
  Json objects = Json::array();
  AddSquares(city.squares, "square", houseDistances, CityMesh::square / 3, objects);
  AddSquares(city.things, "things", thingDistances, 0, objects);
  return objects;
}

Json Objects::Decoration(const CityMesh& city) {
  Json objects = Json::array();
  AddSquares(city.decoration, "decoration", thingDistances, 0, objects);
  return objects;
}

// Everything that is visible from everywhere, such as ridges and the sea.
Json Objects::Backdrop(const CityMesh& city) {
  MeshData backdrop;
  constexpr float cell = 900;  // metres
  AddPart(backdrop, city.backdrop[0], "far", cell);
  AddPart(backdrop, city.backdrop[1], "water");
  WriteFile(out / "meshes" / "city" / "backdrop.mesh", backdrop.Pack());
  Json object = MeshObject("Backdrop", {{{"mesh", "city/backdrop"}}});
  object["with"]["MeshRenderer"]["castsShadow"] = false;
  return object;
}

Json Objects::Cluster(const std::string& path, const std::string& name, const MeshBuilder& near,
                      const MeshBuilder& far) const {
  Json children = Json::array();
  Bounds bounds;
  std::string content;
  // The far mesh comes last, so that `bounds` and `content` are those of the far mesh.
  for (const auto& [form, shape] : {std::pair("Near", &near), {"Far", &far}}) {
    MeshData mesh;
    AddPart(mesh, *shape, "far");
    bounds = mesh.GetBounds();
    content = mesh.Pack();
    const std::string file = fmt::format("city/{}_{}", name, form == std::string_view("Near") ? "near" : "far");
    WriteFile(out / "meshes" / (file + ".mesh"), content);
    children.push_back(MeshObject(form, {{{"mesh", file}}}));
    children.back()["with"]["MeshRenderer"]["castsShadow"] = false;
  }
  children.back()["with"]["MeshRenderer"]["enabled"] = false;
  const std::string hash = ToHex(Md5(content)), here = path + "/" + name + "/";
  const Json group{{"sizeClass", "Landmark"},
                   {"switchHeight", bounds.Size().y},
                   {"localCentre", Numbers(bounds.Centre())},
                   {"localExtents", Numbers(bounds.Size() * 0.5f)},
                   {"detailRenderers", {here + "Near"}},
                   {"proxyRenderers", {here + "Far"}}};
  const Json cluster{{"blockId", name},
                     {"farContentHash", hash},
                     {"acceptance", {{"state", "Accepted"}, {"acceptedContentHash", hash}}},
                     {"groups", Json::array({group})}};
  return {{"name", name}, {"with", {{"CityLodCluster", cluster}}}, {"children", children}};
}

Json Objects::Boxes(const Solids& solids) {
  Json objects = Json::array();
  for (const SolidBox& box : solids.boxes) {
    Json object{{"name", fmt::format("{}{}", box.stem, ++numbers[box.stem])},
                {"layer", box.layer},
                {"position", Numbers(box.centre)}};
    if (box.yaw != 0) object["angles"] = Numbers({0, box.yaw, 0});
    object["with"] = {{"BoxCollider", {{"size", Numbers(box.size)}}}};
    if (box.continues) object["with"]["BoxCollider"]["continues"] = true;
    objects.push_back(std::move(object));
  }
  return objects;
}

// Saves all triangles in one file, with a part for each object.
Json Objects::Ground(const Solids& solids, const std::string& mesh) {
  Json objects = Json::array();
  MeshData ground;
  for (const SolidGround& g : solids.grounds) {
    const std::string name = fmt::format("{}{}", g.stem, ++numbers[g.stem]);
    MeshPart part{name, uint32_t(ground.indices.size()), uint32_t(g.corners.size()), {}};
    for (const vec3& corner : g.corners) {
      ground.indices.push_back(uint32_t(ground.vertices.size()));
      ground.vertices.push_back({.position = corner - g.pivot});
      part.bounds.Add(corner - g.pivot);
    }
    ground.parts.push_back(part);
    Json object{{"name", name},
                {"layer", g.layer},
                {"position", Numbers(g.pivot)},
                {"with", {{"MeshCollider", {{"mesh", mesh + "#" + name}}}}}};
    if (!g.tag.empty()) object["tag"] = g.tag;
    if (!g.material.empty()) object["with"]["MeshCollider"]["material"] = g.material;
    objects.push_back(std::move(object));
  }
  WriteFile(out / "meshes" / (mesh + ".mesh"), ground.Pack());
  return objects;
}
