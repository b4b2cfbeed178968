// Builds the cars: bodies and wheels with their pictures and materials, and a template for each car of the catalogue.
#include <fstream>

#include "engine/base/Log.h"
#include "engine/base/Parallel.h"
#include "tools/cars/Body.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

constexpr float pivot = 0.4f;  // metres of a car's origin above the road

void Save(const fs::path& file, const std::string& bytes) {
  fs::create_directories(file.parent_path());
  std::ofstream(file, std::ios::binary) << bytes;
}

Json Read(const fs::path& file) {
  std::ifstream in(file);
  return ParseJson(std::string((std::istreambuf_iterator<char>(in)), {}), file.string());
}

Json Numbers(vec3 v) { return Json::array({v.x, v.y, v.z}); }

Json Levels(const std::string& mesh, const std::vector<float>& until) {
  Json levels = Json::array();
  float from = 0;
  for (size_t i = 0; i < until.size(); ++i) {
    Json level{{"mesh", fmt::format("cars/{}_{}", mesh, i)}, {"from", from}};
    if (std::isfinite(until[i])) level["until"] = until[i];
    levels.push_back(std::move(level));
    from = until[i];
  }
  return levels;
}

// A picture and two materials, for near and far, as they are and again for each pattern of paint.
void SavePictures(const fs::path& out, const Body& body) {
  const Atlas& atlas = body.atlas;
  const auto picture = [&](const std::string& name, const Picture& pixels) {
    Save(out / fmt::format("pictures/cars/{}.png", name), pixels.Png());
  };
  const auto materials = [&](const std::string& name, const std::string& texture, const std::string& detail,
                             const char* defines) {
    int order = 10;
    for (const char* shader : {"car", "carfar"}) {
      const Json text{{"shader", shader}, {"defines", defines},           {"order", order++},
                      {"casts", false},   {"texture", "cars/" + texture}, {"detail", "cars/" + detail}};
      Save(out / fmt::format("materials/{}_{}.json", shader, name), text.dump());
    }
  };
  const std::string &name = body.name, surface = name + "_surface", whole = atlas.twoTone ? name + "_whole" : name;
  picture(name, atlas.skin);
  if (atlas.twoTone) picture(whole, atlas.whole);
  picture(surface, atlas.surface);
  materials(name, name, surface, "");
  for (const auto& [pattern, shares] : Patterns()) {
    const std::string patterned = name + "_" + pattern;
    picture(patterned, atlas.WithPattern(body.shape, shares));
    materials(patterned, whole, patterned, "PATTERN");
  }
}

// The geometry of one car over the template that all have in common.
Json Template(const Body& body, const Json& car, const Json& paint) {
  const ShapeData& d = body.shape.data;
  const float middle = (d.axles.x + d.axles.y) / 2;  // the origin lies midway between the axles
  const float half = std::min(d.wheelX, 0.98f), front = d.front - 0.05f - middle, back = d.back + 0.05f - middle;
  const float belt = body.shape.belt(0), roof = d.height - 0.05f, length = front - back;

  Json children = Json::array();
  const auto box = [&](const char* name, vec3 low, vec3 high) {
    children.push_back(
        {{"name", name},
         {"with", {{"BoxCollider", {{"centre", Numbers((low + high) * 0.5f)}, {"size", Numbers(high - low)}}}}}});
  };
  box("Bottom", {-half + 0.05f, 0.20f - pivot, back}, {half - 0.05f, belt - pivot, front});
  box("Top", {-half * 0.75f, belt - pivot, back + length * 0.12f},
      {half * 0.75f, roof - pivot, front - length * 0.32f});
  children.push_back({{"name", "chassis"},
                      {"children",
                       {{{"name", "Body"},
                         {"position", Numbers({0, -pivot, -middle})},
                         {"levels", Levels(body.name, {3.2f, 10.5f, 36, 110, INFINITY})}}}}});
  const char* corners[] = {"FrontLeft", "FrontRight", "RearLeft", "RearRight"};
  for (int i = 0; i < 4; ++i) {
    const bool right = i % 2;
    const float x = (right ? 1.f : -1.f) * d.wheelX, z = (i < 2 ? d.axles.x : d.axles.y) - middle;
    const vec3 centre((right ? 1.f : -1.f) * (d.wheelX - d.tyreWidth / 2), d.wheelRadius + 0.095f - pivot, z);
    children.push_back(
        {{"name", std::string("Wheel") + corners[i]}, {"position", Numbers(centre)}, {"radius", d.wheelRadius}});
    children.push_back({{"name", std::string("Model") + corners[i]},
                        {"position", Numbers({centre.x, d.wheelRadius - pivot, z})},
                        {"children",
                         {{{"name", "Tyre"},
                           {"position", Numbers({x - centre.x, 0, 0})},
                           {"angles", Numbers({0, right ? 0.f : 180.f, 0})},
                           {"levels", Levels("wheel_" + body.name, {3.2f, 10.5f, 36 + length})}}}}});
  }
  return {{"from", "cars/common"},
          {"name", car.at("PrefabName")},
          {"mass", car.at("Mass")},
          {"inertiaSize", Numbers({1.8f, 1.2f, length})},
          {"half", Numbers({d.wheelX, d.height * 0.97f, length / 2})},
          {"cabin", {belt, back + length * 0.12f, front - length * 0.32f, half * 0.7f}},
          {"above", pivot},
          {"with", {{"CarShopModel", {{"carId", car.at("Id")}}}, {"CarSkinMaterialSwapper", {{"paint", paint}}}}},
          {"children", children}};
}

}  // namespace

int main(int count, char** arguments) {
  if (count < 3) return 1;
  const fs::path content = arguments[1], in = content / "cars", out = arguments[2];
  struct Shapes {
    std::vector<ShapeData> shapes;
  } read;
  ReadContext context;
  ReadValue(Read(in / "shapes.json").at("shapes"), read.shapes, context);
  std::vector<BodyData> plans;
  const Json bodiesFile = Read(in / "bodies.json");
  ReadValue(bodiesFile.at("Bodies"), plans, context);
  for (const std::string& fault : context.errors) LogError("cars: {}", fault);
  if (!context.errors.empty()) return 1;

  std::map<std::string, Shape> shapes;
  for (const ShapeData& data : read.shapes)
    shapes.emplace(data.name, data.name == "sports" ? MakeSports(data)
                              : data.name == "van"  ? MakeVan(data)
                                                    : MakeCompact(data));
  std::vector<std::unique_ptr<Body>> bodies;
  for (const BodyData& plan : plans)
    bodies.push_back(std::make_unique<Body>(shapes.at(plan.Base.empty() ? plan.Name : plan.Base), plan));
  ParallelFor(int(bodies.size()), [&](int i) {
    Body& body = *bodies[size_t(i)];
    body.Build();
    for (int k = 0; k < Body::details; ++k)
      Save(out / fmt::format("meshes/cars/{}_{}.mesh", body.name, k), body.meshes[k].Pack());
    for (int k = 0; k < Body::wheelDetails; ++k)
      Save(out / fmt::format("meshes/cars/wheel_{}_{}.mesh", body.name, k), body.wheels[k].Pack());
    SavePictures(out, body);
  });

  std::map<int, std::string> bodyOf;
  for (const Json& car : bodiesFile.at("Cars")) bodyOf[car.at("CarId")] = car.at("Body");
  // Rivals drive the players' models in other paints.
  std::map<int, Json> firstPaint;
  const Json skins = Read(content / "resources/Databases/SkinsDatabase.json");
  const Json catalogue = Read(content / "resources/Data/CarData.json");
  for (const Json& car : skins.at("carSkins"))
    firstPaint[car.at("carId")] = car.at("skins").at(0).at("material");
  for (const Json& car : catalogue.at("CarsData")) {
    const int id = car.at("Id");
    if (!firstPaint.count(id)) continue;
    const auto body =
        std::find_if(bodies.begin(), bodies.end(), [&](const auto& b) { return b->name == bodyOf.at(id); });
    Save(out / "templates" / "Playable Cars" / (car.at("PrefabName").get<std::string>() + ".json"),
         Template(**body, car, firstPaint[id]).dump(1));
  }
}
