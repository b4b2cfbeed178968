// Builds the city from its plan: meshes, what is solid, the scene, tracks and places, the map picture.
#include "engine/base/File.h"
#include "engine/base/Log.h"
#include "tools/Tool.h"
#include "tools/city/Beach.h"
#include "tools/city/Dressing.h"
#include "tools/city/Hills.h"
#include "tools/city/Houses.h"
#include "tools/city/Landmarks.h"
#include "tools/city/Lanes.h"
#include "tools/city/Map.h"
#include "tools/city/Navigation.h"
#include "tools/city/ParkedCars.h"
#include "tools/city/Parks.h"
#include "tools/city/RoadMarks.h"
#include "tools/city/Streets.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

constexpr const char* materials[] = {"road", "pave",  "facade", "shop", "solid",  "prop",
                                     "leaf", "small", "sign",   "cut",  "parked", "lamp"};
constexpr float sight = 1100;                                                                     // metres
constexpr float houseDistances[] = {0, 150, 420, sight}, thingDistances[] = {0, 70, 420, sight};  // of their levels
constexpr float peopleUntil = 70;

Json Numbers(vec3 v) {
  const auto rounded = [](float x) { return std::round(double(x) * 1000) / 1000; };
  return Json::array({rounded(v.x), rounded(v.y), rounded(v.z)});
}

// Each square is one object with its levels; small parts of the first one are culled by themselves.
void AddSquares(const CityMesh::Squares& squares, const std::string& kind, const float* distances, float cell,
                const fs::path& out, Json& nodes) {
  for (const auto& [key, square] : squares) {
    Json levels = Json::array();
    const std::string name = fmt::format("{}_{}_{}", kind, key.first, key.second);
    for (int detail = 0; detail < int(Detail::Count); ++detail) {
      MeshData mesh;
      for (int s = 0; s < int(Surface::Count); ++s) {
        const bool small = s == int(Surface::Prop) || s == int(Surface::Sign);
        const bool far = detail > 0 && s == int(Surface::Solid);
        AddPart(mesh, square.parts[detail][s], far ? "far" : materials[s], detail == 0 && small ? cell : 0);
      }
      if (mesh.parts.empty()) continue;
      const std::string file = fmt::format("city/{}_{}", name, detail);
      MakeFile(out / "meshes" / (file + ".mesh"), mesh.Pack());
      levels.push_back({{"mesh", file}, {"from", distances[detail]}, {"until", distances[detail + 1]}});
    }
    if (!levels.empty()) nodes.push_back({{"name", name}, {"with", {{"MeshRenderer", {{"levels", levels}}}}}});
  }
}

Json DrawnObjects(const CityMesh& city, const fs::path& out) {
  Json nodes = Json::array();
  AddSquares(city.squares, "square", houseDistances, CityMesh::square / 3, out, nodes);
  AddSquares(city.things, "things", thingDistances, 0, out, nodes);
  MeshData backdrop;
  AddPart(backdrop, city.backdrop[0], "far", 900);
  AddPart(backdrop, city.backdrop[1], "water");
  MakeFile(out / "meshes" / "city" / "backdrop.mesh", backdrop.Pack());
  nodes.push_back({{"name", "backdrop"},
                   {"with", {{"MeshRenderer", {{"levels", {{{"mesh", "city/backdrop"}}}}, {"castsShadow", false}}}}}});
  return nodes;
}

Json BoxObjects(const Solids& solids, std::map<std::string, int>& numbers) {
  Json nodes = Json::array();
  for (const SolidBox& box : solids.boxes) {
    Json node{{"name", fmt::format("{}{}", box.stem, ++numbers[box.stem])},
              {"layer", box.layer},
              {"position", Numbers(box.centre)}};
    if (box.yaw != 0) node["angles"] = Numbers({0, box.yaw, 0});
    node["with"] = {{"BoxCollider", {{"size", Numbers(box.size)}}}};
    nodes.push_back(std::move(node));
  }
  return nodes;
}

// By kind. Ground goes into one file of triangles, a part for each object.
Json SolidObjects(const Solids& solids, const fs::path& out) {
  static const std::map<std::string, std::string> groups{
      {"Road_", "Streets"}, {"Crossing_", "Streets"}, {"Pavement_", "Pavements"}, {"Building_", "Houses"},
      {"Wall_", "Walls"},   {"Fence_", "Walls"},      {"Trunk_", "Trees"},        {"ParkedCar_", "ParkedCars"}};
  std::map<std::string, Json> grouped;
  const auto add = [&](Json node) {
    const std::string& name = node["name"].get_ref<const std::string&>();
    const auto group = groups.find(name.substr(0, name.find_last_not_of("0123456789") + 1));
    grouped[group == groups.end() ? "Furniture" : group->second].push_back(std::move(node));
  };
  std::map<std::string, int> numbers;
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
    Json node{{"name", name},
              {"layer", g.layer},
              {"position", Numbers(g.pivot)},
              {"with", {{"MeshCollider", {{"mesh", "city/ground#" + name}}}}}};
    if (!g.tag.empty()) node["tag"] = g.tag;
    if (!g.material.empty()) node["with"]["MeshCollider"]["material"] = g.material;
    add(std::move(node));
  }
  MakeFile(out / "meshes" / "city" / "ground.mesh", ground.Pack());
  for (Json& node : BoxObjects(solids, numbers)) add(std::move(node));
  Json objects = Json::array();
  for (auto& [name, children] : grouped) objects.push_back({{"name", name}, {"children", std::move(children)}});
  return objects;
}

// Triangles of the streets with the area of the navigation mesh they belong to.
Json StreetsByArea(const Solids& solids) {
  Json areas = Json::object();
  for (const SolidGround& g : solids.grounds)
    if (!g.area.empty())
      for (const vec3& corner : g.corners)
        for (int k = 0; k < 3; ++k) areas[g.area].push_back(std::round(double(corner[k]) * 100) / 100);
  return areas;
}

// The lamps of the start gate are objects, switched on by the countdown.
void SaveDressing(const TrackData& track, const std::vector<Closure>& closures, const SignAtlas& signs,
                  const fs::path& out) {
  Solids solids;
  std::map<std::string, int> numbers;
  Dressing dressing(signs, solids);
  const auto drawn = [&](const std::string& name, const MeshData& mesh, float from, float until) {
    MakeFile(out / "meshes" / (name + ".mesh"), mesh.Pack());
    return Json{{"mesh", name}, {"from", from}, {"until", until}};
  };
  Json lamps = Json::array();
  for (int i = 0; i < 3; ++i) {
    const Json lamp = drawn(fmt::format("city/start_lamp_{}", i), dressing.Lamp(i), 0, sight);
    lamps.push_back({{"name", Dressing::lamps[i]},
                     {"active", false},
                     {"position", Numbers(Dressing::lampPlace)},
                     {"with", {{"MeshRenderer", {{"levels", Json::array({lamp})}}}}}});
  }
  Json children = Json::array();
  children.push_back({{"name", "Lights"},
                      {"position", Numbers(Dressing::StartLine(track))},
                      {"angles", Numbers({0, track.startAngle, 0})},
                      {"children", lamps}});
  for (const Dressing::Place& place : dressing.Build(track, closures)) {
    const std::string name = fmt::format("{}_{}", track.dressing, children.size());
    Json levels = Json::array({drawn(name, place.whole, 0, sight)});
    if (!place.near.parts.empty()) levels.push_back(drawn(name + "_near", place.near, 0, peopleUntil));
    if (!place.far.parts.empty()) levels.push_back(drawn(name + "_far", place.far, peopleUntil, sight));
    children.push_back({{"name", "Dressed"}, {"with", {{"MeshRenderer", {{"levels", levels}}}}}});
  }
  for (Json& box : BoxObjects(solids, numbers)) children.push_back(std::move(box));
  const Json node{{"name", "Dressing"}, {"children", children}};
  MakeFile(out / "templates" / (track.dressing + ".json"), node.dump());
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  const PlanLayout layout(ReadPlan(content / "city" / "plan.json"));
  const SignAtlas signs;
  CityMesh mesh;
  Solids solids;
  Furniture furniture(mesh, signs, solids);
  Streets streets(layout, mesh, furniture, solids);
  Houses houses(mesh, signs, furniture, solids);
  Parks parks(layout, mesh, furniture, solids);
  streets.Build();
  RoadMarks(layout, mesh).Build();
  for (const Block& block : layout.blocks) {
    streets.Ground(block);
    if (block.use == "park") parks.Build(block);
    if (block.use == "plots") houses.FillBlock(block, layout.DistrictAt(block.Centre()));
  }
  Beach(layout, mesh, furniture, solids).Build();
  Landmarks(layout, mesh, furniture, solids).Build();
  Hills(layout, mesh, solids).Build();
  ParkedCars parked(layout, mesh, solids);
  parked.Build();

  Json tracks = Json::array();
  for (const TrackPlan& plan : layout.plan.tracks) {
    const TrackData track = LayTrack(layout, plan);
    if (plan.dressed) SaveDressing(track, CloseSideStreets(layout, plan), signs, out);
    tracks.push_back(ToJson(track));
  }
  MakeFile(out / "city" / "tracks.json", tracks.dump());
  MakeFile(out / "city" / "lanes.json", ToJson(LayLanes(layout)).dump());
  MakeFile(out / "navigation" / "city", BuildNavigation(StreetsByArea(solids)));
  MakeFile(out / "pictures" / "city_signs.png", signs.GetPicture().Png());
  MakeFile(out / "pictures" / "city_map.png", DrawMap(layout, solids).Png());

  Json places = Json::array();  // where cars appear
  for (const NamedPlace& place : layout.plan.places)
    places.push_back(
        {{"name", "StartPoint_" + std::to_string(places.size() + 1)},
         {"tag", place.tag},
         {"position", {place.at.x, layout.plan.ground + 0.4f, place.at.y}},
         {"angles", {0, place.at.z, 0}},
         {"with", {{"StartPoint", Json::object()}, {"BoxCollider", {{"isTrigger", true}, {"size", {2.2, 1.6, 5}}}}}}});

  Json cars = Json::array();
  for (const ParkedCars::Stand& car : parked.stands)
    cars.push_back({{"body", car.body},
                    {"place", Numbers(car.place)},
                    {"paint", Numbers(car.paint)},
                    {"angle", std::round(car.angle)}});

  Json inGame = SolidObjects(solids, out);
  inGame.push_back({{"name", "Parked"}, {"with", {{"ParkedCars", {{"cars", cars}}}}}});
  inGame.push_back({{"name", "Drawn"}, {"children", DrawnObjects(mesh, out)}});
  inGame.push_back({{"name", "StartPoints"}, {"children", places}});
  Json objects = Json::array();
  objects.push_back({{"name", "InGameObjects"}, {"with", {{"NavMesh", {{"file", "city"}}}}}, {"children", inGame}});
  objects.push_back({{"name", "Terrain"}, {"tag", "terrain"}, {"position", {-1000, 85, -600}}});
  objects.push_back({{"name", "directionalLight"}, {"with", {{"SceneLight", Json::object()}}}});
  MakeFile(out / "scenes" / "game_newroadnetwork.json", Json{{"objects", objects}}.dump());
  Log("city: {} squares, {} boxes, {} pieces of ground", mesh.squares.size(), solids.boxes.size(),
      solids.grounds.size());
}
