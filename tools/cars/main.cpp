// Builds the cars: bodies and wheels with their textures and materials, and a template for each car in the catalogue.
#include "engine/base/File.h"
#include "engine/base/Parallel.h"
#include "tools/Table.h"
#include "tools/cars/Body.h"
#include "tools/cars/Material.h"
#include "tools/cars/Thumbnail.h"
#include "tools/cars/Traffic.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

// Metres up to which each level of detail is shown. The fourth has painted wheels (Body::FarWheels), the last has none,
// and neither has extras. Levels that end within `maxDetailDistance` (VKX_CarControllerV3.h) get dents in the game.
constexpr float bodySeen[] = {3.2f, 10.5f, 36, 110, INFINITY};
static_assert(std::size(bodySeen) == Body::details);
constexpr float wheelsSeen = bodySeen[2];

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

void SavePicture(const fs::path& out, const std::string& name, const Picture& pixels) {
  WriteFile(out / fmt::format("pictures/cars/{}.webp", name), pixels.Webp());
}

// Saves two materials: one for close range and one for a distance.
void SaveMaterials(const fs::path& out, const std::string& name, const std::string& texture, const std::string& detail,
                   const char* defines) {
  for (const bool far : {false, true})
    SaveMaterial(out, (far ? "carfar_" : "car_") + name, far, defines, texture, detail);
}

// Saves the textures of a body, and their materials, both plain and with each paint pattern.
void SavePictures(const fs::path& out, const Body& body) {
  const Atlas& atlas = body.atlas;
  const std::string &name = body.name, surface = name + "_surface", whole = atlas.twoTone ? name + "_whole" : name;
  SavePicture(out, name, atlas.skin);
  if (atlas.twoTone) SavePicture(out, whole, atlas.whole);
  SavePicture(out, surface, atlas.surface);
  SaveMaterials(out, name, name, surface, "");
  for (const auto& [pattern, patternFunction] : Patterns()) {
    const std::string patterned = name + "_" + pattern;
    SavePicture(out, patterned, atlas.WithPattern(body.shape, patternFunction));
    SaveMaterials(out, patterned, whole, patterned, "PATTERN");
  }
}

// The position of the hood camera, as z and height: above the hood, where the steep rise of the windscreen begins.
vec2 HoodCamera(const Shape& shape) {
  const float front = shape.data.front - 0.3f;
  const auto rise = [&](float z) { return (shape.top(z - 0.05f) - shape.top(z)) / 0.05f; };
  float steepest = 0, z = front;
  for (float at = front; at > 0; at -= 0.05f) steepest = std::max(steepest, rise(at));
  while (z > 0 && rise(z) < 0.75f * steepest) z -= 0.05f;
  z = std::max(z, shape.data.axles.x - 0.3f);  // a long hood would hide the road
  return {z, shape.top(z) + 0.22f};
}

// The handling of a body, from content/cars/driving.json, which explains the fields.
struct Driving {
  std::string Body, Driven = "rear";
  float Tail = 1.6f, Nose = 0, Swing = 1;
  vec2 Lock{40, 15};
  float Quick = 0.12f;
  vec2 Lean{1.2f, 3};
};
FIELDS(Driving, Body, Driven, Tail, Nose, Swing, Lock, Quick, Lean)

// A car of the catalogue: the body that it uses, and what is special about it. See "Cars" in content/cars/bodies.json.
struct Choice {
  int CarId = 0;
  std::string Body;
  int Gears = 6;
  // Seconds that a gear change takes.
  float Shift = 0.1f;
  int Rim = -1;  // −1 = that of the body
  // Names of extras: see Body::Extras().
  std::vector<std::string> Wears;
};
FIELDS(Choice, CarId, Body, Gears, Shift, Rim, Wears)

struct Catalogue {  // content/cars/bodies.json
  std::vector<BodyData> Bodies;
  std::vector<std::string> Plates;
  std::vector<Choice> Cars;
};
FIELDS(Catalogue, Bodies, Plates, Cars)

// The reference car. Springs are scaled with a car's mass, and the grip of its tyres is divided by it, as in the garage
// (CarDataManager::CalculateCarStats). So a heavy car drives as shown there, and its mass only matters in collisions.
constexpr float referenceMass = 1300, referenceRadius = 0.34f;

// Larger wheels turn the torque of engine and brakes into less force. The car is made lighter by the same factor, so
// that it still drives as its record says.
float MassOf(const Json& car, const ShapeData& body) {
  return car.at("Mass").get<float>() * referenceRadius / body.wheelRadius;
}

// Front-wheel drive pulls a car into its bends. Less grip compensates for this advantage.
float SideGrip(const Driving& drive) {
  if (drive.Driven == "front") return 0.915f;
  if (drive.Driven == "all") return 0.955f;
  if (drive.Driven == "rear") return 1;
  throw std::runtime_error(
      fmt::format("driving.json: a car drives by its front, rear or all wheels, not by \"{}\"", drive.Driven));
}

Json Controller(const Driving& drive, const Choice& choice, float massRatio) {
  Json car{{"totalGears", choice.Gears},
           {"gearShiftingDelay", choice.Shift},
           {"steerAngle", drive.Lock.x},
           {"highspeedsteerAngle", drive.Lock.y},
           {"steerHelperAngularVelStrength", drive.Quick},
           {"antiRollFrontHorizontal", 10000 * massRatio},
           {"antiRollRearHorizontal", 10000 * massRatio},
           {"airborneRollRotationCorrection", 3000 * massRatio},
           {"airbornePitchRotationCorrection", 3000 * massRatio}};
  if (drive.Driven == "front") car["_wheelTypeChoise"] = "FWD";
  if (drive.Driven == "all") {
    car["_wheelTypeChoise"] = "BIASED";
    car["biasedWheelTorque"] = 60;
  }
  return car;
}

std::string WheelMesh(const Body& body, int rim) {
  return rim < 0 || rim == body.shape.data.rim ? "wheel_" + body.name : fmt::format("wheel_{}_rim{}", body.name, rim);
}

// Adds two objects for each wheel: its physics, and its model. `tyre`: the detail levels of that model.
void AddWheels(Json& children, const ShapeData& d, const Driving& drive, const Json& car, const Json& tyre) {
  const float mass = car.at("Mass").get<float>(), massRatio = MassOf(car, d) / referenceMass,
              grip = SideGrip(drive) * referenceMass / mass;
  // Metres by which the springs of a standing car can still be compressed. This follows from "spring" below: if you
  // change that, adjust this, too, otherwise cars sit too high or too low.
  constexpr float remainingTravel = 0.095f;
  const char* corners[] = {"FrontLeft", "FrontRight", "RearLeft", "RearRight"};
  for (int i = 0; i < 4; ++i) {
    const bool right = i % 2;
    const float x = (right ? 1.f : -1.f) * d.wheelX, z = (i < 2 ? d.axles.x : d.axles.y) - (d.axles.x + d.axles.y) / 2;
    const vec3 centre((right ? 1.f : -1.f) * (d.wheelX - d.tyreWidth / 2), d.wheelRadius + remainingTravel - pivot, z);
    children.push_back({{"name", std::string("Wheel") + corners[i]},
                        {"position", Numbers(centre)},
                        {"radius", d.wheelRadius},
                        {"spring", 35000 * massRatio},
                        {"damper", 4500 * massRatio},
                        {"forwardStiffness", 1.4f * referenceMass / mass},
                        {"sidewaysStiffness", (i < 2 ? 1 : drive.Tail) * grip}});
    children.push_back({{"name", std::string("Model") + corners[i]},
                        {"position", Numbers({centre.x, d.wheelRadius - pivot, z})},
                        {"children",
                         {{{"name", "Tyre"},
                           {"position", Numbers({x - centre.x, 0, 0})},
                           {"angles", Numbers({0, right ? 0.f : 180.f, 0})},
                           {"levels", tyre}}}}});
  }
}

// The template of one car. It adds the geometry to content/templates/cars/common.json, which gives the children their
// components by name.
Json Template(const Body& body, const Driving& drive, const Choice& choice, const Json& car, const Json& paint) {
  const ShapeData& d = body.shape.data;
  const float mass = MassOf(car, d);
  const float middle = (d.axles.x + d.axles.y) / 2;  // the origin is midway between the axles
  const float half = std::min(d.wheelX, 0.98f), front = d.front - 0.05f - middle, back = d.back + 0.05f - middle;
  const float roof = d.height - 0.05f, length = front - back;
  const Json shadow = ShadowOf(body.shape, middle);
  const auto [belt, cabinBack, cabinFront, cabinHalf] = shadow.at("cabin").get<std::array<float, 4>>();

  Json children = Json::array();
  const auto box = [&](const char* name, vec3 low, vec3 high) {
    children.push_back(
        {{"name", name},
         {"with", {{"BoxCollider", {{"centre", Numbers((low + high) * 0.5f)}, {"size", Numbers(high - low)}}}}}});
  };
  box("Bottom", {-half + 0.05f, 0.20f - pivot, back}, {half - 0.05f, belt - pivot, front});
  box("Top", {-half * 0.75f, belt - pivot, cabinBack}, {half * 0.75f, roof - pivot, cabinFront});
  Json shell = Json::array({{{"name", "Body"},
                             {"position", Numbers({0, -pivot, -middle})},
                             {"levels", Levels(body.name, {std::begin(bodySeen), std::end(bodySeen)})}}});
  Json painted = Json::array({"chassis/Body"});
  if (!choice.Wears.empty()) {
    const Json levels = Levels(fmt::format("extras_{}", choice.CarId), {bodySeen[0], bodySeen[1], wheelsSeen});
    shell.push_back({{"name", "Extras"},
                     {"position", Numbers({0, -pivot, -middle})},
                     {"with", {{"MeshRenderer", {{"levels", levels}, {"castsShadow", false}}}}}});
    painted.push_back("chassis/Extras");
  }
  // In degrees per m/s². Under braking the body pitches a little more than it rolls in bends. VKX_Chassis pitches it
  // further when the car accelerates.
  const float lean = drive.Lean.x / 10;
  children.push_back(
      {{"name", "chassis"},
       {"with", {{"VKX_Chassis", {{"rollPerForce", lean}, {"pitchPerForce", lean * 1.15f}, {"most", drive.Lean.y}}}}},
       {"children", shell}});
  children.push_back({{"name", "COM"}, {"position", Numbers({0, 0, drive.Nose})}});
  const vec2 hood = HoodCamera(body.shape);
  children.push_back({{"name", "HoodCamera"}, {"position", Numbers({0, hood.y - pivot, hood.x - middle})}});
  for (const char* side : {"Left", "Right"})
    for (const bool rear : {false, true}) {
      const float z = rear ? d.back + 0.05f : d.front - 0.15f, x = body.shape.waistWidth(z) * 0.8f;
      children.push_back(
          {{"name", fmt::format("{}Light{}", rear ? "Brake" : "Head", side)},
           {"position", Numbers({side[0] == 'L' ? -x : x, body.shape.belt(z) - 0.1f - pivot, z - middle})}});
    }
  // The level of detail depends on the nearest point of the body, and a wheel may be nearly a car's length farther
  // away. The wheels stay until the body has painted ones.
  const Json tyre = Levels(WheelMesh(body, choice.Rim), {bodySeen[0], bodySeen[1], wheelsSeen + length});
  AddWheels(children, d, drive, car, tyre);
  return {{"from", "cars/common"},
          {"name", car.at("PrefabName")},
          {"mass", mass},
          {"inertiaSize", Numbers({1.8f, 1.2f, length * std::sqrt(drive.Swing)})},
          {"half", shadow.at("half")},
          {"cabin", shadow.at("cabin")},
          {"above", shadow.at("above")},
          {"with",
           {{"VKX_CarControllerV3", Controller(drive, choice, mass / referenceMass)},
            {"CarShopModel", {{"carId", car.at("Id")}}},
            {"CarSkinMaterialSwapper",
             {{"paint", paint},
              {"skinSwapModels", painted},
              {"skinMaterialFlags", std::vector<bool>(painted.size(), true)}}}}},
          {"children", children}};
}

struct Paint {
  std::string path, pattern, driver, finish;  // `finish`: only for the game
  std::vector<Colour> colours;
};
FIELDS(Paint, path, pattern, driver, finish, colours)

// Saves the texture and materials that CarPaint::Cover() puts on the car of a boss.
void SaveBoss(const fs::path& out, const Body& body, const Paint& paint) {
  if (paint.pattern.empty()) throw std::runtime_error("the paint of a boss needs a pattern");
  const std::string card = ReadFileOrThrow(out / "pictures/UI/Portraits" / (paint.driver + ".webp")),
                    picture = body.name + "_" + paint.driver, patterned = body.name + "_" + paint.pattern;
  SavePicture(out, picture, body.DrivenBy(bodywork::Portrait(Picture::Parse(card))));
  SaveMaterials(out, patterned + "_" + paint.driver, picture, patterned, "PATTERN");
}

Picture Photograph(const Body& body, const Choice& choice, const Paint& paint) {
  const ShapeData& d = body.shape.data;
  const Atlas& atlas = body.atlas;
  const bool patterned = !paint.pattern.empty();
  const Picture surface = patterned ? atlas.WithPattern(body.shape, Patterns().at(paint.pattern)) : atlas.surface;
  Thumbnail::Look look{patterned ? atlas.whole : atlas.skin, surface, {}};
  for (size_t i = 0; i < 3; ++i) {
    const Colour& c = paint.colours[std::min(i, paint.colours.size() - 1)];
    look.colours[i] = {c.r, c.g, c.b};
  }
  Bounds subject = body.meshes[0].GetBounds();
  subject.low.y = 0;
  Thumbnail photo(subject);
  photo.Draw(body.meshes[0], mat4(1), look);
  if (!choice.Wears.empty()) photo.Draw(body.Extras(0, choice.Wears), mat4(1), look);
  const MeshData wheel = body.Wheel(0, choice.Rim < 0 ? d.rim : choice.Rim);
  for (const float axle : {d.axles.x, d.axles.y})
    for (const float side : {-1.f, 1.f})
      photo.Draw(wheel,
                 glm::translate(mat4(1), {side * d.wheelX, d.wheelRadius, axle}) * glm::scale(mat4(1), {side, 1, side}),
                 look);
  return photo.Develop();
}

// A parked car: the same levels of detail as a rival, without the finest. At close range its mesh includes the wheels.
// Further away, the city draws a simple car, which has to fit inside this body: see tools/city/streets/ParkedCars.cpp.
void SaveParked(const fs::path& out, const Body& body) {
  const auto triangles = [](const MeshData& mesh) {
    MeshBuilder builder;
    builder.vertices = mesh.vertices;
    builder.indices = mesh.indices;
    return builder;
  };
  const ShapeData& d = body.shape.data;
  const std::string name = "cars/parked_" + body.name, material = "parked_" + body.name;
  const auto saveWithWheels = [&](int detail) {
    MeshBuilder whole = triangles(body.meshes[detail]), wheel = triangles(body.wheels[detail]);
    for (Vertex& v : wheel.vertices) v.data[2] = 0;  // now relative to the car, not to the wheel's centre
    for (const float axle : {d.axles.x, d.axles.y})
      for (const float side : {-1.f, 1.f})
        whole.Append(wheel, glm::translate(mat4(1), {side * d.wheelX, d.wheelRadius, axle}) *
                                glm::scale(mat4(1), {side, 1, side}));
    MeshData mesh;
    AddPart(mesh, whole, "carfar_" + body.name);
    const std::string file = fmt::format("{}_{}", name, detail);
    WriteFile(out / "meshes" / (file + ".mesh"), mesh.Pack());
    return file;
  };
  SaveMaterial(out, material, /*far*/ true, "PARKED", body.name, body.name + "_surface");
  // The game removes models beyond `sight` in game/driving/vehicles/ParkedCars.cpp. The last distance must be smaller.
  const Json levels{{{"mesh", saveWithWheels(1)}, {"until", bodySeen[1]}, {"material", material}},
                    {{"mesh", saveWithWheels(2)}, {"from", bodySeen[1]}, {"until", 30}, {"material", material}},
                    {{"mesh", "cars/" + body.name + "_3"}, {"from", 30}, {"until", 75}, {"material", material}}};
  const Json node{{"name", "Parked"}, {"with", {{"MeshRenderer", {{"levels", levels}, {"castsShadow", false}}}}}};
  WriteFile(out / "templates" / (name + ".json"), node.dump(1));
}

void SaveBody(const fs::path& out, Body& body, const std::vector<std::string>& plates) {
  body.Build(plates);
  for (int k = 0; k < Body::details; ++k)
    WriteFile(out / fmt::format("meshes/cars/{}_{}.mesh", body.name, k), body.meshes[k].Pack());
  for (int k = 0; k < Body::wheelDetails; ++k)
    WriteFile(out / fmt::format("meshes/cars/wheel_{}_{}.mesh", body.name, k), body.wheels[k].Pack());
  SavePictures(out, body);
  SaveParked(out, body);
}

std::vector<std::unique_ptr<Body>> BuildBodies(const Catalogue& catalogue, const fs::path& out,
                                               const std::map<std::string, Shape>& shapes) {
  std::vector<std::unique_ptr<Body>> bodies;
  for (const BodyData& plan : catalogue.Bodies)
    WithContext("bodies.json: the body " + plan.Name, [&] {
      const std::string& shape = plan.Base.empty() ? plan.Name : plan.Base;
      if (!shapes.contains(shape)) throw std::runtime_error("there is no shape " + shape);
      bodies.push_back(std::make_unique<Body>(shapes.at(shape), plan));
    });
  ParallelFor(int(bodies.size()), [&](int i) {
    Body& body = *bodies[i];
    WithContext("the body " + body.name, [&] { SaveBody(out, body, catalogue.Plates); });
  });
  return bodies;
}

// Saves the extras and the special wheels of one car.
void SaveChoice(const fs::path& out, const Body& body, const Choice& choice) {
  for (int k = 0; k < Body::wheelDetails; ++k) {
    if (!choice.Wears.empty())
      WriteFile(out / fmt::format("meshes/cars/extras_{}_{}.mesh", choice.CarId, k),
                body.Extras(k, choice.Wears).Pack());
    if (const std::string wheel = WheelMesh(body, choice.Rim); wheel != "wheel_" + body.name)
      WriteFile(out / fmt::format("meshes/cars/{}_{}.mesh", wheel, k), body.Wheel(k, choice.Rim).Pack());
  }
}

// Saves a template for each model in the catalogue, and a thumbnail of each skin for those that players can own. Their
// first paint is that of their first skin; a boss has a paint of its own. Other rivals drive the players' models in
// other paints.
void SaveCars(const fs::path& content, const fs::path& out, const std::vector<Choice>& choices,
              const std::vector<std::unique_ptr<Body>>& bodies) {
  const auto paints = ReadTable<std::vector<Paint>>(content / "cars/paints.json");
  for (const Paint& paint : paints)  // including those that no thumbnail shows
    if (!paint.pattern.empty() && !Patterns().contains(paint.pattern))
      throw std::runtime_error(fmt::format("{} has the unknown pattern {}", paint.path, paint.pattern));
  const auto driving = ReadTable<std::vector<Driving>>(content / "cars/driving.json");
  const Json cars = ReadJson(content / "resources/Data/CarData.json"),
             skinDatabase = ReadJson(content / "resources/Databases/SkinsDatabase.json");
  std::map<int, Json> records, skins;
  for (const Json& car : cars.at("CarsData")) records[car.at("Id")] = car;
  for (const Json& car : skinDatabase.at("carSkins")) skins[car.at("carId")] = car.at("skins");
  const auto paintOf = [&](const std::string& material) -> const Paint& {
    const auto paint = std::ranges::find(paints, material, &Paint::path);
    return paint == paints.end() ? throw std::runtime_error("there is no paint " + material) : *paint;
  };

  // Saves the paints of all bosses who drive this model. Their records may have other ids than this car.
  const auto saveBosses = [&](const std::string& model, const Body& body) {
    for (const auto& [id, record] : records)
      if (record.at("PrefabName") == model && record.contains("SkinMaterialPath"))
        if (const Paint& paint = paintOf(record["SkinMaterialPath"]); !paint.driver.empty())
          WithContext(paint.path, [&] { SaveBoss(out, body, paint); });
  };
  const auto save = [&](const Choice& choice) {
    if (!records.contains(choice.CarId)) throw std::runtime_error("CarData.json has no car with this Id");
    const Json& record = records.at(choice.CarId);
    const bool playable = skins.contains(choice.CarId);
    const std::string material = playable ? skins.at(choice.CarId).at(0).at("material") : record.at("SkinMaterialPath"),
                      name = record.at("PrefabName");
    const auto body = std::ranges::find(bodies, choice.Body, [](const auto& b) { return b->name; });
    const auto drive = std::ranges::find(driving, choice.Body, &Driving::Body);
    if (body == bodies.end() || drive == driving.end())
      throw std::runtime_error(name + " has no body or no way to drive");
    paintOf(material);  // throws if it is missing
    SaveChoice(out, **body, choice);
    saveBosses(name, **body);
    WriteFile(out / "templates/Playable Cars" / (name + ".json"),
              Template(**body, *drive, choice, record, material).dump(1));
    if (!playable) return;
    for (const Json& skin : skins.at(choice.CarId)) {
      const bool first = &skin == &skins.at(choice.CarId).front();
      const std::string picture = first ? name + "_thumb" : skin.at("guid").get<std::string>();
      WriteFile(out / "pictures/Playable Cars/Thumbnails" / (picture + ".webp"),
                Photograph(**body, choice, paintOf(skin.at("material"))).Webp());
    }
  };
  ParallelFor(int(choices.size()), [&](int i) {
    const Choice& choice = choices[i];
    WithContext(fmt::format("car {}", choice.CarId), [&] { save(choice); });
  });
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  // Otherwise cars that no longer exist would remain.
  for (const char* folder : {"Playable Cars", "Traffic Cars"}) fs::remove_all(out / "templates" / folder);
  const std::map<std::string, Shape (*)(ShapeData)> painters{
      {"compact", MakeCompact}, {"sports", MakeSports}, {"van", MakeVan}};
  std::map<std::string, Shape> shapes;
  for (const ShapeData& data : ReadTable<std::vector<ShapeData>>(content / "cars/shapes.json"))
    WithContext("shapes.json: the shape " + data.name, [&] {
      if (!painters.contains(data.name)) throw std::runtime_error("no code in tools/cars builds it");
      shapes.emplace(data.name, painters.at(data.name)(data));
    });
  const auto catalogue = ReadTable<Catalogue>(content / "cars/bodies.json");
  const auto bodies = BuildBodies(catalogue, out, shapes);
  SaveCars(content, out, catalogue.Cars, bodies);
  for (const TrafficCar& car : ReadTable<std::vector<TrafficCar>>(content / "cars/traffic.json")) {
    const auto body = std::ranges::find_if(bodies, [&](const auto& b) { return b->name == car.Body; });
    if (body == bodies.end()) throw std::runtime_error("no body for the traffic car " + car.Name);
    SaveTrafficCar(out, **body, car);
  }
}
