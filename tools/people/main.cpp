// Builds the passengers, as templates whose parts are moved by an Animator, and the rings where they wait and get out;
// the pedestrians; and the arrow above the player's car.
#include "engine/base/File.h"
#include "engine/base/Json.h"
#include "game/driving/city/people/WalkPlan.h"
#include "tools/people/Body.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

Json Place(vec3 v) { return Json::array({v.x, v.y, v.z}); }

// Saves the templates and meshes of the passengers. content/clips/person.json animates their parts by name.
class People {
 public:
  explicit People(fs::path out) : out(std::move(out)) {}

  void Save(const std::string& person, const Look& look) {
    const Body body = BuildBody(look);
    name = person;
    const vec3 mirrored(-1, 1, 1);
    const auto arm = [&](const char* side, vec3 mirror, bool holds) {
      Json fore = Part("Fore", Joints::elbow, "forearm", body.foreArm);
      if (holds && !body.held.Empty()) fore["children"] = Json::array({Part("Held", {0, 0, 0}, "held", body.held)});
      Json upper = Part(side, Joints::shoulder * mirror, "upper_arm", body.upperArm);
      upper["children"] = Json::array({fore});
      return upper;
    };
    const auto leg = [&](const char* side, vec3 mirror) {
      Json thigh = Part(side, Joints::hip * mirror, "thigh", body.thigh);
      thigh["children"] = Json::array({Part("Shin", Joints::knee, "shin", body.shin)});
      return thigh;
    };
    Json trunk = Part("Trunk", {0, 0, 0}, "trunk", body.trunk);
    trunk["children"] = Json::array({Part("Head", Joints::neck, "head", body.head), arm("RightArm", vec3(1), false),
                                     arm("LeftArm", mirrored, true)});
    Json hips{{"name", "Hips"}, {"position", Place(Joints::hips)}};
    hips["children"] = Json::array({trunk, leg("RightLeg", vec3(1)), leg("LeftLeg", mirrored)});
    Json whole{{"name", name}, {"scale", Place(vec3(look.size))}, {"children", Json::array({hips})}};
    if (!body.beside.Empty()) whole["children"].push_back(Part("Beside", {0, 0, 0}, "beside", body.beside));
    whole["with"]["Animator"]["clips"] = "person";
    whole["with"]["GroundShadow"] = {{"half", {0.22, 1.7, 0.16}}, {"cabin", {0.9, -0.12, 0.12, 0.2}}};
    WriteFile(out / "templates/people" / (name + ".json"), whole.dump());
  }

 private:
  Json Part(const char* part, vec3 position, const char* kind, const MeshBuilder& shape) const {
    const std::string file = fmt::format("people/{}_{}", name, kind);
    MeshData mesh;
    AddPart(mesh, shape, "prop");
    WriteFile(out / "meshes" / (file + ".mesh"), mesh.Pack());
    Json made{{"name", part}, {"position", Place(position)}};
    made["with"]["MeshRenderer"]["levels"] = Json::array({{{"mesh", file}, {"until", peopleSeenUntil}}});
    return made;
  }

  fs::path out;
  std::string name;
};

// They carry nothing, and their clothes get their colours in the city.
struct Pedestrian : Look {};
FIELDS(Pedestrian, skin, hair, shoes, style, skirt, size)

// Pedestrians have no skeleton. content/shaders/person.glsl animates their limbs, whose numbers are stored in the
// vertices, and colours their clothes.
class Pedestrians {
 public:
  explicit Pedestrians(fs::path out) : out(std::move(out)) {}

  void Save(int number, const Look& look) {
    constexpr float nearUntil = 16, cutOutFrom = 60;  // metres
    const std::string name = fmt::format("people/pedestrian_{}", number);
    Json levels = Json::array();
    const auto level = [&](const char* ending, const MeshBuilder& shape, float from, float until) {
      MeshData mesh;
      AddPart(mesh, shape, "person");
      WriteFile(out / "meshes" / (name + ending + ".mesh"), mesh.Pack());
      levels.push_back({{"mesh", name + ending}, {"from", from}, {"until", until}});
    };
    level("_near", Whole(look), 0, nearUntil);
    level("_far", Plain(look), nearUntil, cutOutFrom);
    level("_cut", CutOut(look), cutOutFrom, peopleSeenUntil);

    Json model{{"name", "Model"}, {"scale", Place(vec3(look.size))}};
    model["with"] = {{"MeshRenderer", {{"levels", levels}, {"castsShadow", false}}},
                     {"PedestrianModel", Json::object()},
                     {"GroundShadow", {{"half", {0.2, 1.7, 0.16}}, {"cabin", {0.9, -0.12, 0.12, 0.18}}}}};
    Json whole{{"name", "Pedestrian"}, {"layer", "TrafficSystem"}, {"children", Json::array({model})}};
    whole["with"] = {
        {"PedestrianObject", {{"m_meshObject", "Model"}, {"m_minSpeed", 1.45}, {"m_maxSpeed", 1.7}}},
        {"CapsuleCollider", {{"isTrigger", true}, {"centre", {0, 0.9, 0}}, {"radius", 0.3}, {"height", 1.8}}}};
    WriteFile(out / "templates" / (name + ".json"), whole.dump());
  }

 private:
  // person.glsl uses the same numbers.
  enum Limb {
    None,
    LeftThigh,
    RightThigh,
    LeftShin,
    RightShin,
    LeftUpperArm,
    RightUpperArm,
    LeftForearm,
    RightForearm,
    Flat  // always faces the camera
  };
  static constexpr uint32_t top = 0xff00ff, bottom = 0x00ffff;  // placeholders for the colours of each pedestrian

  // Marks what is painted in one of the placeholder colours, so that the shader replaces it.
  static void MarkClothes(MeshBuilder& mesh) {
    for (Vertex& v : mesh.vertices) {
      const int r = v.colour[0], g = v.colour[1], b = v.colour[2];
      const bool isTop = g < 8 && r > 90 && std::abs(r - b) < 4, isBottom = r < 8 && g > 90 && std::abs(g - b) < 4;
      if (!isTop && !isBottom) continue;
      v.data[1] = isTop ? 1 : 2;
      v.colour[0] = v.colour[1] = v.colour[2] = v.colour[isTop ? 0 : 1];
    }
  }

  static MeshBuilder Whole(Look look) {
    look.top = {top};
    look.bottom = {bottom};
    const Body body = BuildBody(look);
    MeshBuilder whole;
    const auto add = [&](const MeshBuilder& part, vec3 at, Limb limb, float side = 1) {
      const size_t first = whole.vertices.size();
      whole.Append(part, glm::scale(glm::translate(mat4(1), at), vec3(side, 1, 1)));
      for (size_t i = first; i < whole.vertices.size(); ++i) whole.vertices[i].data[0] = uint8_t(limb);
    };
    const vec3 hips = Joints::hips, mirror(-1, 1, 1);
    add(body.trunk, hips, None);
    add(body.head, hips + Joints::neck, None);
    for (const float side : {-1.f, 1.f}) {
      const vec3 sideScale = side < 0 ? mirror : vec3(1);
      const bool left = side < 0;
      add(body.upperArm, hips + Joints::shoulder * sideScale, left ? LeftUpperArm : RightUpperArm, side);
      add(body.foreArm, hips + (Joints::shoulder + Joints::elbow) * sideScale, left ? LeftForearm : RightForearm, side);
      add(body.thigh, hips + Joints::hip * sideScale, left ? LeftThigh : RightThigh, side);
      add(body.shin, hips + (Joints::hip + Joints::knee) * sideScale, left ? LeftShin : RightShin, side);
    }
    MarkClothes(whole);
    return whole;
  }

  // For pedestrians that are only a few pixels high: hair, top and trousers, with two triangles each.
  static MeshBuilder CutOut(const Look& look) {
    MeshBuilder m;
    m.data[0] = Flat;
    const auto sheet = [&](float from, float to, float low, float high, uint32_t colour) {
      m.colour = HexColour(colour);
      m.Quad({-low, from, 0}, {low, from, 0}, {high, to, 0}, {-high, to, 0}, {0, 0.5f, -1});
    };
    sheet(0.02f, 0.90f, 0.13f, 0.17f, bottom);
    sheet(0.86f, 1.46f, 0.20f, 0.25f, top);
    sheet(1.46f, 1.79f, 0.09f, 0.10f, look.hair);
    MarkClothes(m);
    return m;
  }

  // For the middle distance: about 75 triangles with the same proportions.
  static MeshBuilder Plain(const Look& look) {
    MeshBuilder m;
    const auto prism = [&](vec3 low, vec3 high, float x, uint32_t colour, Limb limb, bool lid = false) {
      m.colour = HexColour(colour);
      m.data[0] = uint8_t(limb);
      const vec3 corners[4] = {{-1, 1, -1}, {1, 1, -1}, {1, 1, 1}, {-1, 1, 1}},
                 normals[4] = {{0, 0, -1}, {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}}, at(x, 0, 0);
      for (int i = 0; i < 4; ++i)
        m.Quad(corners[i] * low + at, corners[(i + 1) % 4] * low + at, corners[(i + 1) % 4] * high + at,
               corners[i] * high + at, normals[i]);
      if (lid)
        m.Quad(corners[0] * high + at, corners[1] * high + at, corners[2] * high + at, corners[3] * high + at,
               {0, 1, 0});
    };
    prism({0.16f, 0.84f, 0.11f}, {0.20f, 1.44f, 0.12f}, 0, top, None, true);
    prism({0.075f, 1.44f, 0.085f}, {0.09f, 1.66f, 0.10f}, 0, look.skin, None);
    prism({0.10f, 1.64f, 0.112f}, {0.085f, 1.79f, 0.095f}, 0, look.hair, None, true);
    for (const bool left : {true, false}) {
      const float side = left ? -1 : 1;
      prism({0.05f, 0.02f, 0.07f}, {0.06f, 0.47f, 0.07f}, side * 0.088f, bottom, left ? LeftShin : RightShin);
      prism({0.06f, 0.41f, 0.07f}, {0.08f, 0.90f, 0.09f}, side * 0.088f, bottom, left ? LeftThigh : RightThigh);
      prism({0.035f, 0.86f, 0.035f}, {0.045f, 1.40f, 0.05f}, side * 0.235f, top, left ? LeftUpperArm : RightUpperArm);
    }
    MarkClothes(m);
    return m;
  }

  fs::path out;
};

// A ring of moving arrows on the road, a low curtain of light above it, and a beam that is visible over the houses.
MeshData Ring(uint32_t colour) {
  // Metres. The colliders in pickup.json and dropoff.json are slightly larger, and TargetGenerator.cpp places
  // passengers just inside.
  constexpr float radius = 5;
  constexpr float halfBand = 0.62f, aboveRoad = 0.07f, curtainHeight = 1.3f;  // metres
  constexpr float beamRadius = 0.8f, beamHeight = 130;                        // metres
  constexpr int sides = 48, arrows = 8;
  constexpr float arrowEvery = 4;  // metres, as in the shader `line`
  MeshBuilder band, light;
  band.colour = light.colour = HexColour(colour);
  // `turn` is a fraction of a full circle, and `away` the distance from its centre.
  const auto at = [](float turn, float away, float high) {
    return vec3(std::cos(2 * pi * turn) * away, high, std::sin(2 * pi * turn) * away);
  };
  // `glowLow` and `glowHigh`: brightness at the lower and upper edge. The shader `trail` reads it from the colour's
  // alpha, which is `skyVisibility` here.
  const auto wall = [&](float a, float b, float away, float low, float high, float glowLow, float glowHigh) {
    const vec3 out = at((a + b) / 2, 1, 0);
    const uint32_t first = uint32_t(light.vertices.size());
    light.skyVisibility = glowLow;
    light.Add(at(a, away, low), out);
    light.Add(at(b, away, low), out);
    light.skyVisibility = glowHigh;
    light.Add(at(b, away, high), out);
    light.Add(at(a, away, high), out);
    light.JoinFacing(first, first + 1, first + 2, out);
    light.JoinFacing(first, first + 2, first + 3, out);
  };
  for (int i = 0; i < sides; ++i) {
    const float a = float(i) / sides, b = float(i + 1) / sides, along = arrows * arrowEvery;
    band.Quad(at(a, radius - halfBand, aboveRoad), at(a, radius + halfBand, aboveRoad),
              at(b, radius + halfBand, aboveRoad), at(b, radius - halfBand, aboveRoad), {0, 1, 0}, {-1, a * along},
              {1, a * along}, {1, b * along}, {-1, b * along});
    wall(a, b, radius, aboveRoad, curtainHeight, 0.55f, 0);
  }
  for (int i = 0; i < 10; ++i) {
    wall(float(i) / 10, float(i + 1) / 10, beamRadius, 2.5f, 14, 0, 0.6f);
    wall(float(i) / 10, float(i + 1) / 10, beamRadius, 14, beamHeight, 0.6f, 0);
  }
  MeshData mesh;
  AddPart(mesh, band, "line");
  AddPart(mesh, light, "beacon");
  return mesh;
}

// Floats above the car and points to where it should go: two slopes that meet in a ridge, on a white plate.
MeshData GuideArrow() {
  constexpr float ridge = 0.12f, rim = 0.09f;
  const vec3 tip(0, 0, 0.62f), notch(0, 0, -0.16f), up(0, ridge, 0), plate(0, -0.03f, 0);
  MeshBuilder arrow;
  for (const float side : {-1.f, 1.f}) {
    const vec3 wing(side * 0.4f, 0, -0.42f);
    arrow.colour = vec3(0);  // black is replaced by the colour of the instance
    arrow.Triangle(tip, wing, notch + up, {side * 0.5f, 1, 0});
    arrow.Triangle(wing, notch, notch + up, {0, 0, -1});
    arrow.colour = vec3(1);
    const vec3 outerTip = tip + vec3(0, 0, 2.2f * rim), outerWing = wing + vec3(side * 1.3f * rim, 0, -1.2f * rim),
               outerNotch = notch - vec3(0, 0, 1.1f * rim);
    for (const float facing : {-1.f, 1.f})
      arrow.Triangle(outerTip + plate, outerWing + plate, outerNotch + plate, {0, facing, 0});
  }
  MeshData mesh;
  AddPart(mesh, arrow, "guide");
  return mesh;
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  fs::remove_all(out / "templates/people");  // otherwise people who no longer exist would remain
  People people(out);
  for (const auto& [name, look] : ReadTable<OrderedMap<std::string, Look>>(content / "people/passengers.json"))
    WithContext(name, [&] { people.Save(name, look); });
  Pedestrians pedestrians(out);
  int number = 0;
  for (const Pedestrian& look : ReadTable<std::vector<Pedestrian>>(content / "people/pedestrians.json"))
    pedestrians.Save(number++, look);
  WriteFile(out / "meshes/people/ring_pickup.mesh", Ring(0x1a6ae8).Pack());
  WriteFile(out / "meshes/people/ring_dropoff.mesh", Ring(0xffe258).Pack());
  WriteFile(out / "meshes/people/guide_arrow.mesh", GuideArrow().Pack());
}
