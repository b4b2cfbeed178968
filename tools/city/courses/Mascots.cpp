#include "tools/city/courses/Mascots.h"

#include "tools/city/CityMesh.h"
#include "tools/city/Furniture.h"
#include "tools/city/Motion.h"

using namespace engine;

namespace {

// The meshes that receive a mascot, and its coordinate system. At() takes metres to the right, up, and towards the
// cars.
struct Stand {
  MeshBuilder &still, &moving;
  vec3 foot, facing, right;
  vec3 At(float x, float y, float z) const { return foot + right * x + up * y + facing * z; }
};

// An ellipsoid with slices in these colours. `half` is its half size along the axes of the stand: right, up, and
// towards the cars.
void Blob(const Stand& s, vec3 centre, vec3 half, const std::vector<uint32_t>& colours, int slices = 12) {
  const int rings = slices * 2 / 3;
  const auto at = [&](int i, int j) {
    const float turn = 2 * pi * float(i) / float(slices), height = pi * float(j) / float(rings);
    const vec3 p = half * vec3(std::sin(height) * std::cos(turn), std::cos(height), std::sin(height) * std::sin(turn));
    return centre + s.right * p.x + up * p.y + s.facing * p.z;
  };
  for (int i = 0; i < slices; ++i)
    for (int j = 0; j < rings; ++j) {
      const vec3 a = at(i, j), b = at(i + 1, j), c = at(i + 1, j + 1), d = at(i, j + 1);
      s.still.colour = HexColour(colours[size_t(i / 2) % colours.size()]);
      if (j > 0) s.still.Triangle(a, b, c, (a + b + c) / 3.f - centre);
      if (j + 1 < rings) s.still.Triangle(a, c, d, (a + c + d) / 3.f - centre);
    }
}

void BuildAirBalloon(const Stand& s) {
  const vec3 middle = s.At(0, 14, 0), basket = s.At(0, 6.4f, 0);
  Blob(s, middle, {4.8f, 5.6f, 4.8f}, {0xff6b57, 0xffc24d, 0xfdf8ec}, 18);
  s.still.colour = HexColour(0x8a5a34);
  for (const float x : {-1.f, 1.f})
    for (const float z : {-1.f, 1.f})
      s.still.Tube(basket + s.right * x * 0.8f + s.facing * z * 0.8f, s.At(x * 2.4f, 9.4f, z * 2.4f), 0.05f, 0.05f, 3);
  s.still.TurnedBox(basket, s.right * 0.9f, up * 0.7f, s.facing * 0.9f, true);
  s.still.Tube(s.foot, basket, 0.06f, 0.06f, 3);
}

void BuildBeachBall(const Stand& s) {
  Blob(s, s.At(0, 3.9f, 0), vec3(3.9f), {0xff4fa3, 0xfdf8ec, 0x28c7c0, 0xfdf8ec}, 16);
}

void BuildDuck(const Stand& s) {
  constexpr uint32_t yellow = 0xffc81f;
  Blob(s, s.At(0, 2.4f, -0.6f), {2.9f, 2.5f, 3.6f}, {yellow});
  Blob(s, s.At(0, 3.7f, -3.6f), {1.2f, 1.3f, 1.4f}, {yellow}, 8);  // its tail
  Blob(s, s.At(0, 6.1f, 1.1f), vec3(2), {yellow});
  Blob(s, s.At(0, 5.7f, 3.1f), {1.1f, 0.4f, 1}, {0xff7a1e}, 8);
  for (const float side : {-1.f, 1.f}) Blob(s, s.At(side * 0.85f, 6.7f, 2.6f), vec3(0.34f), {0x22262e}, 8);
}

void BuildCoffee(const Stand& s) {
  const auto ring = [&](float from, float to, float r0, float r1, uint32_t colour) {
    s.still.colour = HexColour(colour);
    s.still.Tube(s.At(0, from, 0), s.At(0, to, 0), r0, r1, 20, true);
  };
  ring(0, 6.6f, 1.8f, 2.6f, 0xfdf8ec);
  ring(2, 4.6f, 2.12f, 2.44f, 0x9a6238);
  ring(6.6f, 7.1f, 2.8f, 2.75f, 0x3a2a24);
  ring(7.1f, 7.5f, 2.4f, 2.3f, 0x3a2a24);
}

void BuildKey(const Stand& s) {
  constexpr int corners = 16;
  constexpr float radius = 1.9f, thick = 0.42f, middle = 7.6f;  // metres
  s.still.colour = HexColour(0xffc21f);
  const auto on = [&](int i) {
    const float turn = 2 * pi * float(i) / corners;
    return s.At(std::cos(turn) * radius, middle + std::sin(turn) * radius, 0);
  };
  for (int i = 0; i < corners; ++i) s.still.Tube(on(i), on(i + 1), thick, thick, 6);
  s.still.Tube(s.At(0, 0.6f, 0), s.At(0, middle - radius, 0), thick, thick, 8, true);
  for (const float high : {1.2f, 2.5f})
    s.still.TurnedBox(s.At(1, high, 0), s.right * 0.9f, up * 0.36f, s.facing * 0.3f, true);
  s.still.colour = HexColour(0xfdf8ec);
  s.still.Tube(s.foot, s.At(0, 0.6f, 0), 2.2f, 2, 12, true);
}

// Tubes of cloth that are inflated by a fan, and wave their arms.
void BuildDancers(const Stand& s) {
  for (const float side : {-1.f, 1.f}) {
    constexpr float high = 7.5f;
    const size_t first = s.moving.vertices.size();
    const vec3 foot = s.At(side * 2.6f, 0, 0), head = foot + up * high;
    s.moving.colour = HexColour(side < 0 ? 0xff5a3c : 0x1fc8be);
    for (int i = 0; i < 6; ++i)
      s.moving.Tube(foot + up * (high * float(i) / 6), foot + up * (high * float(i + 1) / 6), 0.55f, 0.55f, 8, i == 5);
    for (const float arm : {-1.f, 1.f})
      s.moving.Tube(foot + up * 5.2f, foot + up * 7.2f + s.right * arm * 2.f, 0.26f, 0.16f, 6, true);
    s.moving.colour = HexColour(0xfdf8ec);
    for (const float eye : {-0.22f, 0.22f})
      s.moving.TurnedBox(head - up * 0.7f + s.right * eye + s.facing * 0.52f, s.right * 0.13f, up * 0.18f,
                         s.facing * 0.05f);
    SetMotion(s.moving, first, foot, Bending(foot, high, 200));
  }
}

}  // namespace

void BuildMascot(int course, MeshBuilder& still, MeshBuilder& moving, vec3 foot, vec3 facing) {
  static constexpr void (*kinds[])(const Stand&) = {&BuildCoffee,    &BuildDancers, &BuildAirBalloon,
                                                    &BuildBeachBall, &BuildKey,     &BuildDuck};
  // Course 11, "round the block", would otherwise have the same mascot as the first mission.
  const size_t kind = course == 11 ? 5 : size_t(course) % 10 % std::size(kinds);
  kinds[kind]({still, moving, foot, facing, ViewerRight(-facing)});
}
