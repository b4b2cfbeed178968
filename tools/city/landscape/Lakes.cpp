/*
 * Fits a lake into the free space of a park and fills it with boats and ducks. The shore is
 * described by its distance from a centre in 48 fixed directions, and water, rim, bushes and the
 * outline kept for later are all derived from these distances. The basin therefore has to be final
 * before anything is drawn. Boats and ducks are placed at fractions of the same distances, which
 * keeps them on the water.
 */
#include "tools/city/CityMesh.h"
#include "tools/city/landscape/Parks.h"

using namespace engine;

namespace {

constexpr int shorePoints = 48;
constexpr float shoreFromRoad = 9;  // metres of lawn between the pavement and the water
constexpr float rimWidth = 1.1f;    // metres; the stone rim around the lake

}  // namespace

// The shape of the lake as seen from its centre. Each direction has a single distance, so the
// shore can't fold back behind itself.
struct Parks::Basin {
  vec2 centre;
  float reach[shorePoints] = {};  // metres from the centre to the shore, in all directions

  static vec3 Direction(int i) { return DirectionAt(float(i) * 2 * pi / shorePoints); }
  // Relative to the centre, not a position in the city.
  vec2 Shore(int i) const { return vec2(Direction(i).x, Direction(i).z) * reach[i]; }
};

// Finds the largest free space between the streets.
Parks::Basin Parks::FindRoomForLake() const {
  float room = 0;
  Basin basin{WidestSpot(room)};
  const auto measure = [&] {
    for (int i = 0; i < shorePoints; ++i) {
      const vec3 way = Basin::Direction(i);
      // Walks outwards in steps of 1 m until the next one would come too close to something, or
      // 300 m are reached. The 5 m at the start aren't checked, so they are the least that a
      // direction gets.
      float& reach = basin.reach[i] = 5;
      while (reach < 300 && Free(basin.centre + vec2(way.x, way.z) * (reach + 1), shoreFromRoad)) ++reach;
    }
  };
  measure();
  for (int round = 0; round < 4; ++round) {  // moves the centre to the middle of the free space
    vec2 middle(0);
    for (int i = 0; i < shorePoints; ++i) middle += basin.Shore(i) / float(shorePoints);
    // The new centre needs 5 m more room than the shore. If it lacks that, the last centre and its
    // distances are kept.
    if (!Free(basin.centre + middle, shoreFromRoad + 5)) break;
    basin.centre += middle;
    measure();
  }
  for (int round = 0; round < 6; ++round) {  // smooths the shoreline
    float smooth[shorePoints];
    for (int i = 0; i < shorePoints; ++i) {
      const float before = basin.reach[(i + shorePoints - 1) % shorePoints], after = basin.reach[(i + 1) % shorePoints];
      // Takes the mean only where it is smaller, so the shore moves inwards and never closer to a
      // road: 20, 50, 20 becomes 20, 30, 20. The results go to a separate array so that each round
      // reads only values of the previous one.
      smooth[i] = std::min(basin.reach[i], (before + basin.reach[i] + after) / 3);
    }
    std::copy(std::begin(smooth), std::end(smooth), basin.reach);
  }
  return basin;
}

// A lake with a low wall around it, which stops cars.
void Parks::Lake(SeededRandom& rng) {
  const Basin basin = FindRoomForLake();
  std::vector<vec2> shore;
  MeshBuilder& water = mesh.backdrop[1];
  const vec3 c = On(basin.centre, 0.2f);
  // A point at a fraction of the way from the centre to the shore, and `beyond` metres further.
  const auto at = [&](int i, float fraction, float beyond = 0) {
    i %= shorePoints;
    return c + Basin::Direction(i) * (basin.reach[i] * fraction + beyond);
  };
  // Each step adds one wedge of water and the piece of rim outside it. The index wraps around in
  // `at`, so the last wedge closes the ring.
  for (int i = 0; i < shorePoints; ++i) {
    shore.push_back({at(i, 1).x, at(i, 1).z});
    water.Triangle(c, at(i, 1), at(i + 1, 1), up);
    Bank(c, {at(i, 1), at(i + 1, 1), at(i, 1, rimWidth), at(i + 1, 1, rimWidth)});
    if (rng.Chance(0.25f))
      furniture.Bush(at(i, 1, rimWidth + 1.6f) + up * 0.4f, vec3(rng.Between(0.8f, 1.5f), 0.9f, 1.1f), rng);
  }
  for (float x = low.x; x < high.x; x += 7)
    for (float z = low.y; z < high.y; z += 7) {
      const vec2 way = vec2(x, z) - basin.centre;
      // Finds the direction nearest to this point. The angle gives -24 to 24, and adding 48 before
      // the remainder makes it a valid index: -90 degrees is -12, which becomes 36.
      const int i = int(std::lround(std::atan2(way.y, way.x) / (2 * pi) * shorePoints) + shorePoints) % shorePoints;
      if (glm::length(way) < basin.reach[i] + 2) taken.push_back({{x, z}, 7});
    }
  for (int i = 0; i < 14; ++i) {
    const vec3 position = at(rng.Between(0, shorePoints - 1), rng.Between(0.3f, 0.85f));
    // Five boats and nine families of ducks.
    if (i % 3 == 0)
      RowingBoat(position, rng);
    else
      Ducks(position, rng);
  }
  lakes.push_back(shore);
}

// A piece of the stone rim: two corners at the water, two outside.
void Parks::Bank(vec3 middle, const std::array<vec3, 4>& corners) {
  const auto& [p, q, r, s] = corners;
  // Points from the centre of the lake through the middle of this piece. The foot reaches below
  // the water and the lawn, so no gap shows under the stone.
  const vec3 high(0, 0.28f, 0), foot(0, -0.3f, 0), out = glm::normalize(p + q - 2.f * middle), along = s - r;
  MeshBuilder& m = mesh.At(middle, Surface::Solid);
  m.colour = HexColour(0xe7dfd0);
  m.Quad(p + foot, q + foot, q + high, p + high, -out);
  m.Quad(p + high, q + high, s + high, r + high, up);
  m.Quad(r + foot, s + foot, s + high, r + high, out);
  // The collider is 0.8 m thick and moved inwards by half of that, so its outer face lies on the
  // outer edge of the rim. The extra 0.3 m of length makes neighbouring pieces overlap at the
  // bends.
  solids.Wall("Wall_", "Obstacles", (r + s) * 0.5f - out * 0.4f, {0.8f, 1.2f, glm::length(along) + 0.3f},
              glm::degrees(std::atan2(along.x, along.z)));
}

void Parks::RowingBoat(vec3 position, SeededRandom& rng) {
  MeshBuilder& m = mesh.Thing(position, Surface::Prop);
  m.place = glm::rotate(glm::translate(mat4(1), position), rng.Between(0.f, 6.28f), up);
  const vec3 outer[] = {
      {-0.6f, 0.4f, -1.6f}, {0.6f, 0.4f, -1.6f}, {0.75f, 0.4f, 0.3f}, {0, 0.5f, 2}, {-0.75f, 0.4f, 0.3f}};
  m.colour = HexColour(rng.Pick(layout.plan.colours.rowingBoats));
  for (int i = 0; i < 5; ++i) {
    // Scales the outline down to the bottom of the hull and flattens it to the height of the
    // water.
    const vec3 a = outer[i], b = outer[(i + 1) % 5], in(0.75f, 0, 0.75f);
    m.Quad(a * in, b * in, b, a, a + b);
  }
  m.colour = HexColour(0xb97a45);
  // The floor is the outline at 0.9 of its size, split into a quad for the stern and a triangle
  // for the bow.
  m.Quad(outer[0] * 0.9f, outer[1] * 0.9f, outer[2] * 0.9f, outer[4] * 0.9f, up);
  m.Triangle(outer[4] * 0.9f, outer[2] * 0.9f, outer[3] * 0.9f, up);
  // The builder belongs to the city's mesh, so without this reset, whatever is added to it next
  // would be moved along with the boat.
  m.place = mat4(1);
}

// A duck with four ducklings behind it.
void Parks::Ducks(vec3 position, SeededRandom& rng) {
  MeshBuilder& m = mesh.Thing(position, Surface::Small);
  const vec3 along = DirectionAt(rng.Between(0.f, 6.28f)) * 0.7f;
  for (int i = 0; i < 5; ++i) {
    const float size = i ? 0.6f : 1;
    // Ducklings follow at intervals of 0.7 m, and each turns a little off the common direction.
    // Scaling comes innermost, so it shrinks a duckling around its own foot and leaves the spacing
    // alone.
    m.place = glm::scale(glm::rotate(glm::translate(mat4(1), position - along * float(i)),
                                     std::atan2(along.x, along.z) + rng.Between(-0.3f, 0.3f), up),
                         vec3(size));
    m.colour = HexColour(i ? 0xf4d35e : 0xfdf8ec);
    m.Box({-0.16f, 0, -0.3f}, {0.16f, 0.2f, 0.22f});
    m.colour = HexColour(i ? 0xf4d35e : 0x2f6f5e);
    m.Box({-0.08f, 0.2f, 0.12f}, {0.08f, 0.44f, 0.3f});
    m.colour = HexColour(0xff8a3c);
    m.Box({-0.05f, 0.28f, 0.3f}, {0.05f, 0.34f, 0.42f});
  }
  m.place = mat4(1);
}
