#include "tools/city/Landmarks.h"

using namespace engine;

namespace {

constexpr vec3 up(0, 1, 0);
constexpr float sea = 83.45f, noSlabs = 30;
const std::vector<uint32_t> cloths{0xff6b57, 0x20b2aa, 0xffbe3d, 0x4e7fd0, 0xff7fb0};

float WaterLine(float x) { return 1086 + 9 * std::sin(x * 0.011f) + 5 * std::sin(x * 0.031f + 1); }

}  // namespace

void Landmarks::Build() {
  Luck luck(404);
  const auto& columns = layout.plan.columns;
  const float border = PlanLayout::border;
  for (size_t i = 0; i + 1 < columns.size(); ++i)
    Beach(i ? columns[i].at : layout.low.x - border,
          i + 2 < columns.size() ? columns[i + 1].at : layout.high.x + border, luck);
  const vec2 low = layout.low, high = layout.high;
  for (const float side : {-1.f, 1.f}) {
    const float x = side < 0 ? low.x : high.x;
    Border({x, low.y}, {x, high.y}, {side, 0}, luck);
    Hedge({x, low.y - border}, {x, high.y + PlanLayout::promenade}, {side, 0}, luck);
  }
  Border({low.x - border, low.y}, {high.x + border, low.y}, {0, -1}, luck);
  Hedge({low.x - border, low.y}, {high.x + border, low.y}, {0, -1}, luck);
  BridgeTowers();
  BigWheel({452, 84, 1080}, 24, glm::normalize(vec3(0.35f, 0, 1)));
  static const std::vector<uint32_t> sails{0xffffff, 0xff7a59, 0xffffff, 0x40c8c0, 0xffc24d, 0xffffff, 0xff8fc0};
  for (int i = 0; i < 22; ++i) {
    const float x = luck.Between(-420.f, 760.f);
    float z = luck.Between(1140.f, 1620.f);
    if (std::abs(x - 222) < 190 && z < 1190) z += 140;
    Boat({x, sea - 0.05f, z}, luck.Between(0.f, 6.28f), luck.Between(7.f, 11.f),
         HexColour(sails[size_t(i) % sails.size()]));
  }
  Balloon({430, 150, 1190}, 13, HexColour(0xff6b57), HexColour(0xffc24d));
  Balloon({620, 185, 1060}, 15, HexColour(0x1fb8b0), HexColour(0xff8fc0));
  Balloon({300, 205, 1420}, 14, HexColour(0x7a5fd0), HexColour(0xffb04a));
  MeshBuilder& water = mesh.backdrop[1];
  water.Quad({-4000, sea, 1050}, {4000, sea, 1050}, {4000, sea, 5000}, {-4000, sea, 5000}, up);
}

// Sand down to the water, and people who have time.
void Landmarks::Beach(float x0, float x1, Luck& luck) {
  const float y = layout.plan.ground + layout.plan.kerb, z0 = layout.high.y, z1 = z0 + PlanLayout::promenade;
  const auto free = [&](float x, float z) { return layout.DistanceToCurves({x, z}) > PlanLayout::besideCurves + 2; };
  const auto sandAt = [&](float x, float z) {
    const float t = Clamp01((z - z1) / (WaterLine(x) + 6 - z1));
    return layout.plan.ground - Lerp(0.4f, 2.5f, t * t * 0.75f + t * 0.25f);
  };
  const vec3 middle((x0 + x1) / 2, y, z1);
  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
    MeshBuilder& m = mesh.At(middle, Surface::Pave, detail);
    const int strips = detail == Detail::Near ? 12 : 4;
    for (int i = 0; i < strips; ++i) {
      const float a = Lerp(x0, x1, float(i) / float(strips)), b = Lerp(x0, x1, float(i + 1) / float(strips));
      const auto sand = [&](float x, float t) {
        const float z = Lerp(z1, WaterLine(x) + 6, t);
        return vec3(x, sandAt(x, z), z);
      };
      const vec2 u(noSlabs, 0);
      m.colour = HexColour(0xd3b484);
      m.Quad(sand(a, 0), sand(b, 0), sand(b, 0.55f), sand(a, 0.55f), up, u, u, u, u);
      m.colour = HexColour(0xc4a673);
      m.Quad(sand(a, 0.55f), sand(b, 0.55f), sand(b, 1), sand(a, 1), up, u, u, u, u);
    }
  }
  // The promenade is open where streets lead over it, but reaches a little below their pavements.
  const float open = PlanLayout::besideCurves - 0.3f;
  float from = x0;
  for (const auto& [left, right] : layout.Mouths({x0, z0}, {x1, z0})) {
    Promenade(from, left.x - open, z0, z1);
    from = right.x + open;
  }
  Promenade(from, x1, z0, z1);

  const float hutX = luck.Between(x0 + 40, x1 - 40);
  if (free(hutX, z1 + 15)) Hut({hutX, y - 0.5f, z1 + 15}, HexColour(luck.Pick(cloths)));
  for (int i = 0; i < 16; ++i) {
    const float x = luck.Between(x0 + 3, x1 - 3), z = luck.Between(z1 + 5, z1 + 17), turn = luck.Between(-0.5f, 0.5f);
    if (!free(x, z)) continue;
    const vec3 p(x, sandAt(x, z) + 0.06f, z), u = Flat(turn) * 0.45f, v = Flat(turn + pi / 2) * 0.95f;
    MeshBuilder& towel = mesh.At(middle, Surface::Small);
    towel.colour = HexColour(luck.Pick(cloths));
    towel.Quad(p - u - v, p + u - v, p + u + v, p - u + v, up);
    if (luck.Chance(0.45f))
      furniture.Person(p + vec3(luck.Between(-1.5f, 1.5f), -0.05f, 1.3f), luck.Between(0.f, 6.28f), luck);
  }
  const int count = int((x1 - x0) / 9);
  for (int i = 0; i < count; ++i) {
    const float x = x0 + (float(i) + 0.5f) * (x1 - x0) / float(count);
    if (free(x, z0 + 4)) {
      if (i % 3 == 1)
        furniture.StreetLamp({x, y, z0 + 0.6f}, {0, 0, -1}, 7.2f);
      else
        furniture.Palm({x, y, z0 + 1.6f + float(i & 1) * 4.2f}, luck.Between(7.f, 9.5f), luck);
      if (luck.Chance(0.3f)) furniture.Bench({x + 3, y, z1 - 1.3f}, {0, 0, 1});
    }
    const float z = luck.Between(z1 + 5, WaterLine(x) - 8), px = x + luck.Between(-3.f, 3.f);
    if (luck.Chance(0.7f) && free(px, z)) furniture.Parasol({px, sandAt(px, z), z}, HexColour(luck.Pick(cloths)), luck);
  }
}

void Landmarks::Promenade(float x0, float x1, float z0, float z1) {
  const float ground = layout.plan.ground, y = ground + layout.plan.kerb - 0.01f;
  const int pieces = std::max(1, int(std::round((x1 - x0) / 11.5f)));
  for (int i = 0; i < pieces; ++i) {
    const float a = Lerp(x0, x1, float(i) / float(pieces)), b = Lerp(x0, x1, float(i + 1) / float(pieces));
    const vec3 middle((a + b) / 2, y, z0);
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& paving = mesh.At(middle, Surface::Pave, detail);
      paving.colour = HexColour(0xcdb69d);
      paving.Quad({a, y, z0}, {b, y, z0}, {b, y, z1}, {a, y, z1}, up, {0, 0}, {0, 0}, {9, 0}, {9, 0});
    }
    MeshBuilder& wall = mesh.At(middle, Surface::Solid);
    wall.colour = HexColour(0xb9b4aa);
    wall.Quad({a, ground, z0}, {b, ground, z0}, {b, y, z0}, {a, y, z0}, {0, 0, -1});
    wall.colour = HexColour(0xf4ead8);
    wall.Box({a, y - 1, z1 - 0.4f}, {b, y + 0.55f, z1});
    solids.Box("Wall_", "Obstacles", {a, y - 4, z1 - 0.4f}, {b, y + 1.2f, z1 + 0.6f});
    solids.Pavement({a, y, z0}, {b, y, z0}, {b, y, z1}, {a, y, z1});
  }
}

void Landmarks::Hut(vec3 p, vec3 colour) {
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

void Landmarks::BridgeTowers() {
  const auto curve = std::find_if(layout.plan.curves.begin(), layout.plan.curves.end(),
                                  [](const CurvedStreet& c) { return c.name == "causeway"; });
  if (curve == layout.plan.curves.end()) return;
  const std::vector<vec3> line = layout.Points(*curve, 4);
  const auto deck = [&](float x) {
    vec3 nearest = line[0];
    for (const vec3& p : line)
      if (std::abs(p.x - x) < std::abs(nearest.x - x)) nearest = p;
    return nearest;
  };
  MeshBuilder& m = mesh.backdrop[0];
  for (const float x : {165.f, 279.f}) {
    const vec3 p = deck(x), top = p + up * 46.f;
    m.colour = HexColour(0xff8fb8);
    for (const float side : {-1.f, 1.f}) {
      m.Tube(p + vec3(0, -6, side * 14), p + vec3(0, 20, side * 13.4f), 1.2f, 1.0f, 5);
      m.Tube(p + vec3(0, 20, side * 13.4f), top + vec3(0, 0, side * 1.2f), 1.0f, 0.7f, 5);
    }
    m.colour = HexColour(0xfdf6ee);
    for (int k = 1; k <= 4; ++k)
      for (const float side : {-1.f, 1.f}) {
        const float at = x + side * float(k) * 12.5f;
        for (const float edge : {-12.f, 12.f})
          m.Tube(top - up * float(k) * 2.2f, deck(at) + vec3(0, 1.1f, edge), 0.20f, 0.20f, 3);
      }
    mesh.AddLamp(top + up, {1, 0.2f, 0.3f}, 2.2f, -1);
  }
  m.colour = HexColour(0xe4dccd);
  for (size_t i = 12; i + 12 < line.size(); i += 9)
    m.Tube(vec3(line[i].x, 79, line[i].z), line[i] - up * 1.5f, 1.1f, 1.4f, 6);
}

void Landmarks::BigWheel(vec3 p, float radius, vec3 axis) {
  MeshBuilder& m = mesh.backdrop[0];
  const vec3 side = glm::normalize(glm::cross(up, axis)), centre = p + up * (radius + 5);
  constexpr int spokes = 24;
  const auto rim = [&](int i) {
    const float angle = float(i) * 2 * pi / spokes;
    return (side * std::cos(angle) + up * std::sin(angle)) * radius;
  };
  m.colour = HexColour(0xf7f4ee);
  for (const float off : {-1.3f, 1.3f})
    for (int i = 0; i < spokes; ++i) {
      m.Tube(centre + axis * off + rim(i), centre + axis * off + rim(i + 1), 0.32f, 0.32f, 3);
      if (i % 2 == 0) m.Tube(centre + axis * off, centre + axis * off + rim(i), 0.12f, 0.12f, 3);
    }
  const vec3 colours[4] = {HexColour(0xff6bb8), HexColour(0x40e8db), HexColour(0xffc24d), HexColour(0xff7a59)};
  for (int i = 0; i < spokes; i += 2) {
    const vec3 cabin = centre + rim(i) - up * 1.6f, colour = colours[i / 2 % 4];
    m.colour = colour;
    m.Box(cabin - 1.2f, cabin + 1.2f, true);
    mesh.AddLamp(centre + rim(i), colour * colour, 2.4f, -1);
  }
  m.colour = HexColour(0xe9e4da);
  for (const float off : {-3.4f, 3.4f})
    for (const float way : {-1.f, 1.f})
      m.Tube(p + side * way * radius * 0.42f + axis * off, centre + axis * off * 0.5f, 0.7f, 0.5f, 4);
  m.Tube(centre - axis * 2.2f, centre + axis * 2.2f, 1.2f, 1.2f, 8, true, true);
}

void Landmarks::Boat(vec3 p, float yaw, float length, vec3 sail) {
  MeshBuilder& m = mesh.backdrop[0];
  m.place = glm::scale(glm::rotate(glm::translate(mat4(1), p), yaw, up), vec3(length));
  const vec3 a(-0.14f, 0.14f, -0.5f), b(0.14f, 0.14f, -0.5f), c(0.18f, 0.15f, 0.05f), d(0, 0.18f, 0.55f),
      e(-0.18f, 0.15f, 0.05f), k(0, -0.03f, -0.42f), l(0, -0.03f, 0.35f);
  const vec3 right(1, 0, 0), ahead(0, 0, 1);
  m.colour = HexColour(0xf7f4ee);
  m.Quad(a, e, l, k, -right), m.Triangle(e, d, l, -right);
  m.Quad(b, c, l, k, right), m.Triangle(c, d, l, right), m.Triangle(a, b, k, -ahead);
  m.colour = HexColour(0xc99a6a);
  m.Quad(a, b, c, e, up), m.Triangle(e, c, d, up);
  m.colour = HexColour(0x8a6a50);
  m.Tube({0, 0.14f, 0.05f}, {0, 1.5f, 0.02f}, 0.02f, 0.015f, 3);
  m.colour = sail;
  for (const float side : {-1.f, 1.f}) {
    m.Triangle({0.01f, 0.26f, 0}, {0.10f, 0.26f, -0.48f}, {0.01f, 1.45f, 0}, right * side);
    m.Triangle({0, 0.22f, 0.50f}, {0.07f, 0.24f, 0.08f}, {0.01f, 1.25f, 0.06f}, right * side);
  }
  m.place = mat4(1);
}

void Landmarks::Balloon(vec3 p, float radius, vec3 first, vec3 second) {
  MeshBuilder& m = mesh.backdrop[0];
  constexpr int around = 12, high = 8;
  const auto at = [&](int i, int j) {
    const float t = float(j) / high, y = std::cos(t * pi);
    float r = std::sin(t * pi);
    if (t > 0.5f) r *= 1 - 0.87f * (t - 0.5f) * t;  // narrows towards the basket
    return p + Flat(float(i) * 2 * pi / around) * r * radius + up * y * radius * 1.12f;
  };
  for (int i = 0; i < around; ++i)
    for (int j = 0; j < high; ++j) {
      m.colour = j == 4 ? vec3(1, 0.97f, 0.9f) : i / 2 & 1 ? first : second;
      const vec3 a = at(i, j), b = at(i + 1, j), c = at(i + 1, j + 1), d = at(i, j + 1);
      m.Quad(a, b, c, d, (a + b + c + d) * 0.25f - p);
    }
  m.colour = HexColour(0x8a5a34);
  const vec3 basket = p - up * (radius * 1.12f + 2.2f);
  m.Box(basket - radius * 0.13f, basket + radius * 0.13f, true);
}

// Where the city ends: a pavement with trees along the kerb from p to q.
void Landmarks::Border(vec2 p, vec2 q, vec2 out, Luck& luck) {
  const float ground = layout.plan.ground, y = ground + layout.plan.kerb, wide = PlanLayout::border;
  const vec3 outwards(out.x, 0, out.y);
  const int pieces = int(std::round(glm::distance(p, q) / 28.5f));
  for (int i = 0; i < pieces; ++i) {
    const vec2 a = glm::mix(p, q, float(i) / float(pieces)), b = glm::mix(p, q, float(i + 1) / float(pieces));
    const vec3 from(a.x, y, a.y), to(b.x, y, b.y), far = to + outwards * wide, near = from + outwards * wide,
                                                   middle = (from + far) * 0.5f, along = glm::normalize(to - from),
                                                   drop = up * layout.plan.kerb;
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& paving = mesh.At(middle, Surface::Pave, detail);
      paving.colour = HexColour(0xbcb1a2);
      paving.Quad(from, to, far, near, up, {0, 0}, {0, 0}, {wide, 0}, {wide, 0});
    }
    MeshBuilder& kerb = mesh.At(middle, Surface::Prop);
    kerb.colour = HexColour(0xb9b4aa);
    kerb.Quad(from - drop, to - drop, to, from, -outwards);
    solids.Pavement(from, to, far, near);
    furniture.StreetLamp(from + outwards * 0.55f + along * 4.f, -outwards, 7.2f);
    for (const float step : {13.5f, 23.f})
      if (const vec3 foot = from + outwards * 1.4f + along * step; layout.DistrictAt({foot.x, foot.z}).tree == "palm")
        furniture.Palm(foot, luck.Between(6.8f, 9.2f), luck);
      else
        furniture.Tree(foot, luck.Between(5.0f, 6.8f), luck);
    if (luck.Chance(0.4f)) furniture.Bench(from + outwards * 4.2f + along * 18.f, -outwards);
  }
}

// Along the far side of that pavement: nobody drives through it.
void Landmarks::Hedge(vec2 p, vec2 q, vec2 out, Luck& luck) {
  const float y = layout.plan.ground + layout.plan.kerb, wide = 1.3f;
  const int pieces = int(std::round(glm::distance(p, q) / 28.5f));
  for (int i = 0; i < pieces; ++i) {
    const vec2 a = glm::mix(p, q, float(i) / float(pieces)) + out * (PlanLayout::border - wide),
               b = glm::mix(p, q, float(i + 1) / float(pieces)) + out * PlanLayout::border, low = glm::min(a, b),
               high = glm::max(a, b);
    const float top = y + luck.Between(1.25f, 1.45f);
    const vec3 green = HexColour(0x3f6b38) * luck.Between(0.92f, 1.08f);
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& hedge = mesh.At({low.x, y, low.y}, Surface::Solid, detail);
      hedge.colour = green;
      hedge.Box({low.x, y, low.y}, {high.x, top, high.y});
    }
    solids.Box("Fence_", "Obstacles", {low.x, y - 4, low.y}, {high.x, y + 1.4f, high.y});
  }
}
