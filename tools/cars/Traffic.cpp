#include "tools/cars/Traffic.h"

#include "engine/base/File.h"
#include "engine/base/Time.h"
#include "tools/cars/Material.h"

using namespace engine;

namespace {

// TrafficPaint.cpp recognises these materials by "Body" in their name.
void SaveMaterials(const std::filesystem::path& out, const Body& body, const TrafficCar& car) {
  const bool patterned = !car.Pattern.empty();
  if (patterned && !Patterns().contains(car.Pattern))
    throw std::runtime_error(fmt::format("{} has the unknown pattern {}", car.Name, car.Pattern));
  const std::string surface = patterned ? body.name + "_" + car.Pattern : body.name + "_surface",
                    skin = patterned && body.atlas.twoTone ? body.name + "_whole" : body.name;
  for (const bool far : {false, true})
    SaveMaterial(out, fmt::format("traffic/{}_Body{}", car.Name, far ? "_far" : ""), far, patterned ? "PATTERN" : "",
                 skin, surface);
}

// The glow of the lamps at night. data.x is the kind of lamp: see StrengthOf() in FrameBlock.cpp.
MeshData Lamps(const Body& body) {
  constexpr uint8_t front = 1, rear = 2;
  const ShapeData& d = body.shape.data;
  MeshBuilder lamps;
  for (const uint8_t end : {front, rear})
    for (const float side : {-1.f, 1.f}) {
      const float z = end == front ? d.front - 0.12f : d.back + 0.05f, out = end == front ? 0.25f : -0.25f;
      lamps.data[0] = end;
      lamps.colour = end == front ? vec3(0.98f, 0.92f, 0.80f) : vec3(0.95f, 0.16f, 0.10f);
      const vec3 position(side * body.shape.waistWidth(z) * 0.8f, body.shape.belt(z) - 0.1f, z + out);
      lamps.indices.insert(
          lamps.indices.end(), 3,
          lamps.Add(position, {0, 1, 0}, {end == front ? 0.62f : 0.40f, -1}));  // size, no pool of light
    }
  MeshData mesh;
  AddPart(mesh, lamps, "lamp");
  return mesh;
}

Json RoofSign(const std::filesystem::path& out, const Body& body, const TrafficCar& car) {
  // Taxis have a small one.
  const bool wide = car.Name != "Taxi";
  const ShapeData& d = body.shape.data;
  const float z = (d.axles.x + d.axles.y) / 2 - 0.1f, top = body.shape.top(z);
  MeshBuilder sign;
  sign.colour = {car.Sign.r, car.Sign.g, car.Sign.b};
  const vec3 half(wide ? 0.52f : 0.26f, 0.07f, wide ? 0.11f : 0.09f);
  sign.Box({-half.x, top - 0.03f, z - half.z}, {half.x, top + 2 * half.y, z + half.z});
  MeshData mesh;
  AddPart(mesh, sign, "prop");
  const std::string name = "cars/roof_" + car.Name;
  WriteFile(out / "meshes" / (name + ".mesh"), mesh.Pack());
  return {{"name", "RoofSign"},
          {"with", {{"MeshRenderer", {{"levels", {{{"mesh", name}, {"until", 90}}}}, {"castsShadow", false}}}}}};
}

}  // namespace

void SaveTrafficCar(const std::filesystem::path& out, const Body& body, const TrafficCar& car) {
  SaveMaterials(out, body, car);
  const std::string lamps = "cars/lamps_" + body.name;
  WriteFile(out / "meshes" / (lamps + ".mesh"), Lamps(body).Pack());

  const ShapeData& d = body.shape.data;
  const float middle = (d.front + d.back) / 2, half = std::min(d.wheelX, 0.98f), length = d.front - d.back;
  // Metres up to which each level of detail is shown. The finest level isn't used.
  constexpr float visibleUntil[] = {9, 32, 100, INFINITY};
  static_assert(std::size(visibleUntil) == Body::details - 1);
  Json levels{{{"mesh", lamps}}};  // the engine only looks for lamps in the first level
  for (int i = 0; i < Body::details - 1; ++i) {
    Json level{{"mesh", fmt::format("cars/{}_{}", body.name, i + 1)},
               {"from", i ? visibleUntil[i - 1] : 0},
               {"material", fmt::format("traffic/{}_Body{}", car.Name, i ? "_far" : "")}};
    if (std::isfinite(visibleUntil[i])) level["until"] = visibleUntil[i];
    levels.push_back(level);
  }
  Json renderer{{"levels", levels}, {"castsShadow", false}};
  if (!car.Colours.empty()) {
    const Colour paint = car.Colours[0];
    // Squared, because the shader uses linear light. It squares the packed colours itself.
    renderer["values0"] = {paint.r * paint.r, paint.g * paint.g, paint.b * paint.b, 0};
    const auto packed = [&](size_t i) { return PackColour(car.Colours[std::min(i, car.Colours.size() - 1)]); };
    renderer["values1"] = {0, 0, packed(1), packed(2)};
  }
  Json shell{{"name", "Body"}, {"position", Numbers({0, -pivot, -middle})}, {"with", {{"MeshRenderer", renderer}}}};
  if (car.Sign.a > 0) shell["children"] = Json::array({RoofSign(out, body, car)});

  // The level of detail depends on the nearest point of the body, and a wheel may be nearly a car's length farther
  // away. The wheels stay until the body has painted ones.
  const float wheelsUntil = visibleUntil[1] + std::max(4.f, length - 1);
  Json children = Json::array({shell}), front = Json::array(), rear = Json::array();
  for (int i = 0; i < 4; ++i) {
    const bool right = i % 2, ahead = i < 2;
    const std::string name = fmt::format("Wheel{}", i + 1);
    (ahead ? front : rear).push_back(name);
    const vec3 position((right ? 1.f : -1.f) * d.wheelX, d.wheelRadius - pivot,
                        (ahead ? d.axles.x : d.axles.y) - middle);
    const Json tyre{{{"mesh", "cars/wheel_" + body.name + "_1"}, {"until", visibleUntil[0]}},
                    {{"mesh", "cars/wheel_" + body.name + "_2"}, {"from", visibleUntil[0]}, {"until", wheelsUntil}}};
    children.push_back({{"name", name},
                        {"position", Numbers(position)},
                        {"children",
                         {{{"name", "Tyre"},
                           {"angles", Numbers({0, right ? 0.f : 180.f, 0})},
                           {"with", {{"MeshRenderer", {{"levels", tyre}, {"castsShadow", false}}}}}}}}});
  }

  constexpr float clearance = 0.12f;  // metres above the road
  const float high = d.height - 0.1f;
  Json components;
  components["RigidBody"] = {{"mass", 1250},
                             {"useGravity", false},
                             {"damping", 0.3},
                             {"angularDamping", 0.9},
                             {"centreOfMass", Numbers({0, -0.1f, 0})}};
  components["BoxCollider"] = {{"centre", Numbers({0, (clearance + high) / 2 - pivot, 0})},
                               {"size", Numbers({2 * half - 0.05f, high - clearance, length - 0.1f})}};
  components["GroundShadow"] = ShadowOf(body.shape, middle);
  components["GroundShadow"]["body"] = "Body";
  components["TrafficSystemVehicle"] = {{"m_rigidbody", "."},
                                        {"m_collider", "."},
                                        {"body", "Body"},
                                        {"m_wheelsFront", front},
                                        {"m_wheelsRear", rear},
                                        {"m_wheelRotMultiplier", glm::degrees(Time::fixedStep / d.wheelRadius)},
                                        {"m_offsetPosVal", Numbers({0, -pivot, 0})},
                                        {"m_rotationSpeed", 6},
                                        {"m_vehicleCheckDist", std::max(5.5f, length + 1)},
                                        {"halfLength", length / 2}};
  const Json node{{"from", "cars/traffic"},
                  {"name", car.Name},
                  {"layer", "TrafficSystem"},
                  {"with", components},
                  {"children", children}};
  WriteFile(out / "templates/Traffic Cars" / (car.Name + ".json"), node.dump(1));
}
