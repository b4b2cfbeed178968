#include "tools/city/CityMesh.h"
#include "tools/city/streets/Streets.h"

using namespace engine;

// A row of market stalls from corner to corner, which leaves little more than the carriageway free. Pedestrians walk
// behind it, see FromKerb() in Walkways.cpp.
void Streets::Stalls(vec3 from, vec3 to, vec3 inwards, SeededRandom& rng) {
  constexpr float stallDepth = 1.9f, stallSpacing = 3.6f, fromKerb = 0.75f, fromCorner = 9;  // metres
  const vec3 along = glm::normalize(to - from);
  const float length = glm::distance(from, to) - 2 * fromCorner;
  const int count = int(length / stallSpacing);
  for (int i = 0; i < count; ++i) {
    const vec3 foot = from + along * (fromCorner + (float(i) + 0.5f) * length / float(count)) + inwards * fromKerb;
    if (i % 6 == 5) {  // a gap that leads to the shops
      furniture.StreetLamp(foot, -inwards, 5.5f);
      continue;
    }
    const vec3 middle = foot + inwards * stallDepth / 2.f,
               half = glm::abs(along) * 1.55f + glm::abs(inwards) * stallDepth / 2.f;
    solids.Box("Wall_", "Obstacles", middle - half - up * 4.f, middle + half + up * 2.4f);
    MeshBuilder& m = mesh.Thing(middle, Surface::Prop);
    m.colour = HexColour(rng.Pick(layout.plan.colours.stalls));
    m.Box(middle - half, middle + half + up * 0.75f);
    for (int k = 0; k < 4; ++k) {  // crates, tilted towards the street
      const vec3 crate = middle + along * (float(k) - 1.5f) * 0.76f - inwards * 0.25f + up * 0.82f,
                 size = glm::abs(along) * 0.33f + glm::abs(inwards) * 0.6f;
      m.colour = HexColour(rng.Pick(layout.plan.colours.goods));
      m.Box(crate - size, crate + size + up * rng.Between(0.08f, 0.26f));
    }
    m.colour = HexColour(0xe8e4da);
    for (const float side : {-1.5f, 1.5f})
      for (const float depth : {0.08f, stallDepth - 0.08f}) {
        const vec3 post = foot + along * side + inwards * depth;
        m.Tube(post, post + up * (depth < 1 ? 2.15f : 2.6f), 0.035f, 0.035f, 3);
      }
    const std::string& cloth = rng.Pick(signs.awnings);
    const SignRect& r = signs[cloth];
    MeshBuilder& roof = mesh.Thing(middle, Surface::Sign);
    constexpr float halfRoof = 1.7f;  // metres
    static_assert(2 * halfRoof < stallSpacing, "roofs would lie in one another");
    const vec3 w = along * halfRoof, front = foot - inwards * 0.35f + up * 2.1f,
               back = foot + inwards * (stallDepth + 0.1f) + up * 2.65f, hem(0, 0.25f, 0);
    const vec2 uv0 = r.low, uv1(r.high.x, r.low.y), uv2 = r.high, uv3(r.low.x, r.high.y);
    roof.data[0] = 0;
    roof.colour = vec3(1);
    roof.Quad(back - w, back + w, front + w, front - w, up - inwards * 0.3f, uv0, uv1, uv2, uv3);
    roof.colour = vec3(0.86f);
    roof.Quad(front - w, front + w, front + w - hem, front - w - hem, -inwards, uv0, uv1, uv2, uv3);
    roof.colour = vec3(0.55f);
    roof.Quad(back - w - up * 0.03f, back + w - up * 0.03f, front + w - up * 0.03f, front - w - up * 0.03f, -up, uv0,
              uv1, uv2, uv3);
    const vec3 fromAfar = HexColour(rng.Pick(layout.plan.colours.goods));
    for (const Detail detail : {Detail::Middle, Detail::Far}) {
      MeshBuilder& coarse = mesh.Thing(middle, Surface::Solid, detail);
      coarse.colour = fromAfar;
      coarse.Box(middle - half, middle + half + up * 2.3f);
    }
    if (rng.Chance(0.6f))
      furniture.Person(foot + inwards * (stallDepth + 0.6f), std::atan2(-inwards.x, -inwards.z), rng);
    if (i % 3 == 1) mesh.AddLamp(front - up * 0.2f, {0.95f, 0.62f, 0.3f}, 0.5f, 6);
  }
}
