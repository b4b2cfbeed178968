#include "tools/city/landscape/Beach.h"

#include "tools/city/CityMesh.h"

using namespace engine;

namespace {

// The z of the shoreline, in metres. water.glsl has almost the same curve, and AddSounds in main.cpp uses roughly its
// average.
float WaterLine(float x) { return 1086 + 9 * std::sin(x * 0.011f) + 5 * std::sin(x * 0.031f + 1); }
float SandEnds(float x) { return WaterLine(x) + 6; }  // under water

}  // namespace

void Beach::Build() {
  constexpr float shortest = 60;  // metres; minimum length of a stretch
  SeededRandom rng(404);
  const float begin = layout.low.x - PlanLayout::border, end = layout.beachEnd - PlanLayout::border;
  float from = begin;
  for (const GridLine& column : layout.plan.columns) {
    if (!column.RunsThroughCity() || column.at < from + shortest) continue;
    const float to = end - column.at < shortest ? end : column.at;
    Stretch(from, to, rng);
    from = to;
    if (to == end) break;
  }
  // The promenade has gaps for the streets that lead over it, but reaches slightly under their pavements.
  constexpr float gapMargin = PlanLayout::curvePavement - 0.3f;
  const float z0 = layout.high.y, z1 = z0 + PlanLayout::promenade;
  from = begin;
  for (const auto& [left, right] : layout.Mouths({begin, z0}, {end, z0})) {
    Promenade(from, left.x - gapMargin, z0, z1);
    from = right.x + gapMargin;
  }
  Promenade(from, end, z0, z1);
}

void Beach::Stretch(float x0, float x1, SeededRandom& rng) {
  constexpr float minSand = 30;  // metres that the visitors need
  const float z0 = layout.high.y, z1 = z0 + PlanLayout::promenade;
  if (WaterLine((x0 + x1) / 2) - z1 < minSand)
    throw std::runtime_error(
        "streets.json: the last street leaves no beach, so WaterLine in Beach.cpp has to move, too");
  Sand(x0, x1, z1);
  Visitors(x0, x1, z0, z1, rng);
  Furnish(x0, x1, z0, z1, rng);
}

// Whether there is no street here that leads over the beach.
bool Beach::Free(float x, float z) const { return layout.DistanceToCurves({x, z}) > PlanLayout::curvePavement + 2; }

// A position on the sand, which slopes down from the promenade to the water.
vec3 Beach::OnSand(float x, float z) const {
  const float sandStart = layout.high.y + PlanLayout::promenade,
              t = Clamp01((z - sandStart) / (SandEnds(x) - sandStart));
  return {x, layout.plan.ground - Lerp(0.4f, 2.5f, t * t * 0.75f + t * 0.25f), z};
}

void Beach::Sand(float x0, float x1, float z1) {
  const vec3 middle((x0 + x1) / 2, layout.plan.ground + layout.plan.kerb, z1);
  const auto sand = [&](float x, float t) { return OnSand(x, Lerp(z1, SandEnds(x), t)); };
  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
    MeshBuilder& m = mesh.At(middle, Surface::Pave, detail);
    const int strips = detail == Detail::Near ? 12 : 4;
    for (int i = 0; i < strips; ++i) {
      const float a = Lerp(x0, x1, float(i) / float(strips)), b = Lerp(x0, x1, float(i + 1) / float(strips));
      const vec2 u(unpaved, 0);
      m.colour = HexColour(0xd3b484);
      m.Quad(sand(a, 0), sand(b, 0), sand(b, 0.55f), sand(a, 0.55f), up, u, u, u, u);
      m.colour = HexColour(0xc4a673);
      m.Quad(sand(a, 0.55f), sand(b, 0.55f), sand(b, 1), sand(a, 1), up, u, u, u, u);
    }
  }
}

// People, and everything that they use: towels, a hut, a volleyball net, surfboards and a kiosk.
void Beach::Visitors(float x0, float x1, float z0, float z1, SeededRandom& rng) {
  const float y = layout.plan.ground + layout.plan.kerb, hutX = rng.Between(x0 + 40, x1 - 40);
  if (Free(hutX, z1 + 15)) Hut({hutX, y - 0.5f, z1 + 15}, HexColour(rng.Pick(layout.plan.colours.beach)));
  for (int i = 0; i < 26; ++i) {
    const float x = rng.Between(x0 + 3, x1 - 3), z = rng.Between(z1 + 4, z1 + 26), turn = rng.Between(-0.5f, 0.5f);
    if (!Free(x, z)) continue;
    const vec3 p = OnSand(x, z) + up * 0.06f, u = DirectionAt(turn) * 0.45f, v = DirectionAt(turn + pi / 2) * 0.95f;
    MeshBuilder& towel = mesh.Decoration(p);
    towel.colour = HexColour(rng.Pick(layout.plan.colours.beach));
    towel.Quad(p - u - v, p + u - v, p + u + v, p - u + v, up);
    if (rng.Chance(0.45f))
      furniture.Person(p + vec3(rng.Between(-1.5f, 1.5f), -0.05f, 1.3f), rng.Between(0.f, 6.28f), rng);
  }
  if (const float x = rng.Between(x0 + 25, x1 - 25); Free(x - 9, z1 + 22) && Free(x + 9, z1 + 22))
    Volleyball(OnSand(x, z1 + 22), rng);
  if (const float x = rng.Between(x0 + 15, x1 - 15); Free(x, z1 + 6)) Surfboards(OnSand(x, z1 + 5), rng);
  if (const float x = rng.Between(x0 + 20, x1 - 20); Free(x, z0 + 5)) Kiosk({x, y, z1 - 2.2f}, rng);
}

// Lamps, palms and benches on the promenade, and parasols on the sand.
void Beach::Furnish(float x0, float x1, float z0, float z1, SeededRandom& rng) {
  const float y = layout.plan.ground + layout.plan.kerb;
  const int count = int((x1 - x0) / 9);
  for (int i = 0; i < count; ++i) {
    const float x = x0 + (float(i) + 0.5f) * (x1 - x0) / float(count);
    if (Free(x, z0 + 4)) {
      if (i % 3 == 1)
        furniture.StreetLamp({x, y, z0 + Furniture::lampFromKerb}, {0, 0, -1}, 7.2f);
      else
        furniture.Palm({x, y, z0 + 1.6f + float(i & 1) * 4.2f}, rng.Between(7.f, 9.5f), rng);
      if (rng.Chance(0.3f)) furniture.Bench({x + 3, y, z1 - 1.3f}, {0, 0, 1});
    }
    const float z = rng.Between(z1 + 5, WaterLine(x) - 8), px = x + rng.Between(-3.f, 3.f);
    if (!rng.Chance(0.7f) || !Free(px, z)) continue;
    const vec3 p = OnSand(px, z);
    furniture.Parasol(mesh.Decoration(p), p, HexColour(rng.Pick(layout.plan.colours.beach)), rng);
  }
}

void Beach::Promenade(float x0, float x1, float z0, float z1) {
  const float ground = layout.plan.ground, y = ground + layout.plan.kerb - 0.01f;
  const int pieces = std::max(1, int(std::round((x1 - x0) / 11.5f)));
  for (int i = 0; i < pieces; ++i) {
    const float a = Lerp(x0, x1, float(i) / float(pieces)), b = Lerp(x0, x1, float(i + 1) / float(pieces));
    const vec3 middle((a + b) / 2, y, z0);
    const float raced = layout.IsRaced({middle.x, z0});
    const vec2 atKerb(0, raced), atSand(PlanLayout::promenade, raced);  // uv of paving
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& paving = mesh.At(middle, Surface::Pave, detail);
      paving.colour = HexColour(0xcdb69d);
      paving.Quad({a, y, z0}, {b, y, z0}, {b, y, z1}, {a, y, z1}, up, atKerb, atKerb, atSand, atSand);
    }
    MeshBuilder& wall = mesh.At(middle, Surface::Solid);
    wall.colour = HexColour(0xb9b4aa);
    wall.Quad({a, ground, z0}, {b, ground, z0}, {b, y, z0}, {a, y, z0}, {0, 0, -1});
    wall.colour = HexColour(0xf4ead8);
    wall.Box({a, y - 1, z1 - 0.4f}, {b, y + 0.28f, z1});
    solids.Pavement({a, y, z0}, {b, y, z0}, {b, y, z1}, {a, y, z1});
  }
  constexpr float height = 2.5f;  // metres; higher than it looks, because kerbs throw cars into the air
  solids.Wall("Wall_", "Obstacles", {(x0 + x1) / 2, y, z1 + 0.1f}, {x1 - x0, height, 1}, 0);
}

void Beach::Hut(vec3 p, vec3 colour) {
  MeshBuilder& m = mesh.At(p, Surface::Prop);
  const auto at = [&](float x, float y, float z) { return p + vec3(x, y, z); };
  m.colour = HexColour(0xf2e7d2);
  for (const float x : {-1.2f, 1.2f})
    for (const float z : {-1.2f, 1.2f}) m.Tube(at(x, -1.2f, z), at(x, 1.7f, z), 0.09f, 0.09f, 4);
  m.Box(at(-1.9f, 1.6f, -1.9f), at(1.9f, 1.75f, 1.9f));
  m.colour = colour;
  m.Box(at(-1.2f, 1.75f, -1.2f), at(1.2f, 3.7f, 1.2f));
  m.colour = HexColour(0xfff7ea);
  const vec3 top = at(0, 4.9f, 0),
             corners[4] = {at(-1.8f, 3.6f, -1.8f), at(1.8f, 3.6f, -1.8f), at(1.8f, 3.6f, 1.8f), at(-1.8f, 3.6f, 1.8f)};
  for (int i = 0; i < 4; ++i)
    m.Triangle(corners[i], corners[(i + 1) % 4], top, (corners[i] + corners[(i + 1) % 4]) * 0.5f - p);
  m.colour = HexColour(0x2b3a4a);
  for (const float z : {-1.22f, 1.22f})
    m.Quad(at(-0.7f, 2.3f, z), at(0.7f, 2.3f, z), at(0.7f, 3.3f, z), at(-0.7f, 3.3f, z), {0, 0, z});
  m.colour = HexColour(0xd9c3a0);
  m.Quad(at(-0.5f, -0.6f, -4.6f), at(0.5f, -0.6f, -4.6f), at(0.5f, 1.7f, -1.9f), at(-0.5f, 1.7f, -1.9f), {0, 1, -1});
}

void Beach::Volleyball(vec3 p, SeededRandom& rng) {
  MeshBuilder& m = mesh.Decoration(p);
  m.colour = HexColour(0xf4f1ea);
  for (const float x : {-4.5f, 4.5f}) m.Tube(p + vec3(x, 0, 0), p + vec3(x, 2.5f, 0), 0.06f, 0.06f, 4);
  m.colour = HexColour(0x2d5fa6);
  for (const float way : {-1.f, 1.f})
    for (const float y : {1.5f, 2.35f})
      m.Quad(p + vec3(-4.5f, y, 0), p + vec3(4.5f, y, 0), p + vec3(4.5f, y + 0.12f, 0), p + vec3(-4.5f, y + 0.12f, 0),
             {0, 0, way});
  for (int i = 0; i < 4; ++i)
    furniture.Person(p + vec3(rng.Between(-3.5f, 3.5f), 0, (i % 2 ? 1.f : -1.f) * rng.Between(1.5f, 5.f)),
                     i % 2 ? pi : 0.f, rng, true);
}

// Surfboards for hire, stuck into the sand.
void Beach::Surfboards(vec3 p, SeededRandom& rng) {
  for (int i = 0; i < 5; ++i) {
    const vec3 foot = p + vec3(float(i) * 0.9f, -0.2f, 0), lean(0, 0, 0.35f);
    MeshBuilder& m = mesh.Decoration(p);
    const vec3 colour = HexColour(rng.Pick(layout.plan.colours.beach)), w(0.28f, 0, 0);
    for (const float way : {-1.f, 1.f}) {
      const vec3 n(0, 0.2f, way), low = foot + up * 0.7f + lean * 0.3f, high = foot + up * 1.6f + lean * 0.7f;
      m.colour = colour;
      m.Triangle(foot, low - w, low + w, n);
      m.Quad(low - w, low + w, high + w, high - w, n);
      m.colour = HexColour(0xfdf8ec);
      m.Triangle(high - w, high + w, foot + up * 2.3f + lean, n);
    }
  }
}

// A kiosk that sells ice cream on both sides.
void Beach::Kiosk(vec3 p, SeededRandom& rng) {
  const vec3 half(1.6f, 0, 1.1f);
  solids.Box("Wall_", "Obstacles", p - half - up * 4.f, p + half + up * 2.6f);
  MeshBuilder& m = mesh.Thing(p, Surface::Prop);
  m.colour = HexColour(rng.Pick(layout.plan.colours.beach));
  m.Box(p - half, p + half + up * 1.0f);
  m.colour = HexColour(0x3a4a5c);
  m.Box(p - half * 0.94f + up * 1.0f, p + half * 0.94f + up * 2.3f);
  m.colour = HexColour(0xfdf8ec);
  m.Box(p - half * 1.05f + up * 1.0f, p + half * 1.05f + up * 1.08f);
  m.Box(p - half * 1.3f + up * 2.3f, p + half * 1.3f + up * 2.45f, true);
  MeshBuilder& boards = mesh.Thing(p, Surface::Sign);
  boards.colour = vec3(1);
  for (const float way : {-1.f, 1.f})
    furniture.Board(boards, "kiosk", p + vec3(0, 2.85f, way * 1.2f), ViewerRight({0, 0, way}) * 1.6f, up * 0.36f,
                    {0, 0, way});
  for (const Detail detail : {Detail::Middle, Detail::Far}) {
    MeshBuilder& coarse = mesh.Thing(p, Surface::Solid, detail);
    coarse.colour = HexColour(0xfdf8ec);
    coarse.Box(p - half, p + half + up * 2.5f);
  }
}
