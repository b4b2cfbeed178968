#include "tools/cars/Body.h"

// The wheels of a body: modelled ones that turn, and painted ones for cars in the distance.

using namespace engine;

namespace {

const vec3 rubber = HexColour(0x17181c), tread = HexColour(0x34363c), shadow = HexColour(0x08090b),
           wellBlack = HexColour(0x0b0c0e), brakeGrey = HexColour(0x555a62);
constexpr int matt = 0, tyreGloss = 10, brakeGloss = 90, paintedRimGloss = 120, rimGloss = 150, hubGloss = 160;

// Builds a wheel around its own centre. Its outside faces +x.
class WheelMaker {
 public:
  WheelMaker(const ShapeData& body, int detail)
      : radius(body.wheelRadius),
        width(body.tyreWidth),
        rim(body.wheelRadius * Atlas::rimFraction),
        sides(std::array{40, 16, 10}[size_t(detail)]) {
    mesh.data[2] = uint8_t(std::lround(radius * 100));  // height of the centre above the road, in centimetres
  }

  void FineTyre();
  void PlainTyre();
  void PaintedRim(int kind);
  void Rim(const RimStyle& style);

  MeshBuilder mesh;

 private:
  struct Turn {  // a point of the profile, which is rotated around the axle
    float x, r;
    vec2 normal;
  };
  vec3 Around(int side) const {
    const float angle = float(side) * 2 * pi / float(sides);
    return vec3(0, std::cos(angle), std::sin(angle));
  }
  void Lathe(const std::vector<Turn>& profile, vec3 colour, int gloss);
  void Disc(float x, float r, vec3 colour, int gloss, float facing = 1);
  void Spoke(const RimStyle& style, float angle, float lean);

  const float radius, width, rim;
  const int sides;
};

void WheelMaker::Lathe(const std::vector<Turn>& profile, vec3 colour, int gloss) {
  mesh.colour = colour;
  mesh.data[0] = uint8_t(gloss);
  const uint32_t first = uint32_t(mesh.vertices.size()), n = uint32_t(profile.size());
  for (int i = 0; i <= sides; ++i)
    for (const Turn& t : profile)
      mesh.Add(vec3(t.x, 0, 0) + Around(i) * t.r, vec3(t.normal.x, 0, 0) + Around(i) * t.normal.y);
  for (uint32_t i = 0; i < uint32_t(sides); ++i)
    for (uint32_t k = 0; k + 1 < n; ++k) {
      const uint32_t a = first + i * n + k, b = a + 1, c = a + n, d = c + 1;
      const vec3 outward = GetNormal(mesh.vertices[a]) + GetNormal(mesh.vertices[d]);
      mesh.JoinFacing(a, c, d, outward);
      mesh.JoinFacing(a, d, b, outward);
    }
}

void WheelMaker::Disc(float x, float r, vec3 colour, int gloss, float facing) {
  mesh.colour = colour;
  mesh.data[0] = uint8_t(gloss);
  const uint32_t middle = mesh.Add({x, 0, 0}, {facing, 0, 0});
  for (int i = 0; i <= sides; ++i) mesh.Add(vec3(x, 0, 0) + Around(i) * r, {facing, 0, 0});
  for (uint32_t i = 0; i < uint32_t(sides); ++i)
    mesh.JoinFacing(middle, middle + 1 + i, middle + 2 + i, {facing, 0, 0});
}

// A tyre with shoulders and a bead, for close range.
void WheelMaker::FineTyre() {
  Lathe({{-width, radius * 0.9f, {-1, 0.4f}},
         {-width * 0.9f, radius * 0.985f, {-0.5f, 1}},
         {-width * 0.72f, radius, {0, 1}},
         {-width * 0.28f, radius, {0, 1}},
         {-width * 0.08f, radius * 0.985f, {0.5f, 1}}},
        tread, tyreGloss);
  Lathe({{-width * 0.08f, radius * 0.985f, {0.5f, 1}},
         {0, radius * 0.93f, {1, 0.6f}},
         {0.004f, radius * 0.84f, {1, 0.05f}},
         {-0.012f, rim, {0.9f, -0.3f}}},
        rubber, tyreGloss);
  Disc(-width, radius * 0.97f, wellBlack, matt, -1);
}

void WheelMaker::PlainTyre() {
  Lathe({{-width, radius * 0.97f, {-0.2f, 1}}, {-width * 0.1f, radius * 0.99f, {0.3f, 1}}}, tread, tyreGloss);
  Lathe({{-width * 0.1f, radius * 0.99f, {0.3f, 1}}, {0, radius * 0.9f, {1, 0.3f}}, {-0.01f, rim, {1, 0}}}, rubber,
        tyreGloss);
  Disc(-width, radius * 0.97f, wellBlack, matt, -1);
}

// A rim from the atlas, slightly dished.
void WheelMaker::PaintedRim(int kind) {
  Atlas::SetLook(mesh, 0);
  mesh.colour = vec3(1);
  mesh.data[0] = paintedRimGloss;
  const auto uv = [=, this](vec3 p) { return Atlas::Rim(kind, vec2(p.z, p.y) / radius); };
  const uint32_t middle = mesh.Add({-0.035f, 0, 0}, {1, 0, 0}, uv(vec3(0)));
  for (int i = 0; i <= sides; ++i)
    mesh.Add(vec3(-0.010f, 0, 0) + Around(i) * rim, vec3(1, 0, 0) - Around(i) * 0.25f, uv(Around(i) * rim));
  for (uint32_t i = 0; i < uint32_t(sides); ++i) mesh.JoinFacing(middle, middle + 1 + i, middle + 2 + i, {1, 0, 0});
}

void WheelMaker::Rim(const RimStyle& style) {
  Lathe({{-0.012f, rim, {0.6f, -0.6f}},
         {-0.005f, rim * 0.97f, {1, 0}},
         {-0.03f, rim * 0.93f, {0.4f, -1}},
         {-width * 0.8f, rim * 0.9f, {0, -1}}},
        style.metal, rimGloss);
  Disc(-width * 0.62f, rim * 0.72f, brakeGrey, brakeGloss);
  Disc(-width * 0.82f, rim * 0.95f, wellBlack, matt);
  if (style.disc) Disc(-0.030f, rim * 0.94f, style.metal * 0.75f, paintedRimGloss);
  mesh.colour = style.metal;
  mesh.data[0] = rimGloss;
  for (int i = 0; i < style.spokes; ++i) {
    const float angle = float(i) * 2 * pi / float(style.spokes);
    if (style.twin) {
      Spoke(style, angle, -1);
      Spoke(style, angle, 1);
    } else
      Spoke(style, angle, 0);
  }
  mesh.colour = style.metal * 0.9f;
  mesh.data[0] = hubGloss;
  mesh.Tube({-0.03f, 0, 0}, {-0.010f, 0, 0}, 0.058f, 0.052f, 16, true);
  Atlas::SetLook(mesh, 0);
}

// A spoke from the hub to the edge. `lean` turns its ends away from `angle`, the outer one further.
void WheelMaker::Spoke(const RimStyle& style, float angle, float lean) {
  const auto direction = [](float a) { return vec3(0, std::cos(a), std::sin(a)); };
  const float innerAngle = angle + lean * 0.05f, outerAngle = angle + lean * 0.17f;
  const vec3 innerSide = direction(innerAngle + pi / 2), outerSide = direction(outerAngle + pi / 2);
  const vec3 hub = vec3(-0.022f, 0, 0) + direction(innerAngle) * 0.04f,
             edge = vec3(-0.012f, 0, 0) + direction(outerAngle) * rim * 0.955f, depth(-0.035f, 0, 0);
  const vec3 a = hub - innerSide * style.hubWidth, b = hub + innerSide * style.hubWidth,
             c = edge + outerSide * style.edgeWidth, d = edge - outerSide * style.edgeWidth;
  mesh.Quad(a, b, c, d, {1, 0, 0});
  mesh.Quad(a, d, d + depth, a + depth, -outerSide);
  mesh.Quad(b, c, c + depth, b + depth, outerSide);
}

}  // namespace

// The designs of rims. Content refers to them by index, so add new ones at the end. The atlas has room for nine.
const std::vector<RimStyle>& RimStyles() {
  static const std::vector<RimStyle> styles{
      {HexColour(0x9aa2ad), 5, true, 0.016f, 0.013f, 0.045f},          // 0: five pairs of thin spokes
      {HexColour(0xd9dde3), 7, false, 0.030f, 0.022f, 0.085f},         // 1: seven spokes
      {HexColour(0xb9bec6), 6, false, 0.030f, 0.022f, 0.085f},         // 2: six spokes
      {HexColour(0xd8a93a), 12, false, 0.011f, 0.009f, 0.040f},        // 3: twelve thin golden spokes
      {HexColour(0xeef1f4), 18, false, 0.010f, 0.006f, 0.022f, true},  // 4: a white disc
      {HexColour(0x2b2e35), 5, false, 0.042f, 0.060f, 0.170f},         // 5: five broad black spokes
      {HexColour(0xc9cdd4), 3, true, 0.034f, 0.030f, 0.080f},          // 6: three pairs of spokes, like a star
      {HexColour(0xc8452f), 8, false, 0.022f, 0.016f, 0.065f},         // 7: eight red spokes
  };
  return styles;
}

MeshData Body::Wheel(int detail, int rim) const {
  WheelMaker wheel(shape.data, detail);
  if (detail == 0) {
    wheel.FineTyre();
    wheel.Rim(RimStyles().at(size_t(rim)));
  } else {
    wheel.PlainTyre();
    wheel.PaintedRim(rim);
  }
  MeshData mesh;
  AddPart(mesh, wheel.mesh, MaterialOf(detail));
  return mesh;
}

// For distant cars: painted discs as wheels, and a dark axle.
void Body::FarWheels(MeshBuilder& m) const {
  const ShapeData& d = shape.data;
  constexpr int corners = 8;
  for (const float axle : {d.axles.x, d.axles.y})
    for (const float side : {-1.f, 1.f}) {
      const vec3 centre(side * (std::max(shape.waistWidth(axle), d.wheelX) + 0.012f), d.wheelRadius, axle);
      const uint32_t first = uint32_t(m.vertices.size());
      m.colour = vec3(1);
      for (int i = 0; i < corners; ++i) {
        const float angle = (float(i) + 0.5f) * 2 * pi / corners;
        const vec2 disc(std::sin(angle), std::cos(angle));
        m.Add(centre + vec3(0, disc.y, disc.x) * d.wheelRadius, {side, 0, 0}, Atlas::Rim(d.rim, disc));
      }
      for (uint32_t i = 1; i + 1 < corners; ++i) m.JoinFacing(first, first + i, first + i + 1, {side, 0, 0});
    }
  const size_t from = m.vertices.size();
  m.colour = shadow;
  const float low = 0.05f, high = shape.sill(0) + 0.02f, x = d.wheelX - 0.02f;
  for (const float axle : {d.axles.x, d.axles.y})
    for (const float facing : {-1.f, 1.f}) {
      const float z = axle + facing * 0.25f;
      m.Quad({-x, low, z}, {x, low, z}, {x, high, z}, {-x, high, z}, {0, 0, facing});
    }
  Atlas::SetLook(m, from);
}
