/*
 * Turns a hilly block into ground meshes, colliders and plants. The streets through the block and
 * its flat edges are first collected as known heights, and the ground elsewhere is blended from
 * them. A fine grid is drawn close up and also becomes the colliders, while a coarse one is drawn
 * in the distance. The known heights are shared state, so they have to be collected for a block
 * before any height or distance to a street is asked for.
 */
#include "tools/city/landscape/Heights.h"

#include "tools/city/CityMesh.h"

using namespace engine;

namespace {

constexpr float nearCell = 6;        // metres; close up, and for colliders
constexpr float farCell = 17;        // metres; in the distance
constexpr float belowStreet = 0.6f;  // metres that the ground stays below pavements
constexpr float treesApart = 11;     // metres

}  // namespace

void Heights::Build(const Block& b) {
  SeededRandom rng(b.seed + 31);
  CollectHeights(b);
  const vec2 low(b.x0 + b.west, b.z0 + b.south), high(b.x1 - b.east, b.z1 - b.north);
  const Grid near = MakeGrid(low, high, nearCell);
  Draw(near, Detail::Near, rng);
  Draw(near, Detail::Middle, rng);
  Draw(MakeGrid(low, high, farCell), Detail::Far, rng);
  MakeSolid(near);
  AddPlants(low, high, rng);
}

// Rounds the number of cells and stretches them to fit, so that the grid ends exactly at the edges
// of the block: 100 m at a size of 6 give 17 cells of 5.88 m. The points are stored row by row
// along x, as Grid::At expects.
Heights::Grid Heights::MakeGrid(vec2 low, vec2 high, float size) const {
  Grid grid{ivec2(glm::round((high - low) / size)), {}};
  for (int j = 0; j <= grid.cells.y; ++j)
    for (int i = 0; i <= grid.cells.x; ++i) {
      const vec2 p = low + (high - low) * vec2(i, j) / vec2(grid.cells);
      grid.points.push_back({p.x, HeightAt(p, size), p.y});
    }
  return grid;
}

void Heights::Draw(const Grid& grid, Detail detail, SeededRandom& rng) {
  for (int j = 0; j < grid.cells.y; ++j)
    for (int i = 0; i < grid.cells.x; ++i) {
      const vec3 corners[] = {grid.At(i, j), grid.At(i + 1, j), grid.At(i + 1, j + 1), grid.At(i, j + 1)};
      MeshBuilder& m = mesh.At(corners[0], Surface::Solid, detail);
      for (const int k : {0, 2}) {
        m.colour = glm::mix(HexColour(0x64904a), HexColour(0x7aa552), rng.Value());
        m.Triangle(corners[k], corners[(k + 1) % 4], corners[(k + 2) % 4], up);
      }
    }
}

// Builds the colliders, one for each row. They consist of quarters of a cell, which reach under the pavements but not
// under the road.
void Heights::MakeSolid(const Grid& grid) {
  constexpr float reach = nearCell / 2 * 0.71f;  // metres from the middle of a quarter to its corners
  // Halving rounds down, so an even index lands on a corner of the grid and an odd one midway
  // between two: 4 gives corner 2 twice, 5 gives corners 2 and 3.
  const auto cornerOfQuarter = [&](int i, int k) {
    const ivec2 first(i / 2, k / 2), last((i + 1) / 2, (k + 1) / 2);
    return (grid.At(first.x, first.y) + grid.At(last.x, first.y) + grid.At(last.x, last.y) + grid.At(first.x, last.y)) *
           0.25f;
  };
  for (int j = 0; j < 2 * grid.cells.y; ++j) {
    std::vector<vec3> strip;
    // Hands over the quarters gathered so far and empties the strip, so that a street across the
    // row splits it into separate colliders.
    const auto finish = [&] {
      if (strip.empty()) return;
      const vec3 pivot = strip[strip.size() / 2];
      solids.Pavement(std::exchange(strip, {}), pivot, "grass");
    };
    for (int i = 0; i < 2 * grid.cells.x; ++i) {
      const vec3 corners[] = {cornerOfQuarter(i, j), cornerOfQuarter(i + 1, j), cornerOfQuarter(i + 1, j + 1),
                              cornerOfQuarter(i, j + 1)},
                 middle = (corners[0] + corners[2]) * 0.5f;
      // A quarter is left out only if its middle is deeper inside the street than its corners are
      // far from it, about 2.13 m. Those that straddle the edge stay.
      if (DistanceToStreet({middle.x, middle.z}) < -reach)
        finish();
      else
        for (const int k : {0, 1, 2, 0, 2, 3}) strip.push_back(corners[k]);
    }
    finish();
  }
}

void Heights::CollectHeights(const Block& b) {
  known.clear();
  const vec2 low(b.x0 + b.west, b.z0 + b.south), high(b.x1 - b.east, b.z1 - b.north);
  for (const CurvedStreet& curve : layout.plan.curves)
    for (const vec3& p : layout.Points(curve, 4))
      if (p.x > b.x0 - 1 && p.x < b.x1 + 1 && p.z > b.z0 - 1 && p.z < b.z1 + 1)
        known.push_back(
            {{p.x, p.z}, p.y - layout.plan.ground, layout.Kind(curve.kind).half + PlanLayout::curvePavement});
  // Pins the edges of the block to street level. As these points have no clearance, they shape the
  // ground but don't count as streets.
  for (float x = low.x; x <= high.x; x += 8)
    for (const float z : {low.y, high.y}) known.push_back({{x, z}, 0, 0});
  for (float z = low.y; z <= high.y; z += 8)
    for (const float x : {low.x, high.x}) known.push_back({{x, z}, 0, 0});
}

// Without a street in the block this is infinite, so nothing is cut out of the colliders and
// plants may stand anywhere.
float Heights::DistanceToStreet(vec2 p) const {
  float nearest = INFINITY;
  for (const KnownHeight& k : known)
    if (k.clear > 0) nearest = std::min(nearest, glm::distance(p, k.position) - k.clear);
  return nearest;
}

// Blends smoothly between the heights of the surrounding streets, and stays below the streets themselves.
float Heights::HeightAt(vec2 p, float size) const {
  float sum = 0, weights = 0, lowest = INFINITY;
  for (const KnownHeight& k : known) {
    // Weights fall with the cube of the distance: 4 m away counts 1/64, 8 m only 1/512. The lower
    // limit of 0.5 m avoids a division by zero on a known point.
    const float away = std::max(0.5f, glm::distance(p, k.position) - k.clear * 0.8f), weight = 1 / (away * away * away);
    sum += k.height * weight;
    weights += weight;
    if (k.clear > 0 && glm::distance(p, k.position) < k.clear + size) lowest = std::min(lowest, k.height - belowStreet);
  }
  // The limit from the streets is applied last, so it wins over the minimum of 0.1 m: next to a
  // street at height 0.3 the ground goes down to -0.3.
  return layout.plan.ground + std::min(std::max(0.1f, sum / weights), lowest);
}

void Heights::AddPlants(vec2 low, vec2 high, SeededRandom& rng) {
  for (float x = low.x + 4; x < high.x - 4; x += treesApart)
    for (float z = low.y + 4; z < high.y - 4; z += treesApart) {
      // Spots are 11 m apart and move by up to 4 m, so neighbours keep at least 3 m between them,
      // and none leaves the block.
      const vec2 p(x + rng.Between(-4.f, 4.f), z + rng.Between(-4.f, 4.f));
      if (DistanceToStreet(p) < 2.5f || rng.Chance(0.35f)) continue;
      const vec3 foot(p.x, HeightAt(p, nearCell) - 0.1f, p.y);
      if (rng.Chance(0.72f)) {
        furniture.Tree(foot, rng.Between(5.5f, 9.f), rng);
      } else if (rng.Chance(0.6f)) {
        furniture.Bush(foot + up * 0.4f, vec3(rng.Between(0.9f, 1.6f), 0.9f, 1.2f), rng);
      } else {
        MeshBuilder& rock = mesh.Thing(foot, Surface::Prop);
        rock.colour = HexColour(0x9a938a) * rng.Between(0.85f, 1.1f);
        const float wide = rng.Between(0.8f, 2.2f);
        rock.Tube(foot, foot + up * wide * 0.8f, wide, wide * 0.45f, 5, true);
      }
    }
}
