#include "tools/city/buildings/Harbour.h"

#include "tools/city/CityMesh.h"

using namespace engine;

namespace {

constexpr float seaLevel = PlanLayout::sea, seaBed = 80;
constexpr float railingInset = 1.3f;           // metres from the railing of a quay to its edge
constexpr vec3 container(2.44f, 2.6f, 12.2f);  // metres: width, height, length
}  // namespace

void Harbour::Build() {
  const vec2 high = layout.high;
  const std::vector<GridLine>& rows = layout.plan.rows;
  const float west = layout.beachEnd, east = high.x, north = rows.back().at + layout.Kind(rows.back().kind).half;
  const float tip = north + PlanLayout::border;
  Quay({east, layout.plan.harbour}, {east, tip}, {1, 0});
  Quay({west, north}, {east, north}, {0, 1});
  Quay({west, high.y}, {west, tip}, {-1, 0});
  const float y = layout.plan.ground + layout.plan.kerb, corner = PlanLayout::border, rail = corner - railingInset;
  // Railings at the northern ends of the eastern and the western quay.
  for (const vec2 x : {vec2(west - corner, west), vec2(east, east + corner)})
    Railing({x[0], y, tip - railingInset}, {x[1], y, tip - railingInset});
  Fence({east + rail, y, layout.plan.harbour}, {east + rail, y, tip});
  Fence({west - corner, y, tip - railingInset}, {east + corner, y, tip - railingInset});
  Fence({west - rail, y, high.y}, {west - rail, y, tip});

  MeshBuilder& water = mesh.backdrop[1];
  const float edge = east + PlanLayout::border;
  water.Quad({edge, seaLevel, layout.plan.harbour}, {4000, seaLevel, layout.plan.harbour},
             {4000, seaLevel, PlanLayout::openSea}, {edge, seaLevel, PlanLayout::openSea}, up);
  MeshBuilder& bank = mesh.backdrop[0];  // the land south of the water
  bank.colour = HexColour(0xb9b4aa);
  bank.Quad({edge, seaBed, layout.plan.harbour}, {edge + 700, seaBed, layout.plan.harbour},
            {edge + 700, 85, layout.plan.harbour}, {edge, 85, layout.plan.harbour}, {0, 0, 1});

  SeededRandom rng(512);
  for (const Block& block : layout.blocks)
    if (block.use == "port") Yard(block);
  // These positions have to match the rows in streets.json: yachts are moored up to the row at z = 908. From there to
  // the last row there are two ships, each with two cranes beside it.
  for (float z = layout.plan.harbour + 30; z < 900; z += rng.Between(13.f, 24.f))
    Yacht({edge + 6, seaLevel, z}, {rng.Chance(0.5f) ? 1.f : -1.f, 0, 0}, rng);
  const float mooring = edge + 13;
  Ship({mooring, seaLevel, 990}, {0, 0, 1}, 0x9c2f24, rng);
  Ship({mooring, seaLevel, 1175}, {0, 0, -1}, 0x22476b, rng);
  Ferry({(west + east) / 2 + 30, seaLevel, north + PlanLayout::border + 12}, {1, 0, 0});
  for (const float z : {960.f, 1010.f, 1150.f, 1200.f}) Crane({east + 3, 0, z}, {1, 0, 0});
}

// A paved quay with bollards, lamps and a railing.
void Harbour::Quay(vec2 from, vec2 to, vec2 out) {
  const float y = layout.plan.ground + layout.plan.kerb, width = PlanLayout::border;
  const vec3 outwards(out.x, 0, out.y);
  const int pieces = int(std::round(glm::distance(from, to) / 24));
  for (int i = 0; i < pieces; ++i) {
    const vec2 a = glm::mix(from, to, float(i) / float(pieces)), b = glm::mix(from, to, float(i + 1) / float(pieces));
    const vec3 p(a.x, y, a.y), q(b.x, y, b.y), r = q + outwards * width, s = p + outwards * width,
                                               along = glm::normalize(q - p), below(0, y - seaBed, 0);
    furniture.Pavement(p, q, outwards, width, layout.plan.kerb, 0xa9a196, layout.IsRaced((a + b) / 2.f));
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& wall = mesh.At((p + r) * 0.5f, Surface::Solid, detail);
      wall.colour = HexColour(0x8d887e);
      wall.Quad(s - below, r - below, r, s, outwards);
    }
    MeshBuilder& m = mesh.At((p + r) * 0.5f, Surface::Prop);
    m.colour = HexColour(0xffc24d);  // a line along the edge of the quay
    m.Quad(s - outwards * 0.7f + up * 0.02f, r - outwards * 0.7f + up * 0.02f, r - outwards * 0.4f + up * 0.02f,
           s - outwards * 0.4f + up * 0.02f, up);
    Railing(s - outwards * railingInset, r - outwards * railingInset);
    m.colour = HexColour(0x2d343f);
    for (const float fraction : {0.25f, 0.75f}) {
      const vec3 bollard = glm::mix(s, r, fraction) - outwards * 0.55f;
      m.Tube(bollard, bollard + up * 0.5f, 0.2f, 0.26f, 6, true);
    }
    furniture.StreetLamp(p + outwards * Furniture::lampFromKerb + along * 5.f, -outwards, 7.2f);
  }
}

void Harbour::Railing(vec3 from, vec3 to) {
  constexpr float postsApart = 3;  // metres
  MeshBuilder& m = mesh.At((from + to) * 0.5f, Surface::Prop);
  m.colour = HexColour(0xf4efe6);
  for (const float height : {0.55f, 1.05f}) m.Tube(from + up * height, to + up * height, 0.05f, 0.05f, 3);
  const int posts = int(glm::distance(from, to) / postsApart);
  for (int k = 0; k <= posts; ++k) {
    const vec3 post = glm::mix(from, to, float(k) / float(std::max(1, posts)));
    m.Tube(post, post + up * 1.1f, 0.05f, 0.05f, 3);
  }
}

// Stops cars along a whole row of railings.
void Harbour::Fence(vec3 from, vec3 to) {
  constexpr float thickness = 0.6f, height = 1.4f;  // metres
  solids.Wall("Fence_", "Obstacles", (from + to) * 0.5f, glm::abs(to - from) + vec3(thickness, height, thickness), 0);
}

// Rows of container stacks along the longer side of the block. The outer rows are lower and have no gaps.
void Harbour::Yard(const Block& b) {
  SeededRandom rng(b.seed);
  const float y = layout.plan.ground + layout.plan.kerb;
  const vec2 low(b.x0 + b.west, b.z0 + b.south), high(b.x1 - b.east, b.z1 - b.north);
  const bool alongX = high.x - low.x > high.y - low.y;
  const float length = alongX ? high.x - low.x : high.y - low.y, across = alongX ? high.y - low.y : high.x - low.x;
  const float step = container.z + 0.5f;
  const int along = int(length / step), stackRows = int(across / (container.x * 3 + 3.2f));
  const float gap = (across - float(stackRows) * container.x * 3) / std::max(1.f, float(stackRows - 1));
  for (int row = 0; row < stackRows; ++row)
    for (int i = 0; i < along; ++i) {
      if (row > 0 && row + 1 < stackRows && rng.Chance(0.3f)) continue;  // room for lorries
      const float at = (float(i) + 0.5f) * length / float(along) - container.z / 2,
                  aside = float(row) * (container.x * 3 + gap);
      Containers({low.x + (alongX ? at : aside), y, low.y + (alongX ? aside : at)}, alongX,
                 row == 0 || row + 1 == stackRows ? rng.Between(1, 3) : rng.Between(2, 5), rng);
    }
}

// Three stacks side by side, up to `count` containers high.
void Harbour::Containers(vec3 low, bool alongX, int count, SeededRandom& rng) {
  const vec3 size = alongX ? vec3(container.z, container.y, container.x) : container,
             nextStack = alongX ? vec3(0, 0, container.x) : vec3(container.x, 0, 0);
  float top = 0;
  for (int i = 0; i < 3; ++i) {
    const int high = std::max(1, count - rng.Between(0, 1));
    for (int k = 0; k < high; ++k) {
      const vec3 from = low + nextStack * float(i) + up * (float(k) * container.y) + 0.04f, to = from + size - 0.08f;
      const vec3 paint = HexColour(rng.Pick(layout.plan.colours.containers)) * rng.Between(0.85f, 1.05f);
      MeshBuilder& m = mesh.At(low, Surface::Solid);
      m.colour = paint;
      m.Box(from, to);
      if (k + 1 == high) {  // in the distance a stack has one colour, and three stacks are a single box
        MeshBuilder& coarse = mesh.At(low, Surface::Solid, Detail::Middle);
        coarse.colour = paint;
        coarse.Box({from.x, low.y, from.z}, to);
      }
      if (i == 1 && k == 0) {
        MeshBuilder& far = mesh.At(low, Surface::Solid, Detail::Far);
        far.colour = paint;
        far.Box(low, low + size + nextStack * 2.f + up * (float(count - 1) * container.y));
      }
      if (i == 1) continue;
      MeshBuilder& ribs = mesh.At(low, Surface::Prop);  // corrugated sides
      ribs.colour = paint * 0.8f;
      const float side = i ? 1.f : 0.f;
      for (int rib = 1; rib < 12; rib += 2) {
        const float a = (float(rib) + 0.1f) / 12, e = (float(rib) + 0.9f) / 12;
        const auto onSide = [&](float fraction, float height) {
          const vec3 p = alongX ? vec3(Lerp(from.x, to.x, fraction), 0, side > 0 ? to.z + 0.02f : from.z - 0.02f)
                                : vec3(side > 0 ? to.x + 0.02f : from.x - 0.02f, 0, Lerp(from.z, to.z, fraction));
          return vec3(p.x, Lerp(from.y, to.y, height), p.z);
        };
        ribs.Quad(onSide(a, 0.08f), onSide(e, 0.08f), onSide(e, 0.92f), onSide(a, 0.92f), nextStack * (side * 2 - 1));
      }
    }
    top = std::max(top, float(high) * container.y);
  }
  solids.Box("Building_", "Building", low - up * 4.f, low + size + nextStack * 2.f + up * (top - container.y));
}

// A crane on rails beside the street, which reaches over the ships.
void Harbour::Crane(vec3 p, vec3 over) {
  p.y = layout.plan.ground + layout.plan.kerb;
  MeshBuilder& m = mesh.backdrop[0];
  const vec3 side(over.z, 0, over.x), high = up * 34.f;
  m.colour = HexColour(0xff7a59);
  for (const float along : {-6.f, 6.f})
    for (const float across : {-1.2f, 1.2f}) {
      const vec3 foot = p + side * along + over * across;
      m.Tube(foot, foot + high, 0.55f, 0.45f, 4);
    }
  for (const float along : {-6.f, 6.f})
    m.Tube(p + side * along + high, p + high + side * along * 0.4f + up * 9.f, 0.5f, 0.3f, 4);
  for (const float height : {0.4f, 0.75f, 1.f})
    m.Tube(p - side * 6.f + high * height, p + side * 6.f + high * height, 0.4f, 0.4f, 4);
  m.colour = HexColour(0xfdf6ee);
  for (const float along : {-2.4f, 2.4f}) {
    const vec3 boom = p + side * along + high;
    m.Tube(boom - over * 7.f, boom + over * 40.f, 0.5f, 0.35f, 4);
    m.Tube(boom + up * 9.f - side * along * 0.6f, boom + over * 34.f, 0.14f, 0.14f, 3);
  }
  m.colour = HexColour(0x2d343f);
  const vec3 cabin = p + high + over * 17.f;
  m.Box(cabin - 1.8f, cabin + 1.2f, true);
  m.Tube(cabin, cabin - up * 15.f, 0.08f, 0.08f, 3);
  const Palette& containers = layout.plan.colours.containers;
  m.colour = HexColour(containers[size_t(std::abs(p.z)) % containers.size()]);
  const vec3 half = glm::abs(side) * 6.f + glm::abs(over) * 1.2f + up * 1.3f;
  m.Box(cabin - up * 16.f - half, cabin - up * 16.f + half, true);
  const vec3 wall = glm::abs(over) * 3.6f + glm::abs(side) * 1.4f + up * 9.f;  // metres; around two of its legs
  for (const float along : {-6.f, 6.f})
    solids.boxes.push_back({"Wall_", "Obstacles", p + side * along + up * 0.5f, wall, 0});
  mesh.AddLamp(p + high + up * 9.5f, {1, 0.2f, 0.15f}, 1.6f, -1);
}

void Harbour::Ship(vec3 p, vec3 ahead, uint32_t paint, SeededRandom& rng) {
  MeshBuilder& m = mesh.backdrop[0];
  m.place = glm::rotate(glm::translate(mat4(1), p), std::atan2(ahead.x, ahead.z), up);
  constexpr float half = 9;     // metres; half its width
  constexpr float length = 62;  // metres; half its length
  constexpr float deck = 8;     // metres; height of the deck above the water
  const vec3 hull[] = {{-half, deck, -length},
                       {half, deck, -length},
                       {half, deck, length * 0.72f},
                       {0, deck + 2, length},
                       {-half, deck, length * 0.72f}};
  for (int i = 0; i < 5; ++i) {
    const vec3 a = hull[i], b = hull[(i + 1) % 5], low(0.86f, 0, 0.96f);
    const vec3 c = vec3(b.x, 2, b.z) * vec3(0.93f, 1, 0.98f), d = vec3(a.x, 2, a.z) * vec3(0.93f, 1, 0.98f);
    m.colour = HexColour(paint);
    m.Quad(a, b, c, d, a + b);
    m.colour = HexColour(0x2d343f);
    m.Quad(d, c, vec3(b.x, -1, b.z) * low, vec3(a.x, -1, a.z) * low, a + b);
  }
  m.colour = HexColour(0x7a6a5c);
  m.Quad(hull[0], hull[1], hull[2], hull[4], up);
  m.Triangle(hull[4], hull[2], hull[3], up);
  m.colour = HexColour(0xfdf8ec);
  m.Box({-half * 0.8f, deck, -length + 4}, {half * 0.8f, deck + 13, -length + 14});
  m.Box({-half, deck + 13, -length + 3}, {half, deck + 16, -length + 13});
  m.colour = HexColour(0x4a5c78);
  m.Box({-half * 1.01f, deck + 14, -length + 4}, {half * 1.01f, deck + 15.3f, -length + 13.2f});
  m.colour = HexColour(0xff7a59);
  m.Tube({0, deck + 16, -length + 7}, {0, deck + 21, -length + 6}, 1.6f, 1.3f, 7, true);
  for (float z = -length + 18; z < length * 0.66f; z += container.z + 0.4f)
    for (int row = 0; row < 6; ++row) {
      const float top = float(rng.Between(1, 4)) * container.y, x = -half + 0.9f + float(row) * (container.x + 0.25f);
      m.colour = HexColour(rng.Pick(layout.plan.colours.containers));
      m.Box({x, deck, z}, {x + container.x, deck + top, z + container.z});
    }
  m.place = mat4(1);
}

// A ferry that is moored at the northern quay.
void Harbour::Ferry(vec3 p, vec3 ahead) {
  MeshBuilder& m = mesh.backdrop[0];
  m.place = glm::rotate(glm::translate(mat4(1), p), std::atan2(ahead.x, ahead.z), up);
  const auto layer = [&](vec3 half, float from, float to, uint32_t colour) {
    m.colour = HexColour(colour);
    m.Box({-half.x, from, -half.z}, {half.x, to, half.z});
  };
  layer({7, 0, 30}, -1, 2.4f, 0x22476b);
  layer({7.4f, 0, 31}, 2.4f, 3, 0xff8fb8);
  layer({6.6f, 0, 27}, 3, 6.4f, 0xfdf8ec);
  layer({6.7f, 0, 26}, 4.2f, 5.4f, 0x4a5c78);
  layer({6.2f, 0, 22}, 6.4f, 9.2f, 0xfdf8ec);
  layer({6.3f, 0, 21}, 7.3f, 8.4f, 0x4a5c78);
  layer({4, 0, 5}, 9.2f, 11.8f, 0xfdf8ec);
  layer({4.1f, 0, 4.4f}, 10.2f, 11.2f, 0x4a5c78);
  m.colour = HexColour(0xff7a59);
  m.Tube({0, 9.2f, -11}, {0, 14, -12}, 1.5f, 1.2f, 7, true);
  m.place = mat4(1);
}

void Harbour::Yacht(vec3 p, vec3 ahead, SeededRandom& rng) {
  MeshBuilder& m = mesh.backdrop[0];
  const float size = rng.Between(0.8f, 1.4f);
  m.place = glm::scale(glm::rotate(glm::translate(mat4(1), p), std::atan2(ahead.x, ahead.z), up), vec3(size));
  const vec3 hull[] = {{-1.5f, 1.1f, -4}, {1.5f, 1.1f, -4}, {1.6f, 1.2f, 1}, {0, 1.5f, 4.6f}, {-1.6f, 1.2f, 1}};
  for (int i = 0; i < 5; ++i) {
    const vec3 a = hull[i], b = hull[(i + 1) % 5], low(0.75f, 0, 0.9f);
    m.colour = HexColour(0xfdf8ec);
    m.Quad(a, b, vec3(b.x, -0.3f, b.z) * low, vec3(a.x, -0.3f, a.z) * low, a + b);
  }
  m.colour = HexColour(0xc99a6a);
  m.Quad(hull[0], hull[1], hull[2], hull[4], up);
  m.Triangle(hull[4], hull[2], hull[3], up);
  m.colour = HexColour(0xfdf8ec);
  m.Box({-1, 1.1f, -1.8f}, {1, 2.1f, 1.4f});
  m.colour = HexColour(rng.Pick(layout.plan.colours.yachts));
  m.Box({-1.03f, 1.5f, -1.4f}, {1.03f, 1.9f, 1.44f});
  if (rng.Chance(0.5f)) {
    m.colour = HexColour(0xe8e4da);
    m.Tube({0, 1.2f, 0.6f}, {0, 11, 0.4f}, 0.07f, 0.05f, 3);
    m.Tube({0, 2.6f, 0.4f}, {0, 2.7f, -3.4f}, 0.12f, 0.1f, 3);
  }
  m.place = mat4(1);
}
