/*
 * Builds the meshes of the things that stand in the way on courses, out of boxes and tubes, and
 * picks the set that suits a course. A builder function adds one object to a mesh builder,
 * standing around the origin with y = 0 as the ground; objects with a front turn it towards -z.
 * Constants pair these functions with a name and a size, and ObstaclesOf puts the constants into
 * the roles of a set, so callers ask for a role and not for a certain object. The colour is state
 * of the mesh builder: it stays in force until the next change, so it has to be set before the
 * shape.
 */
#include "tools/city/stunts/Obstacles.h"

#include <map>

using namespace engine;

namespace {

constexpr uint32_t orange = 0xff7a1e, white = 0xf4f4f0, wood = 0xc08a4e, steel = 0x9aa3ad, blue = 0x2f86c9;

// Leaves `colour` set in the mesh builder afterwards. Callers pass the smaller coordinate of each
// axis in `low`, which is why mirrored parts choose their bounds with `side > 0` instead of
// multiplying both by `side`.
void AddSlab(MeshBuilder& m, uint32_t colour, vec3 low, vec3 high) {
  m.colour = HexColour(colour);
  m.Box(low, high, true);
}

void Cone(MeshBuilder& m, const vec3& size) {
  AddSlab(m, 0x2a2d33, {-0.28f, 0, -0.28f}, {0.28f, 0.06f, 0.28f});
  // Fractions of the height at which the stripes begin and end. The first stripe starts at 0.06 *
  // 0.85 = 0.051 m, just below the top of the foot at 0.06 m, so no gap shows.
  const float height = size.y, bands[] = {0.06f, 0.35f, 0.58f, 0.8f, 1};
  for (int i = 0; i < 4; ++i) {
    m.colour = HexColour(i % 2 ? white : orange);
    // The radius depends on the height alone, so neighbouring stripes meet without a step.
    const auto radius = [](float fraction) { return Lerp(0.2f, 0.04f, fraction); };
    m.Tube({0, bands[i] * height, 0}, {0, bands[i + 1] * height, 0}, radius(bands[i]), radius(bands[i + 1]), 8, i == 3);
  }
}

void Barrel(MeshBuilder& m, const vec3& size) {
  // Only the height follows `size`; the radius of 0.34 is fixed and fits the width of 0.7 in the
  // table below. An odd number of bands makes both ends orange.
  for (int i = 0; i < 5; ++i) {
    m.colour = HexColour(i % 2 ? white : orange);
    m.Tube({0, size.y * float(i) / 5, 0}, {0, size.y * float(i + 1) / 5, 0}, 0.34f, 0.34f, 10, i == 4);
  }
}

// Red and white boards on two feet, with a lamp.
void Barrier(MeshBuilder& m, const vec3& size) {
  const float half = size.x / 2;
  // The feet stand 0.2 m in from the ends, at -1 and 1 for a width of 2.4. The lamps rise 0.2 m
  // above `size.y`.
  for (const float x : {-half + 0.2f, half - 0.2f}) {
    AddSlab(m, 0x2a2d33, {x - 0.08f, 0, -0.35f}, {x + 0.08f, 0.1f, 0.35f});
    AddSlab(m, steel, {x - 0.04f, 0, -0.04f}, {x + 0.04f, size.y, 0.04f});
    m.colour = HexColour(0xffc21f);
    m.Tube({x, size.y, 0}, {x, size.y + 0.2f, 0}, 0.09f, 0.09f, 7, true);
  }
  // Two boards of six pieces, each 0.4 m long for a width of 2.4. They lie against the front of
  // the posts, which ends at z = -0.04, and the upper one reaches 1.09 m, just under the height of
  // 1.1.
  for (const float y : {0.45f, 0.85f})
    for (int i = 0; i < 6; ++i) {
      const float x = -half + size.x * float(i) / 6;
      AddSlab(m, i % 2 ? white : 0xe8404a, {x, y, -0.08f}, {x + size.x / 6, y + 0.24f, -0.04f});
    }
}

void Crate(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  // The core is 0.05 m smaller on all sides, so that the wooden frame stands out. Depth is taken
  // from `size.x`, so the footprint is square whatever `size.z` says.
  AddSlab(m, 0xa87440, {-h + 0.05f, 0.05f, -h + 0.05f}, {h - 0.05f, size.y - 0.05f, h - 0.05f});
  for (const float y : {0.f, size.y - 0.14f}) AddSlab(m, wood, {-h, y, -h}, {h, y + 0.14f, h});
  for (const float x : {-h, h - 0.14f})
    for (const float z : {-h, h - 0.14f}) AddSlab(m, wood, {x, 0, z}, {x + 0.14f, size.y, z + 0.14f});
}

void Toilet(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  AddSlab(m, blue, {-h, 0, -h}, {h, size.y - 0.2f, h});
  AddSlab(m, white, {-h - 0.06f, size.y - 0.2f, -h - 0.06f}, {h + 0.06f, size.y, h + 0.06f});
  // Door, sign and handle each reach a little further out than the layer behind them (0.03, 0.05
  // and 0.07 m). Faces in the same plane would flicker.
  AddSlab(m, 0x5fb0e6, {-h + 0.14f, 0.1f, -h - 0.03f}, {h - 0.14f, size.y - 0.4f, -h});
  AddSlab(m, white, {-0.2f, 1.45f, -h - 0.05f}, {0.2f, 1.75f, -h - 0.03f});
  AddSlab(m, 0x22262e, {h - 0.3f, 1, -h - 0.07f}, {h - 0.2f, 1.15f, -h - 0.03f});
}

void Sacks(MeshBuilder& m, const vec3& size) {
  for (int row = 0; row < 3; ++row)
    for (int i = 0; i < 3 - row; ++i) {
      // Centres each row over the one below: x is -0.62, 0 and 0.62 in the lowest row, -0.31 and
      // 0.31 in the next, and 0 at the top. Sacks are 0.58 m wide, which leaves 0.04 m between
      // neighbours.
      const float x = (float(i) - float(2 - row) / 2) * 0.62f, y = float(row) * size.y / 3;
      AddSlab(m, (row + i) % 2 ? 0xd9c39a : 0xc9b082, {x - 0.29f, y, -0.4f}, {x + 0.29f, y + size.y / 3 - 0.02f, 0.4f});
    }
}

void Pipe(MeshBuilder& m, const vec3& size) {
  m.colour = HexColour(0xb9bec6);
  m.Tube({-size.x / 2, 0.45f, 0}, {size.x / 2, 0.45f, 0}, 0.45f, 0.45f, 10, true, true);
  m.colour = HexColour(0x2a2d33);
  // Dark discs 0.01 m beyond the ends make the closed tube look hollow, with a wall of 0.45 - 0.36
  // = 0.09 m.
  for (const float side : {-1.f, 1.f})
    m.Tube({side * size.x / 2, 0.45f, 0}, {side * (size.x / 2 + 0.01f), 0.45f, 0}, 0.36f, 0.36f, 10, true, true);
}

// Household things, for moving day
void Lamp(MeshBuilder& m, const vec3& size) {
  m.colour = HexColour(0x2a2d33);
  m.Tube({0, 0, 0}, {0, 0.05f, 0}, 0.2f, 0.2f, 10, true);
  m.Tube({0, 0.05f, 0}, {0, size.y - 0.4f, 0}, 0.025f, 0.025f, 5);
  m.colour = HexColour(0xffd27a);
  // The shade begins 0.05 m below the end of the pole, so the two overlap.
  m.Tube({0, size.y - 0.45f, 0}, {0, size.y, 0}, 0.26f, 0.15f, 10, true, true);
}

void Sofa(MeshBuilder& m, const vec3& size) {
  const float x = size.x / 2, z = size.z / 2;
  constexpr uint32_t cloth = 0xd9528a, cushion = 0xf07aa8;
  AddSlab(m, cloth, {-x, 0.1f, -z}, {x, 0.4f, z});
  // The backrest is at +z; arms and cushions end in front of it.
  AddSlab(m, cloth, {-x, 0.4f, z - 0.25f}, {x, size.y, z});
  for (const float side : {-1.f, 1.f}) {
    AddSlab(m, cloth, {side > 0 ? x - 0.22f : -x, 0.4f, -z}, {side > 0 ? x : -x + 0.22f, 0.68f, z - 0.25f});
    AddSlab(m, cushion, {side > 0 ? 0.02f : -x + 0.24f, 0.4f, -z + 0.02f},
            {side > 0 ? x - 0.24f : -0.02f, 0.54f, z - 0.27f});
  }
}

void Carton(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  AddSlab(m, 0xc99a62, {-h, 0, -h}, {h, size.y, h});
  // One box through the whole carton: only the 0.01 m that sticks out is visible, as a strip of
  // tape over the front, the top and the back.
  AddSlab(m, 0xe8d5b0, {-0.07f, 0.3f, -h - 0.01f}, {0.07f, size.y + 0.01f, h + 0.01f});
}

void Carpet(MeshBuilder& m, const vec3& size) {
  const uint32_t bands[] = {0xb8343f, 0xf2c14e, 0xb8343f, 0x22577a, 0xb8343f, 0xf2c14e, 0xb8343f};
  for (int i = 0; i < 7; ++i) {
    m.colour = HexColour(bands[i]);
    // Seven equal bands from -size.x / 2 to size.x / 2; for a length of 3 the first one starts at
    // -1.5 and is about 0.43 long. Only the outer ends of the roll are closed, because the others
    // touch.
    const float from = size.x * (float(i) / 7 - 0.5f);
    m.Tube({from, 0.3f, 0}, {from + size.x / 7, 0.3f, 0}, 0.3f, 0.3f, 10, i == 6, i == 0);
  }
}

void Armchair(MeshBuilder& m, const vec3& size) {
  const float x = size.x / 2, z = size.z / 2;
  AddSlab(m, 0x1f9e96, {-x, 0.1f, -z}, {x, 0.42f, z});
  AddSlab(m, 0x1f9e96, {-x, 0.42f, z - 0.2f}, {x, size.y, z});
  for (const float side : {-1.f, 1.f})
    AddSlab(m, 0x17827b, {side > 0 ? x - 0.16f : -x, 0.42f, -z}, {side > 0 ? x : -x + 0.16f, 0.66f, z - 0.2f});
}

void Fridge(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  AddSlab(m, 0xe9eef3, {-h, 0.04f, -h}, {h, size.y, h});
  // The gap between the two doors. The handles below keep clear of it: they span 0.5 to 0.64 and
  // 0.74 to 0.88 of the height.
  AddSlab(m, 0xb9c3cf, {-h, size.y * 0.66f, -h - 0.02f}, {h, size.y * 0.68f, -h});
  for (const float y : {0.5f, 0.74f})
    AddSlab(m, steel, {h - 0.14f, size.y * y, -h - 0.07f}, {h - 0.08f, size.y * (y + 0.14f), -h - 0.02f});
  AddSlab(m, 0xffd166, {-0.2f, size.y * 0.8f, -h - 0.03f}, {-0.04f, size.y * 0.87f, -h - 0.01f});  // a note
}

void Mattress(MeshBuilder& m, const vec3& size) {
  const float x = size.x / 2, z = size.z / 2;
  AddSlab(m, white, {-x, 0, -z}, {x, size.y, z});
  // A stripe fills the middle 30 percent of its quarter: for a length of 1.9 the first runs from
  // about -0.78 to -0.64.
  for (int i = 0; i < 4; ++i)
    AddSlab(m, 0x7fb2e6, {-x + size.x * (float(i) + 0.35f) / 4, 0, -z - 0.01f},
            {-x + size.x * (float(i) + 0.65f) / 4, size.y + 0.01f, z + 0.01f});
}

// Things and animals from a farm
void Cow(MeshBuilder& m, const vec3& size) {
  // The head is at -x. Apart from the tips of the horns, all heights are fixed, so another
  // `size.y` would only stretch the horns.
  const float x = size.x / 2;
  AddSlab(m, 0xf6f2ea, {-x + 0.35f, 0.62f, -0.34f}, {x - 0.25f, 1.32f, 0.34f});
  AddSlab(m, 0x2b2622, {-x + 0.6f, 0.8f, -0.36f}, {-x + 1.05f, 1.34f, 0.36f});
  // Ends at z = 0.2, inside the body, so this patch shows on one flank and on the back, while the
  // one before shows on both flanks.
  AddSlab(m, 0x2b2622, {x - 0.75f, 0.95f, -0.36f}, {x - 0.4f, 1.34f, 0.2f});
  for (const float leg : {-x + 0.45f, x - 0.42f})
    for (const float side : {-0.24f, 0.24f}) {
      AddSlab(m, 0xf6f2ea, {leg - 0.08f, 0.1f, side - 0.08f}, {leg + 0.08f, 0.64f, side + 0.08f});
      AddSlab(m, 0x2b2622, {leg - 0.09f, 0, side - 0.09f}, {leg + 0.09f, 0.12f, side + 0.09f});
    }
  AddSlab(m, 0xf6f2ea, {-x, 1.05f, -0.2f}, {-x + 0.45f, 1.45f, 0.2f});
  AddSlab(m, 0xf0a7a0, {-x - 0.08f, 1.02f, -0.17f}, {-x + 0.06f, 1.24f, 0.17f});
  for (const float side : {-1.f, 1.f}) {
    AddSlab(m, 0x2b2622, {-x + 0.2f, 1.3f, side > 0 ? 0.2f : -0.36f}, {-x + 0.34f, 1.4f, side > 0 ? 0.36f : -0.2f});
    m.colour = HexColour(0xe8d9b0);
    m.Tube({-x + 0.28f, 1.44f, side * 0.13f}, {-x + 0.2f, size.y, side * 0.2f}, 0.045f, 0.015f, 5, true);
  }
  AddSlab(m, 0xf0a7a0, {x - 0.7f, 0.5f, -0.16f}, {x - 0.45f, 0.62f, 0.16f});
}

void Hay(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  AddSlab(m, 0xe2b84a, {-h, 0, -h}, {h, size.y, h});
  // `x * h` is the left edge of a string, not its middle. With h = 0.55 the strings cover -0.22 to
  // -0.17 and 0.165 to 0.215, which is nearly symmetrical.
  for (const float x : {-0.4f, 0.3f})
    AddSlab(m, 0xa8762c, {x * h, 0, -h - 0.01f}, {x * h + 0.05f, size.y + 0.01f, h + 0.01f});
}

void Churn(MeshBuilder& m, const vec3& size) {
  m.colour = HexColour(0xc9d2dc);
  m.Tube({0, 0, 0}, {0, size.y * 0.65f, 0}, 0.28f, 0.28f, 10);
  m.Tube({0, size.y * 0.65f, 0}, {0, size.y * 0.82f, 0}, 0.28f, 0.16f, 10);
  m.colour = HexColour(0x8d99a6);
  // The lid is wider than the neck (0.2 against 0.16), so its underside shows and needs closing,
  // too.
  m.Tube({0, size.y * 0.82f, 0}, {0, size.y, 0}, 0.2f, 0.2f, 10, true, true);
}

void Scarecrow(MeshBuilder& m, const vec3& size) {
  // The post has to end inside the head, which spans 0.71 to 0.86 of the height: here 1.6 m,
  // between 1.49 and 1.81. As 0.5 is fixed, this holds for heights from about 1.75 to 3.5 m.
  AddSlab(m, wood, {-0.05f, 0, -0.05f}, {0.05f, size.y - 0.5f, 0.05f});
  AddSlab(m, wood, {-0.65f, size.y * 0.62f, -0.04f}, {0.65f, size.y * 0.66f, 0.04f});
  AddSlab(m, 0xc0392b, {-0.32f, size.y * 0.36f, -0.16f}, {0.32f, size.y * 0.7f, 0.16f});
  m.colour = HexColour(0xe9d19a);
  m.Tube({0, size.y * 0.71f, 0}, {0, size.y * 0.86f, 0}, 0.17f, 0.19f, 8, true, true);
  m.colour = HexColour(0x6a4a2a);
  m.Tube({0, size.y * 0.86f, 0}, {0, size.y * 0.88f, 0}, 0.34f, 0.34f, 10, true, true);
  m.Tube({0, size.y * 0.88f, 0}, {0, size.y, 0}, 0.2f, 0.12f, 8, true);
}

// Things from the beach, and from a parade
void Ball(MeshBuilder& m, const vec3& size) {
  constexpr uint32_t paints[] = {0xff5a4e, white, 0x2f86c9, white, 0xffc93d, white};
  const float radius = size.x / 2;
  constexpr int rows = 6, parts = 6;
  // A point on the sphere: row 0 is the lowest point, at y = 0, and the last row is the top, at
  // twice the radius. At these poles the corners of a row coincide, so the quads there shrink to
  // triangles.
  const auto at = [&](int row, int part) {
    const float up = pi * float(row) / rows, round = 2 * pi * float(part) / parts;
    return vec3(std::sin(up) * std::cos(round), 1 - std::cos(up), std::sin(up) * std::sin(round)) * radius;
  };
  for (int part = 0; part < parts; ++part) {
    m.colour = HexColour(paints[part]);
    for (int row = 0; row < rows; ++row) {
      const vec3 a = at(row, part), b = at(row, part + 1), c = at(row + 1, part + 1), d = at(row + 1, part);
      // The last argument points from the centre of the ball, at height `radius`, to the middle of
      // the quad, and so outwards.
      m.Quad(a, b, c, d, (a + b + c + d) * 0.25f - vec3(0, radius, 0));
    }
  }
}

void DeckChairs(MeshBuilder& m, const vec3& size) {
  for (const float x : {-size.x / 4, size.x / 4}) {
    for (const float side : {-0.42f, 0.38f}) {
      AddSlab(m, wood, {x + side, 0.3f, -0.4f}, {x + side + 0.05f, 0.36f, 0.35f});
      for (const float z : {-0.38f, 0.3f}) AddSlab(m, wood, {x + side, 0, z}, {x + side + 0.05f, 0.34f, z + 0.05f});
      AddSlab(m, wood, {x + side, 0.34f, 0.3f}, {x + side + 0.05f, size.y, 0.36f});
    }
    // Four strips of 0.185 m fill the 0.74 m between the side frames. Seat and back use the same
    // colour for the same `i`, so the stripes run on.
    for (int i = 0; i < 4; ++i) {
      const float from = x - 0.37f + 0.185f * float(i);
      AddSlab(m, i % 2 ? white : 0x19a7a0, {from, 0.33f, -0.38f}, {from + 0.185f, 0.38f, 0.32f});
      AddSlab(m, i % 2 ? white : 0x19a7a0, {from, 0.36f, 0.28f}, {from + 0.185f, size.y - 0.04f, 0.32f});
    }
  }
}

void CoolBox(MeshBuilder& m, const vec3& size) {
  const float h = size.x / 2;
  AddSlab(m, 0x2f86c9, {-h, 0, -h}, {h, size.y * 0.78f, h});
  AddSlab(m, white, {-h - 0.03f, size.y * 0.78f, -h - 0.03f}, {h + 0.03f, size.y, h + 0.03f});
}

void Surfboard(MeshBuilder& m, const vec3& size) {
  const float x = size.x / 2;
  AddSlab(m, 0xff7a3d, {-x + 0.5f, 0.3f, -0.3f}, {x - 0.5f, 0.38f, 0.3f});
  AddSlab(m, 0xffe066, {-x, 0.3f, -0.16f}, {x, 0.38f, 0.16f});
  for (const float foot : {-x * 0.5f, x * 0.5f}) AddSlab(m, wood, {foot - 0.05f, 0, -0.3f}, {foot + 0.05f, 0.3f, 0.3f});
}

void Parasol(MeshBuilder& m, const vec3& size) {
  m.colour = HexColour(white);
  m.Tube({0, 0, 0}, {0, size.y - 0.1f, 0}, 0.03f, 0.03f, 5);
  constexpr int parts = 8;
  const vec3 top(0, size.y, 0);
  for (int i = 0; i < parts; ++i) {
    const auto rim = [&](int k) {
      const float angle = 2 * pi * float(k) / parts;
      return vec3(std::cos(angle) * 1.1f, size.y - 0.5f, std::sin(angle) * 1.1f);
    };
    m.colour = HexColour(i % 2 ? white : 0xdc2f55);
    // The direction leans outwards and up: for a height of 2.4 its y is 1.9 + 1 - 1.2 = 1.7. The
    // second triangle faces down, so that the canopy also shows from below.
    m.Triangle(top, rim(i), rim(i + 1), (rim(i) + rim(i + 1)) * 0.5f + vec3(0, 1, 0) - top * 0.5f);
    m.Triangle(top, rim(i), rim(i + 1), {0, -1, 0});
  }
}

void Drum(MeshBuilder& m, const vec3& size) {
  m.colour = HexColour(0xc32455);
  m.Tube({0, 0.06f, 0}, {0, size.y - 0.06f, 0}, 0.5f, 0.5f, 12);
  m.colour = HexColour(0xffc93d);
  // The hoops overlap the shell by 0.04 m and are closed at both ends, so the shell can stay open.
  for (const float y : {0.f, size.y - 0.1f}) m.Tube({0, y, 0}, {0, y + 0.1f, 0}, 0.53f, 0.53f, 12, true, true);
}

// The braces hold width, height and depth in metres; the 0.56 of the cone is twice the 0.28 of its
// foot. Many builders have fixed measurements that fit these sizes, so change both together.
const Obstacle cone{"cone", {0.56f, 0.85f, 0.56f}, 0.30f, "hollow", Cone},
    barrel{"barrel", {0.7f, 1.1f, 0.7f}, 0.30f, "hollow", Barrel},
    barrier{"barrier", {2.4f, 1.1f, 0.7f}, 0.32f, "wood", Barrier},
    crate{"crate", {1.1f, 1.1f, 1.1f}, 0.34f, "wood", Crate},
    toilet{"toilet", {1.2f, 2.4f, 1.2f}, 0.36f, "hollow", Toilet},
    sacks{"sacks", {1.9f, 0.9f, 0.8f}, 0.28f, "soft", Sacks}, pipes{"pipe", {3, 0.9f, 0.9f}, 0.34f, "metal", Pipe};

const Obstacle lamp{"lamp", {0.5f, 1.7f, 0.5f}, 0.28f, "metal", Lamp},
    sofa{"sofa", {2.2f, 0.95f, 0.95f}, 0.34f, "soft", Sofa},
    carton{"carton", {1.1f, 1.1f, 1.1f}, 0.30f, "soft", Carton},
    carpet{"carpet", {3, 0.6f, 0.6f}, 0.32f, "soft", Carpet},
    armchair{"armchair", {1, 1, 0.95f}, 0.32f, "soft", Armchair},
    fridge{"fridge", {0.9f, 2, 0.9f}, 0.36f, "metal", Fridge},
    mattress{"mattress", {1.9f, 0.3f, 1}, 0.28f, "soft", Mattress};

const Obstacle cow{"cow", {2.3f, 1.65f, 0.8f}, 0.36f, "soft", Cow}, hay{"hay", {1.1f, 1.1f, 1.1f}, 0.32f, "soft", Hay},
    churn{"churn", {0.6f, 1, 0.6f}, 0.30f, "metal", Churn},
    scarecrow{"scarecrow", {1.3f, 2.1f, 0.5f}, 0.32f, "wood", Scarecrow};

const Obstacle ball{"ball", {1, 1, 1}, 0.36f, "hollow", Ball},
    chairs{"chairs", {2, 1, 0.9f}, 0.30f, "wood", DeckChairs},
    coolBox{"cool_box", {1.05f, 1.05f, 1.05f}, 0.32f, "hollow", CoolBox},
    surfboard{"surfboard", {2.8f, 0.5f, 0.7f}, 0.32f, "hollow", Surfboard},
    parasol{"parasol", {1.8f, 2.4f, 1.8f}, 0.32f, "wood", Parasol},
    drum{"drum", {1.1f, 0.9f, 1.1f}, 0.34f, "hollow", Drum};

}  // namespace

// The sets are static, so the returned reference stays valid after the call, although the map of
// pointers is made anew each time.
const ObstacleSet& ObstaclesOf(int course) {
  // Designated initialisers have to keep the order in which ObstacleSet declares its members.
  static const ObstacleSet roadWorks{.small = cone,
                                     .wide = barrier,
                                     .stacked = crate,
                                     .lengthwise = pipes,
                                     .round = barrel,
                                     .tall = toilet,
                                     .low = sacks};
  static const ObstacleSet movingDay{.small = lamp,
                                     .wide = sofa,
                                     .stacked = carton,
                                     .lengthwise = carpet,
                                     .round = armchair,
                                     .tall = fridge,
                                     .low = mattress};
  // One object may fill several roles: the cow is wide, lengthwise and low here, and the ball on
  // the beach is both small and round.
  static const ObstacleSet farm{
      .small = cone, .wide = cow, .stacked = hay, .lengthwise = cow, .round = churn, .tall = scarecrow, .low = cow};
  static const ObstacleSet beach{.small = ball,
                                 .wide = chairs,
                                 .stacked = coolBox,
                                 .lengthwise = surfboard,
                                 .round = ball,
                                 .tall = parasol,
                                 .low = drum};
  // By the number of the obstacle course, because the texts of its missions mention these objects (MissionData.json).
  // All other courses have road works, and so do the bends of races.
  const std::map<int, const ObstacleSet*> sets{{2, &movingDay}, {3, &farm}, {4, &beach}};
  // A number without an entry, such as 1, is no error and gets the road works.
  const auto found = sets.find(course);
  return found == sets.end() ? roadWorks : *found->second;
}
