/*
 * Builds the landscape that closes off the view: slopes around three sides of the city, a ring of
 * far ridges, and a mound in each block whose use is "hill". Slopes and ridges are both strips of
 * facets between rings of points, computed first and then joined, so that neighbouring facets
 * share their corners and leave no gaps. Their ground goes into the same backdrop mesh, whereas
 * trees, villas and mounds are added per level of detail. Each part seeds its own random numbers,
 * so a change to one doesn't reshape the others.
 */
#include "tools/city/landscape/Hills.h"

#include "tools/Hash.h"
#include "tools/city/CityMesh.h"
#include "tools/city/Furniture.h"

using namespace engine;

namespace {

// Smooth random values from 0 to 1, which repeat after `period` steps.
float SmoothNoise(float x, int period, int seed) {
  // The whole steps on either side of x get hashed values, and the smoothstep levels the curve out
  // at both. The remainder closes the loop: with a period of 13, x = 12.5 blends the values of
  // steps 12 and 0.
  const int i = int(std::floor(x));
  const float f = glm::smoothstep(0.f, 1.f, x - float(i));
  const auto at = [&](int k) { return float(Hash(k % period, seed) & 0xffff) / 65535.f; };
  return Lerp(at(i), at(i + 1), f);
}

}  // namespace

void Hills::Build() {
  Slopes();
  Ridges();
  for (const Block& block : layout.blocks)
    if (block.use == "hill") Mound(block);
}

// A ring of faceted ridges around the map, which are lower across the bay.
void Hills::Ridges() {
  constexpr int pointsPerRing = 150, rings = 9;
  // For each ring: metres from the centre, and height as a fraction of that of the ridges. Below, `y` is absolute: the
  // city's streets are at about 85 (CityPlan::ground).
  constexpr float radii[rings] = {760, 1250, 1750, 2050, 2350, 2700, 3050, 3450, 3900},
                  profile[rings] = {0, 0, 0, 0.14f, 0.42f, 0.74f, 1.0f, 0.82f, 0.35f};
  const vec3 centre(85, 0, 450);
  SeededRandom rng(99);
  std::vector<vec3> points(pointsPerRing * rings);
  for (int i = 0; i < pointsPerRing; ++i) {
    // Zero on the landward half, rising to 1 straight across the bay.
    const float angle = float(i) * 2 * pi / pointsPerRing, north = std::max(0.f, std::sin(angle)),
                fraction = float(i) / pointsPerRing;
    // Between 90 and 550 m on land, and at most 396 m across the bay. The noise is sampled over
    // exactly one period, 13 or 37 steps, so the last ridge joins the first without a jump.
    const float height =
        (90 + 330 * std::pow(SmoothNoise(fraction * 13, 13, 3), 1.5f) + 130 * SmoothNoise(fraction * 37, 37, 5)) *
        Lerp(1.f, 0.72f, north);
    for (int k = 0; k < rings; ++k) {
      // Rings are at least 300 m apart, so moving points by up to 70 m can't make two rings cross.
      // Across the bay they lie up to 560 m further out.
      float radius = radii[k] + north * 560 + rng.Between(-70.f, 70.f);
      float y = 81 + height * profile[k] * (k ? rng.Between(0.86f, 1.14f) : 0);
      // The first rings are flat: on land a plain just below the streets, and in the bay hidden below the water.
      if (k < 3 && north < 0.2f) y = 84.2f;
      // Keeps the two innermost rings in the bay at fixed distances of 760 and 880 m, without the
      // random shift.
      if (k < 2 && north >= 0.2f) radius = 760 + float(k) * 120;
      points[i * rings + k] = centre + DirectionAt(angle) * radius * vec3(1.02f, 1, 1) + up * y;
    }
  }
  MeshBuilder& m = mesh.backdrop[0];
  for (int i = 0; i < pointsPerRing; ++i)
    for (int k = 0; k + 1 < rings; ++k) {
      const int j = (i + 1) % pointsPerRing;
      const vec3 a = points[i * rings + k], b = points[j * rings + k], c = points[j * rings + k + 1],
                 d = points[i * rings + k + 1];
      const auto facet = [&](vec3 p, vec3 q, vec3 r) {
        // Colours follow the mean height of the facet: 220 m gives t = 0.45, the middle colour,
        // and from 385 m it is the highest one. The random part breaks up the bands.
        const float t = Clamp01(((p.y + q.y + r.y) / 3 - 85) / 300 + rng.Between(-0.10f, 0.10f));
        const vec3 low = HexColour(0x4f8048), mid = HexColour(0x7c8a4e), high = HexColour(0xa39a70);
        m.colour = t < 0.45f ? glm::mix(low, mid, t / 0.45f) : glm::mix(mid, high, (t - 0.45f) / 0.55f);
        m.Triangle(p, q, r, up);
      };
      facet(a, b, c);
      facet(a, c, d);
    }
}

// Wooded slopes with a few villas around the city, so that no street seems to end at a flat field. They are lower
// towards the bay.
void Hills::Slopes() {
  constexpr int rings = 7;
  // For each ring: metres outside the edge of the city, metres above its streets, and the number of trees in each field
  // behind it.
  constexpr float away[rings] = {-0.2f, 13, 38, 80, 135, 205, 300}, profile[rings] = {0, 2, 9, 20, 33, 30, -4};
  constexpr int trees[rings] = {1, 2, 4, 6, 3, 0, 0};
  SeededRandom rng(71);
  // A point on the edge of the city, and the direction away from it.
  struct Foot {
    vec2 position, outwards;
  };
  // Neighbours in this list are joined by facets, so the sides and corners have to be added in
  // order around the city. The list starts at the harbour and ends on the opposite side, which
  // leaves the bay open.
  std::vector<Foot> feet;
  constexpr float descent = 190;  // metres before the water at which the slopes begin to get lower
  const vec2 low = layout.low - PlanLayout::border, high = layout.high + PlanLayout::border;
  const auto side = [&](vec2 p, vec2 q, vec2 outwards) {
    // Rounding down makes the steps a little longer than 34 m: a side of 700 m gets 20 steps of 35
    // m, and 21 feet with both ends.
    const int count = int(glm::distance(p, q) / 34);
    for (int i = 0; i <= count; ++i) feet.push_back({glm::mix(p, q, float(i) / float(count)), outwards});
  };
  // Fans out four feet from one spot, 18 degrees apart. Together with the last direction of one
  // side and the first of the next they fill the quarter turn.
  const auto corner = [&](vec2 p, float angle) {
    for (int i = 1; i < 5; ++i) {
      const vec3 outwards = DirectionAt(angle - float(i) * pi / 10);
      feet.push_back({p, {outwards.x, outwards.z}});
    }
  };
  side({high.x, layout.plan.harbour}, {high.x, low.y}, {1, 0});
  corner({high.x, low.y}, 0);
  side({high.x, low.y}, low, {0, -1});
  corner(low, -pi / 2);
  side(low, {low.x, high.y + 40}, {-1, 0});

  std::vector<vec3> points;
  for (size_t i = 0; i < feet.size(); ++i)
    for (int k = 0; k < rings; ++k) {
      // The first two rings aren't varied, so the slope begins in an even line, just inside the
      // edge of the city.
      const vec2 p = feet[i].position + feet[i].outwards * away[k] * (k > 1 ? rng.Between(0.9f, 1.1f) : 1);
      const float shore = p.x > high.x - 1 ? layout.plan.harbour : high.y + 45;  // z; roughly where the bay begins
      // Full height from 190 m before the shore, half at 95 m, none at the water. The wave depends
      // only on the foot, so a whole profile rises or sinks together, with a new random value
      // about every five feet.
      const float inland = Clamp01((shore - p.y) / descent), wave = SmoothNoise(float(i) * 0.21f, 4096, 9);
      // Where the slope has its full height, the last ring ends at 83 m or lower, under the plain
      // at 84.3 m, so no edge shows.
      points.push_back(
          {p.x, 84.9f + profile[k] * inland * Lerp(0.55f, 1.35f, wave) * (k > 1 ? rng.Between(0.88f, 1.12f) : 1), p.y});
    }
  MeshBuilder& m = mesh.backdrop[0];
  for (size_t i = 0; i + 1 < feet.size(); ++i)
    for (int k = 0; k + 1 < rings; ++k) {
      const vec3 a = points[i * rings + size_t(k)], b = points[(i + 1) * rings + size_t(k)],
                 c = points[(i + 1) * rings + size_t(k) + 1], d = points[i * rings + size_t(k) + 1];
      const auto on = [&](float s, float t) { return glm::mix(glm::mix(a, b, s), glm::mix(d, c, s), t); };
      const auto green = [&] { m.colour = glm::mix(HexColour(0x4c6b3d), HexColour(0x6d8549), rng.Value()); };
      green();
      m.Triangle(a, b, c, up);
      green();
      m.Triangle(a, c, d, up);
      // A villa takes the place of all trees in its field.
      if ((k == 2 || k == 3) && rng.Chance(0.3f)) {
        AddMesh(on(0.5f, 0.5f), Villa(on(0.5f, 0.5f), feet[i].outwards, rng), true);
        continue;
      }
      // Every third tree is also drawn in the distance, counted so that the last one, t = 1, is
      // among them. A field with trees therefore never looks bare from afar.
      for (int t = trees[k]; t > 0; --t) Tree(on(rng.Value(), rng.Value()), t % 3 == 1, rng);
    }
  m.colour = HexColour(0x5d7f4c);  // the plain behind the slopes
  const auto plain = [&](vec2 p, vec2 q) {
    m.Quad({p.x, 84.3f, p.y}, {q.x, 84.3f, p.y}, {q.x, 84.3f, q.y}, {p.x, 84.3f, q.y}, up);
  };
  plain(low - vec2(700, 500), {high.x + 700, low.y});
  plain({low.x - 700, low.y}, {low.x, high.y + 40});
  plain({high.x, low.y}, {high.x + 700, layout.plan.harbour});
}

// The mesh must already be in the coordinates of the city, because the position only selects where
// it is stored.
void Hills::AddMesh(vec3 position, const MeshBuilder& what, bool seenFromFar) {
  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far})
    if (detail != Detail::Far || seenFromFar) mesh.At(position, Surface::Solid, detail).Append(what);
}

void Hills::Tree(vec3 foot, bool seenFromFar, SeededRandom& rng) {
  const vec3 high = up * rng.Between(6.f, 11.f);
  const float wide = rng.Between(1.9f, 3.2f), turn = rng.Between(0.f, 1.6f);
  MeshBuilder tree;
  tree.colour = glm::mix(HexColour(0x23502f), HexColour(0x55793f), rng.Value());
  // Four sides of a pyramid without a base. The last argument points outwards from each side.
  for (int s = 0; s < 4; ++s) {
    const vec3 p = DirectionAt(turn + float(s) * pi / 2) * wide, q = DirectionAt(turn + float(s + 1) * pi / 2) * wide;
    tree.Triangle(foot + p, foot + q, foot + high, p + q + up * wide);
  }
  AddMesh(foot, tree, seenFromFar);
}

// A hill that fills its block, with a hedge around it that stops cars.
void Hills::Mound(const Block& b) {
  constexpr float cell = 17, highest = 19, slopeWidth = 62, hedgeThick = 1.3f, hedgeHigh = 1.3f;  // metres
  SeededRandom rng(b.seed);
  const float y = layout.plan.ground + layout.plan.kerb;
  const vec2 low(b.x0 + b.west, b.z0 + b.south), high(b.x1 - b.east, b.z1 - b.north), size = high - low;
  const ivec2 cells(glm::round(size / cell));
  const auto at = [&](int i, int j) {
    const vec2 p = low + size * vec2(i, j) / vec2(cells), in = glm::min(p - low, high - p);
    // The rise is steep at the foot and levels out 62 m from the edge: halfway, at 31 m, it gives
    // 0.5 * 1.5 = 0.75 of the full height, 14.25 m before the bumps lower it. At the edge it is
    // zero, so the ground meets the pavement.
    const float rise = Clamp01(std::min(in.x, in.y) / slopeWidth),
                bumps = SmoothNoise(p.x * 0.021f + p.y * 0.013f, 4096, 4);
    return vec3(p.x, y + highest * rise * (2 - rise) * Lerp(0.6f, 1.f, bumps), p.y);
  };
  for (int i = 0; i < cells.x; ++i)
    for (int j = 0; j < cells.y; ++j) {
      const vec3 corners[] = {at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)};
      MeshBuilder ground;
      for (const int k : {0, 2}) {
        ground.colour = glm::mix(HexColour(0x587d42), HexColour(0x789548), rng.Value());
        ground.Triangle(corners[k], corners[(k + 1) % 4], corners[(k + 2) % 4], up);
      }
      AddMesh(corners[0], ground, true);
      // Cells along the edge get fewer trees, which thins the wood out towards the hedge.
      const bool foot = i == 0 || j == 0 || i + 1 == cells.x || j + 1 == cells.y;
      for (int t = rng.Between(foot ? 0 : 2, foot ? 2 : 5); t > 0; --t) {
        const vec2 s(rng.Between(0.15f, 0.85f), rng.Between(0.15f, 0.85f));
        // Trees have a level foot, so they are sunk a little to keep the downhill side from
        // floating above the slope.
        Tree(glm::mix(glm::mix(corners[0], corners[1], s.x), glm::mix(corners[3], corners[2], s.x), s.y) - up * 0.4f,
             t == 1, rng);
      }
    }
  for (const auto& [from, to] : {std::pair(low, vec2(high.x, low.y + hedgeThick)),
                                 {vec2(low.x, high.y - hedgeThick), high},
                                 {low, vec2(low.x + hedgeThick, high.y)},
                                 {vec2(high.x - hedgeThick, low.y), high}}) {
    MeshBuilder green;
    green.colour = HexColour(0x3f6b38);
    green.Box({from.x, y, from.y}, {to.x, y + hedgeHigh, to.y});
    AddMesh({from.x, y, from.y}, green, true);
    const vec2 middle = (from + to) * 0.5f, length = to - from;
    solids.Wall("Fence_", "Obstacles", {middle.x, y, middle.y}, {length.x, 1.4f, length.y}, 0);
  }
}

// A villa whose windows face the city.
MeshBuilder Hills::Villa(vec3 p, vec2 outwards, SeededRandom& rng) {
  MeshBuilder m;
  const vec3 half(rng.Between(5.f, 7.5f), rng.Between(3.f, 5.f), rng.Between(4.f, 5.f));
  // Turns the local z axis outwards, so that the wall at -z, which gets the windows, looks at the
  // city.
  m.place = glm::rotate(glm::translate(mat4(1), p), std::atan2(outwards.x, outwards.y), up);
  m.colour = HexColour(rng.Pick(layout.plan.colours.villaWalls));
  // The walls go 5 m into the ground, which hides the gap that a slope would leave under the
  // downhill side.
  m.Box({-half.x, -5, -half.z}, {half.x, half.y * 2, half.z});
  m.colour = HexColour(rng.Pick(layout.plan.colours.villaRoofs));
  const vec3 eaves[4] = {{-1, 0, -1}, {1, 0, -1}, {1, 0, 1}, {-1, 0, 1}}, top(0, half.y * 2 + 2.6f, 0);
  for (int i = 0; i < 4; ++i) {
    const vec3 a = eaves[i] * (half + 0.7f) + up * half.y * 2.f,
               b = eaves[(i + 1) % 4] * (half + 0.7f) + up * half.y * 2.f;
    m.Triangle(a, b, top, a + b - up * half.y * 3.f);
  }
  m.colour = HexColour(0x4a5c78);
  // A row is added only if 2 m above its sill is still below the eaves: walls of 8 m get rows at
  // 1.2 and 4.2 m, walls of 6 m only the first.
  for (float y = 1.2f; y + 2 < half.y * 2; y += 3)
    for (const float x : {-0.62f, 0.f, 0.62f}) {
      // Slightly in front of the wall, as surfaces in the same plane would flicker.
      const vec3 w(x * half.x, y, -half.z - 0.05f);
      m.Quad(w - vec3(1, 0, 0), w + vec3(1, 0, 0), w + vec3(1, 1.7f, 0), w + vec3(-1, 1.7f, 0), {0, 0, -1});
    }
  return m;
}
