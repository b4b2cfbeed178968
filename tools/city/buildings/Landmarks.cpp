#include "tools/city/buildings/Landmarks.h"

#include "tools/city/CityMesh.h"

using namespace engine;

namespace {

constexpr uint8_t thinPart = 255;  // marks thin parts, which the shader makes thicker in the distance
constexpr float towerHeight = 46;  // metres from the road on the bridge to the top of its towers
constexpr float pillarFoot = 79;   // y, well below the water

// The point of the line with the closest x.
vec3 PointNearX(const std::vector<vec3>& line, float x) {
  return *std::ranges::min_element(line, {}, [&](const vec3& p) { return std::abs(p.x - x); });
}

// Where a cable is fastened: at the edge of the bridge, outside its guard rail. `side` is −1 or 1.
vec3 AnchorNearX(const std::vector<vec3>& deck, float x, float side) {
  constexpr float toEdge = 12.2f;  // metres from the middle of the road
  const vec3 along = PointNearX(deck, x + 6) - PointNearX(deck, x - 6);
  return PointNearX(deck, x) + RightVector(along) * side * toEdge;
}

const CurvedStreet& Causeway(const CityPlan& plan) {
  const auto found = std::ranges::find(plan.curves, "causeway", &CurvedStreet::name);
  if (found == plan.curves.end()) throw std::runtime_error("streets.json has no causeway for the bridge's towers");
  return *found;
}

// The point farthest out at sea, between the two towers.
vec3 CrestOf(const CurvedStreet& causeway) {
  return *std::ranges::max_element(causeway.through, {}, [](const vec3& p) { return p.z; });
}

}  // namespace

void Landmarks::Build() {
  SeededRandom rng(404);
  const float border = PlanLayout::border;
  const vec2 low = layout.low, high = layout.high;
  for (const float side : {-1.f, 1.f}) {
    const float x = side < 0 ? low.x : high.x;
    const bool quay = side > 0;  // further north the harbour begins
    Border({x, low.y}, {x, quay ? layout.plan.harbour : high.y}, {side, 0}, rng);
    Hedge({x, low.y - border}, {x, quay ? layout.plan.harbour : high.y + PlanLayout::promenade}, {side, 0}, rng);
  }
  Border({low.x - border, low.y}, {high.x + border, low.y}, {0, -1}, rng);
  Hedge({low.x - border, low.y}, {high.x + border, low.y}, {0, -1}, rng);
  BridgeTowers();
  // Builds a detailed and a simple version. Lamps, and everything else that goes into `mesh`, must only be added with
  // the detailed one. Otherwise they would exist twice. Files are named after the landmark, so a second wheel would
  // need another name.
  const auto buildBoth = [&](const std::string& name, const auto& build) {
    Landmark& one = built.emplace_back();
    one.name = name;
    build(one.near, false);
    build(one.far, true);
  };
  buildBoth("wheel", [&](MeshBuilder& m, bool coarse) {
    BigWheel(m, {452, 84, 1080}, 24, glm::normalize(vec3(0.35f, 0, 1)), coarse);
  });
  const Palette& sails = layout.plan.colours.sails;
  const vec3 crest = CrestOf(Causeway(layout.plan));
  for (int i = 0; i < 22; ++i) {
    const float x = rng.Between(-420.f, 760.f);
    float z = rng.Between(1140.f, 1620.f);
    if (std::abs(x - crest.x) < 190 && z < crest.z + 36) z += 140;  // keeps clear of the causeway
    Boat({x, PlanLayout::sea - 0.05f, z}, rng.Between(0.f, 6.28f), rng.Between(7.f, 11.f),
         HexColour(sails[size_t(i) % sails.size()]));
  }
  const struct {
    vec3 position;
    float radius;
    uint32_t first, second;
  } balloons[] = {{{430, 150, 1190}, 13, 0xff6b57, 0xffc24d},
                  {{620, 185, 1060}, 15, 0x1fb8b0, 0xff8fc0},
                  {{300, 205, 1420}, 14, 0x7a5fd0, 0xffb04a}};
  for (const auto& b : balloons)
    buildBoth(fmt::format("balloon_{}", built.size()), [&](MeshBuilder& m, bool coarse) {
      Balloon(m, b.position, b.radius, HexColour(b.first), HexColour(b.second), coarse);
    });
  constexpr float sea = PlanLayout::sea, begins = PlanLayout::openSea;
  mesh.backdrop[1].Quad({-4000, sea, begins}, {4000, sea, begins}, {4000, sea, 5000}, {-4000, sea, 5000}, up);
}

void Landmarks::BridgeTowers() {
  const CurvedStreet& causeway = Causeway(layout.plan);
  const std::vector<vec3> line = layout.Points(causeway, 4);
  for (const float aside : {-57.f, 57.f}) {
    const float x = CrestOf(causeway).x + aside;
    Landmark& one = built.emplace_back();
    one.name = fmt::format("tower_{}", built.size());
    Tower(one.near, x, line, false);
    Tower(one.far, x, line, true);
    mesh.AddLamp(PointNearX(line, x) + up * (towerHeight + 1), {1, 0.2f, 0.3f}, 2.2f, -1);
  }
  MeshBuilder& m = mesh.backdrop[0];
  m.colour = HexColour(0xe4dccd);
  for (size_t i = 12; i + 12 < line.size(); i += 9)  // a pillar every 36 metres, except near the land
    m.Tube(vec3(line[i].x, pillarFoot, line[i].z), line[i] - up * 1.5f, 1.1f, 1.4f, 6);
}

void Landmarks::Tower(MeshBuilder& m, float x, const std::vector<vec3>& deck, bool coarse) const {
  const int sides = coarse ? 3 : 5;
  const vec3 p = PointNearX(deck, x), top = p + up * towerHeight;
  m.colour = HexColour(0xff8fb8);
  for (const float side : {-1.f, 1.f}) {
    m.Tube(p + vec3(0, -6, side * 14), p + vec3(0, 20, side * 13.4f), 1.2f, 1.0f, sides);
    m.Tube(p + vec3(0, 20, side * 13.4f), top + vec3(0, 0, side * 1.2f), 1.0f, 0.7f, sides);
  }
  m.colour = HexColour(0xfdf6ee);
  m.data[0] = thinPart;
  const float radius = coarse ? 0.4f : 0.25f;
  for (int k = 1; k <= 4; k += coarse ? 2 : 1)
    for (const float side : {-1.f, 1.f}) {
      const float at = x + side * float(k) * 12.5f;
      for (const float edge : {-1.f, 1.f})
        m.Tube(top - up * float(k) * 2.2f, AnchorNearX(deck, at, edge), radius, radius, 3);
    }
}

void Landmarks::BigWheel(MeshBuilder& m, vec3 p, float radius, vec3 axis, bool coarse) const {
  const vec3 side = glm::normalize(glm::cross(up, axis)), centre = p + up * (radius + 5);
  constexpr int cabins = 12;
  const int spokes = coarse ? cabins : 2 * cabins;
  const int each = spokes / cabins;  // spokes per cabin
  const auto rim = [&](int i) {
    const float angle = float(i) * 2 * pi / float(spokes);
    return (side * std::cos(angle) + up * std::sin(angle)) * radius;
  };
  m.colour = HexColour(0xf7f4ee);
  m.data[0] = thinPart;
  for (const float off : {-1.3f, 1.3f})
    for (int i = 0; i < spokes; ++i) {
      m.Tube(centre + axis * off + rim(i), centre + axis * off + rim(i + 1), 0.32f, 0.32f, 3);
      if (i % each == 0 && (!coarse || off > 0))
        m.Tube(centre + axis * off, centre + axis * off + rim(i), 0.12f, 0.12f, 3);
    }
  m.data[0] = 0;
  const vec3 colours[4] = {HexColour(0xff6bb8), HexColour(0x40e8db), HexColour(0xffc24d), HexColour(0xff7a59)};
  for (int i = 0; i < cabins; ++i) {
    const vec3 hangs = centre + rim(i * each), cabin = hangs - up * 1.6f, colour = colours[i % 4];
    m.colour = colour;
    m.Box(cabin - 1.2f, cabin + 1.2f, true);
    if (!coarse) mesh.AddLamp(hangs, colour * colour, 2.4f, -1);
  }
  m.colour = HexColour(0xe9e4da);
  for (const float off : {-3.4f, 3.4f})
    for (const float way : {-1.f, 1.f})
      m.Tube(p + side * way * radius * 0.42f + axis * off, centre + axis * off * 0.5f, 0.7f, 0.5f, 4);
  m.Tube(centre - axis * 2.2f, centre + axis * 2.2f, 1.2f, 1.2f, coarse ? 5 : 8, true, true);
}

void Landmarks::Boat(vec3 p, float yaw, float length, vec3 sail) {
  MeshBuilder& m = mesh.backdrop[0];
  m.place = glm::scale(glm::rotate(glm::translate(mat4(1), p), yaw, up), vec3(length));
  const vec3 a(-0.14f, 0.14f, -0.5f), b(0.14f, 0.14f, -0.5f), c(0.18f, 0.15f, 0.05f), d(0, 0.18f, 0.55f),
      e(-0.18f, 0.15f, 0.05f), k(0, -0.03f, -0.42f), l(0, -0.03f, 0.35f);
  const vec3 right(1, 0, 0), ahead(0, 0, 1);
  m.colour = HexColour(0xf7f4ee);
  m.Quad(a, e, l, k, -right);
  m.Triangle(e, d, l, -right);
  m.Quad(b, c, l, k, right);
  m.Triangle(c, d, l, right);
  m.Triangle(a, b, k, -ahead);
  m.colour = HexColour(0xc99a6a);
  m.Quad(a, b, c, e, up);
  m.Triangle(e, c, d, up);
  m.colour = HexColour(0x8a6a50);
  m.Tube({0, 0.14f, 0.05f}, {0, 1.5f, 0.02f}, 0.02f, 0.015f, 3);
  m.colour = sail;
  for (const float side : {-1.f, 1.f}) {
    m.Triangle({0.01f, 0.26f, 0}, {0.10f, 0.26f, -0.48f}, {0.01f, 1.45f, 0}, right * side);
    m.Triangle({0, 0.22f, 0.50f}, {0.07f, 0.24f, 0.08f}, {0.01f, 1.25f, 0.06f}, right * side);
  }
  m.place = mat4(1);
}

void Landmarks::Balloon(MeshBuilder& m, vec3 p, float radius, vec3 first, vec3 second, bool coarse) const {
  constexpr int stripes = 6;
  const int each = coarse ? 1 : 2;    // faces across a stripe
  const int around = stripes * each;  // faces around the balloon
  const int high = coarse ? 5 : 8;    // faces from top to bottom
  const auto at = [&](int i, int j) {
    const float t = float(j) / float(high), y = std::cos(t * pi);
    float r = std::sin(t * pi);
    if (t > 0.5f) r *= 1 - 0.87f * (t - 0.5f) * t;  // narrows towards the basket
    return p + DirectionAt(float(i) * 2 * pi / float(around)) * r * radius + up * y * radius * 1.12f;
  };
  for (int i = 0; i < around; ++i)
    for (int j = 0; j < high; ++j) {
      m.colour = i / each & 1 ? first : second;
      if (j == high / 2) m.colour = vec3(1, 0.97f, 0.9f);  // a band round its middle
      const vec3 a = at(i, j), b = at(i + 1, j), c = at(i + 1, j + 1), d = at(i, j + 1);
      m.Quad(a, b, c, d, (a + b + c + d) * 0.25f - p);
    }
  m.colour = HexColour(0x8a5a34);
  const vec3 basket = p - up * (radius * 1.12f + 2.2f);
  m.Box(basket - radius * 0.13f, basket + radius * 0.13f, true);
}

// The edge of the city from p to q: a pavement with trees along the kerb.
void Landmarks::Border(vec2 p, vec2 q, vec2 out, SeededRandom& rng) {
  const float y = layout.plan.ground + layout.plan.kerb;
  const vec3 outwards(out.x, 0, out.y);
  const int pieces = int(std::round(glm::distance(p, q) / 28.5f));
  for (int i = 0; i < pieces; ++i) {
    const vec2 a = glm::mix(p, q, float(i) / float(pieces)), b = glm::mix(p, q, float(i + 1) / float(pieces));
    const vec3 from(a.x, y, a.y), to(b.x, y, b.y), along = glm::normalize(to - from);
    furniture.Pavement(from, to, outwards, PlanLayout::border, layout.plan.kerb, 0xbcb1a2,
                       layout.IsRaced((a + b) / 2.f));
    furniture.StreetLamp(from + outwards * Furniture::lampFromKerb + along * 4.f, -outwards, 7.2f);
    for (const float step : {13.5f, 23.f})
      if (const vec3 foot = from + outwards * 1.4f + along * step; layout.DistrictAt({foot.x, foot.z}).tree == "palm")
        furniture.Palm(foot, rng.Between(6.8f, 9.2f), rng);
      else
        furniture.Tree(foot, rng.Between(5.0f, 6.8f), rng);
    if (rng.Chance(0.4f)) furniture.Bench(from + outwards * 4.2f + along * 18.f, -outwards);
  }
}

// A hedge along the outer side of that pavement, which stops cars.
void Landmarks::Hedge(vec2 p, vec2 q, vec2 out, SeededRandom& rng) {
  const float y = layout.plan.ground + layout.plan.kerb, wide = 1.3f;
  const int pieces = int(std::round(glm::distance(p, q) / 28.5f));
  for (int i = 0; i < pieces; ++i) {
    const vec2 a = glm::mix(p, q, float(i) / float(pieces)) + out * (PlanLayout::border - wide),
               b = glm::mix(p, q, float(i + 1) / float(pieces)) + out * PlanLayout::border, low = glm::min(a, b),
               high = glm::max(a, b);
    const float top = y + rng.Between(1.25f, 1.45f);
    const vec3 green = HexColour(0x3f6b38) * rng.Between(0.92f, 1.08f);
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& hedge = mesh.At({low.x, y, low.y}, Surface::Solid, detail);
      hedge.colour = green;
      hedge.Box({low.x, y, low.y}, {high.x, top, high.y});
    }
  }
  const vec2 middle = (p + q) * 0.5f + out * (PlanLayout::border - wide / 2),
             size = glm::abs(q - p) + glm::abs(out) * wide;
  solids.Wall("Fence_", "Obstacles", {middle.x, y, middle.y}, {size.x, 1.4f, size.y}, 0);
}
