// Speed cameras: the line at which the speed counts, with a camera and a display above it.
#include "tools/city/stunts/Stunts.h"

using namespace engine;

namespace {

constexpr float displayHeight = 8.3f;                 // metres; the middle of the display, above the gate
constexpr float digitWidth = 1, digitHeight = 1.75f;  // metres
constexpr vec3 towardsDriver(0, 0, -1);
constexpr vec3 displayFront = towardsDriver * 0.62f;  // from the middle of the display to its glowing parts
constexpr uint32_t amber = 0xffb52e, green = 0x3cff8a, red = 0xff3b30;

// Builds a glowing shape. Coordinates are as seen by somebody who looks at the display.
class GlowShape {
 public:
  GlowShape(vec2 colourUv, uint32_t colour) : colourUv(colourUv) {
    builder.colour = HexColour(colour);
    builder.data[0] = 255;  // the strongest glow that a sign can have
  }
  // A line with pointed ends. `thick` is half its thickness, as in Arc().
  void Stroke(vec2 from, vec2 to, float thick) {
    const vec2 along = glm::normalize(to - from) * thick, aside(-along.y, along.x);
    const vec2 outline[] = {from, from + along + aside, to - along + aside,
                            to,   to - along - aside,   from + along - aside};
    const uint32_t first = Add(outline[0]);
    for (int i = 1; i < 6; ++i) Add(outline[i]);
    for (uint32_t i = 1; i + 1 < 6; ++i) builder.JoinFacing(first, first + i, first + i + 1, towardsDriver);
  }
  void Arc(vec2 middle, float radius, float from, float until, float thick) {
    constexpr int steps = 14;
    uint32_t last[2] = {};
    for (int i = 0; i <= steps; ++i) {
      const float angle = glm::radians(Lerp(from, until, float(i) / steps));
      const vec2 out(std::cos(angle), std::sin(angle));
      const uint32_t now[2] = {Add(middle + out * (radius - thick)), Add(middle + out * (radius + thick))};
      if (i) {
        builder.JoinFacing(last[0], last[1], now[1], towardsDriver);
        builder.JoinFacing(last[0], now[1], now[0], towardsDriver);
      }
      std::copy(now, now + 2, last);
    }
  }
  MeshData Mesh() const {
    MeshData mesh;
    AddPart(mesh, builder, "sign");
    return mesh;
  }

 private:
  uint32_t Add(vec2 p) { return builder.Add(vec3(p, 0), towardsDriver, colourUv); }
  MeshBuilder builder;
  vec2 colourUv;
};

// The segments of a digit, in the order in which SpeedCamera lights them.
std::vector<std::pair<vec2, vec2>> SegmentLines() {
  const float x = digitWidth / 2, y = digitHeight / 2;
  const vec2 corners[] = {{-x, y}, {x, y}, {x, 0}, {x, -y}, {-x, -y}, {-x, 0}};
  return {{corners[0], corners[1]}, {corners[1], corners[2]}, {corners[2], corners[3]}, {corners[4], corners[3]},
          {corners[5], corners[4]}, {corners[0], corners[5]}, {corners[5], corners[2]}};
}

}  // namespace

void Stunts::SpeedTrap() {
  const TrackData& track = course.track;
  Json camera = Placed(
      "SpeedCamera", track.goal, track.goalAngle,
      {{"BoxCollider", {{"isTrigger", true}, {"size", {2 * track.goalHalfWidth, 4, 2}}, {"centre", {0, 1, 0}}}}});
  Json& parts = camera["children"];
  parts.push_back(Objects::MeshObject("Housing", Level(fmt::format("speed_trap_{}", track.number), TrapHousing())));

  const std::string root = "SpeedCamera/";  // paths are relative to the dressing
  Json settings{
      {"smile", root + "Smile"}, {"frown", root + "Frown"}, {"flash", root + "Flash"}, {"shutter", root + "Flash"}};
  for (int digit = 0; digit < 3; ++digit) {
    parts.push_back(TrapDigit(digit));
    settings["digits"].push_back(root + fmt::format("Digit_{}", digit));
  }
  parts.push_back(TrapFace("Smile", green, true));
  parts.push_back(TrapFace("Frown", red, false));
  parts.push_back({{"name", "Flash"},
                   {"position", Objects::Numbers({-4.7f, displayHeight - 0.4f, -1.2f})},
                   {"with",
                    {{"SoundSource", {{"clip", "shutter"}, {"everywhere", true}}},
                     {"ParticleSystem",
                      {{"emitting", false},
                       {"additive", true},
                       {"life", {0.12, 0.25}},
                       {"speed", {0, 0}},
                       {"size", {9, 3}},
                       {"colour", {3, 3, 3.4, 1}},
                       {"endColour", {2, 2, 3, 0}}}}}}});
  camera["with"]["SpeedCamera"] = settings;
  children.push_back(camera);
}

// The display, a camera with a flash on each side of it, and lines on the road that get closer together towards the
// camera.
MeshData Stunts::TrapHousing() {
  MeshBuilder housing;
  housing.colour = HexColour(0x15181e);
  housing.TurnedBox({0, displayHeight, -0.3f}, {3.9f, 0, 0}, {0, 1.3f, 0}, {0, 0, 0.3f}, true);
  MeshBuilder lights;
  for (const float side : {-1.f, 1.f}) {
    const vec3 camera(side * 4.7f, displayHeight, -0.35f);
    housing.colour = HexColour(0xe6e8ec);
    housing.TurnedBox(camera, {0.55f, 0, 0}, {0, 0.8f, 0}, {0, 0, 0.45f}, true);
    housing.colour = HexColour(0x15181e);
    housing.Tube(camera + vec3(0, 0.3f, -0.4f), camera + vec3(0, 0.3f, -0.75f), 0.32f, 0.36f, 12);
    housing.Tube(camera + vec3(0, -0.8f, 0.2f), camera + vec3(0, -1.4f, 0.2f), 0.08f, 0.08f, 5);
    lights.colour = HexColour(0x9fd8ff);
    furniture.Board(lights, "white", camera + vec3(0, -0.38f, -0.47f), {0.42f, 0, 0}, {0, 0.24f, 0}, towardsDriver,
                    0.3f);
    lights.colour = HexColour(0x2a4a8a);
    furniture.Board(lights, "white", camera + vec3(0, 0.3f, -0.6f), {0.2f, 0, 0}, {0, 0.2f, 0}, towardsDriver, 0.2f);
  }
  lights.colour = HexColour(amber);
  for (const float edge : {-1.2f, 1.2f})
    furniture.Board(lights, "glow", vec3(0, displayHeight + edge, 0) + displayFront, {3.8f, 0, 0}, {0, 0.03f, 0},
                    towardsDriver, 0.8f);

  MeshBuilder marks;
  marks.colour = HexColour(0xf4f4f0);
  for (float before = 6, gap = 5; before < 190; before += gap, gap *= 1.09f)
    for (const float side : {-1.f, 1.f}) {
      const float inner = side * (course.track.goalHalfWidth - 2.2f),
                  outer = side * (course.track.goalHalfWidth - 0.5f);
      marks.Quad({inner, 0.025f, -before}, {outer, 0.025f, -before}, {outer, 0.025f, -before - 0.5f},
                 {inner, 0.025f, -before - 0.5f}, up);
    }
  MeshData whole;
  AddPart(whole, housing, "prop");
  AddPart(whole, lights, "sign");
  AddPart(whole, marks, "solid");
  return whole;
}

Json Stunts::TrapDigit(int digit) const {
  const auto lines = SegmentLines();
  Json segments = Json::array();
  for (size_t k = 0; k < lines.size(); ++k) {
    GlowShape segment(ColourUv("glow"), amber);
    const vec2 gap = glm::normalize(lines[k].second - lines[k].first) * 0.03f;
    segment.Stroke(lines[k].first + gap, lines[k].second - gap, 0.12f);
    segments.push_back(
        Objects::MeshObject(fmt::format("Segment_{}", k), Level(fmt::format("digit_{}", k), segment.Mesh())));
    segments.back()["active"] = false;
  }
  return {{"name", fmt::format("Digit_{}", digit)},
          {"position", Objects::Numbers(vec3(-2.9f + 1.5f * float(digit), displayHeight, 0) + displayFront)},
          {"children", segments}};
}

Json Stunts::TrapFace(const char* name, uint32_t colour, bool smiles) const {
  GlowShape lit(ColourUv("glow"), colour);
  lit.Arc({0, 0}, 0.9f, 0, 360, 0.07f);
  for (const float side : {-0.32f, 0.32f}) lit.Stroke({side, 0.1f}, {side, 0.5f}, 0.09f);
  smiles ? lit.Arc({0, 0.05f}, 0.55f, 200, 340, 0.07f) : lit.Arc({0, -0.75f}, 0.5f, 40, 140, 0.07f);
  Json object = Objects::MeshObject(name, Level(smiles ? "face_smile" : "face_frown", lit.Mesh()));
  object["active"] = false;
  object["position"] = Objects::Numbers(vec3(2.4f, displayHeight, 0) + displayFront);
  return object;
}
