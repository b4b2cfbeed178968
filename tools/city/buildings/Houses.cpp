#include "tools/city/buildings/Houses.h"

#include "tools/city/CityMesh.h"
#include "tools/city/Motion.h"

using namespace engine;

namespace {

constexpr float groundFloor = 4.4f;          // metres
constexpr float towerFrom = 38;              // metres; higher houses are towers
constexpr float balconiesFromCorner = 2.2f;  // metres; leaves room for upright signs
constexpr float lowestBase = 10;  // metres; a tower's base hides its neighbours' walls at least up to this height
constexpr float ledgeHeight = 0.5f, ledgeDepth = 0.35f;  // metres; over the shops

// Widths along the street, in metres. Once no more than `widestLast` is left of a row, the rest is a single house.
constexpr float widestInTown = 27, widestAtShore = 21, widestLast = 30;
static_assert(std::max(widestInTown, widestAtShore) < widestLast, "a house would reach beyond the end of its row");

vec3 On(vec2 position, float y) { return {position.x, y, position.y}; }

// Parts that are added to all levels of detail look the same at every distance, so that houses don't visibly change
// while the player drives towards them.
constexpr Detail allDetails[] = {Detail::Near, Detail::Middle, Detail::Far};

struct Footprint {
  float x0, x1, z0, z1;
};

// Some houses inland are as bright as those at the shore.
const Palette& WallColours(const CityColours& colours, bool shore, bool tower, SeededRandom& rng) {
  if (shore) return colours.shoreWalls;
  if (tower) return colours.towerWalls;
  return rng.Chance(0.35f) ? colours.shoreWalls : colours.townWalls;
}

// The boundaries between the houses of a row, including its ends.
std::vector<float> Cuts(float from, float to, float widest, SeededRandom& rng) {
  std::vector<float> cuts{from};
  for (float at = from; to - at > widestLast;) cuts.push_back(at += rng.Between(13.f, widest));
  cuts.push_back(to);
  return cuts;
}

// Houses on the west side of a street are lower, so that the evening sun reaches the asphalt.
std::vector<float> HeightsOf(const std::vector<float>& cuts, const District& district, bool westOfStreet,
                             SeededRandom& rng) {
  const vec2 low(district.low.x, westOfStreet ? Lerp(district.low.x, district.low.y, 0.4f) : district.low.y);
  std::vector<float> heights;
  for (size_t i = 0; i + 1 < cuts.size(); ++i) {
    const bool tower = cuts[i + 1] - cuts[i] > 15 && rng.Chance(district.towers * (westOfStreet ? 0.4f : 1));
    const vec2 range = tower ? district.high : low;
    heights.push_back(rng.Between(range.x, range.y));
  }
  return heights;
}

// Draws the name of a sign. It differs from the latest ones, which hang nearby.
const std::string& DrawName(const std::vector<std::string>& names, std::deque<const std::string*>& latest,
                            SeededRandom& rng) {
  const std::string* name = &rng.Pick(names);
  while (std::ranges::count(latest, name)) name = name == &names.back() ? &names.front() : name + 1;
  latest.push_back(name);
  if (latest.size() > names.size() / 4) latest.pop_front();
  return *name;
}

}  // namespace

void Houses::Wall(MeshBuilder& into, const Side& side, float from, float to, const Windows& w, vec3 colour,
                  uint8_t seed, float shadeBelow) {
  const float length = glm::length(side.b - side.a);
  if (length < 0.2f || to - from < 0.2f) return;
  const float across = std::max(1.f, std::round(length / w.width)),
              high = std::max(1.f, std::round((to - from) / w.height));
  into.colour = colour;
  into.data[0] = uint8_t(w.glassWidth * 255);
  into.data[1] = uint8_t(w.glassHeight * 255);
  into.data[2] = seed;
  into.data[3] = w.band;
  const size_t first = into.vertices.size();
  into.Quad(On(side.a, from), On(side.b, from), On(side.b, to), On(side.a, to), side.normal, {0, 0}, {across, 0},
            {across, high}, {0, high});
  for (size_t i = first; i < into.vertices.size(); ++i)
    into.vertices[i].colour[3] = uint8_t(255 * (into.vertices[i].position.y < from + 0.1f ? shadeBelow : 1));
}

// Shops with a ledge over them, signs and awnings.
void Houses::GroundFloor(const Side& side, const Look& look, SeededRandom& rng) {
  const vec3 a = On(side.a, 0), b = On(side.b, 0), n = side.normal, right = ViewerRight(n), middle = (a + b) * 0.5f;
  const vec3 wall = glm::mix(look.wall, HexColour(0x2a2e36), rng.Between(0.1f, 0.75f));
  const uint8_t shopSeed = uint8_t(rng.Between(0, 255));
  const bool pink = std::fmod(float(shopSeed) * 0.37f, 1.f) < 0.5f;  // colour of its neon tube, as in shop.glsl
  const vec3 shine = pink ? vec3(0.50f, 0.26f, 0.30f) : vec3(0.24f, 0.40f, 0.40f);
  const vec3 low(0, pavementY + groundFloor - ledgeHeight, 0), high(0, pavementY + groundFloor, 0),
      out = n * ledgeDepth;
  for (const Detail detail : allDetails) {
    // A cell is about as large as the room that shop.glsl shows behind it.
    Wall(mesh.At(middle, Surface::Shop, detail), side, pavementY, low.y,
         {4.4f, groundFloor - ledgeHeight, 0.88f, 0.80f}, wall, shopSeed, 0.72f);
    if (detail == Detail::Far) continue;
    MeshBuilder& ledge = mesh.At(middle, Surface::Prop, detail);
    ledge.colour = look.trim;
    ledge.Quad(a + out + low, b + out + low, b + out + high, a + out + high, n);
  }
  MeshBuilder& solid = mesh.At(middle, Surface::Prop);
  solid.Quad(a + high, b + high, b + out + high, a + out + high, up);
  solid.skyVisibility = 0.55f;
  solid.Quad(a + low, b + low, b + out + low, a + out + low, -up);
  solid.skyVisibility = 1;

  MeshBuilder &boards = mesh.At(middle, Surface::Sign), &farBoards = mesh.At(middle, Surface::Sign, Detail::Middle);
  farBoards.colour = vec3(1);
  const float length = glm::length(side.b - side.a);
  const int shops = std::max(1, int(length / 9));
  for (int k = 0; k < shops; ++k) {
    const vec3 at = middle + right * (((float(k) + 0.5f) / float(shops) - 0.5f) * length);
    const float room = length / float(shops);
    mesh.AddLamp(at + up * (pavementY + 1.8f), shine, -room * 0.45f, 9);
    Door(at + right * (room * rng.Between(-0.3f, 0.3f)) + up * pavementY, n, rng);
    const int kind = rng.Between(0, 9);
    const bool awning = kind < 5;
    if (awning) {
      const std::string& cloth = rng.Pick(signs.awnings);
      const SignRect& r = signs[cloth];
      const vec3 w = right * room * 0.44f, back = at + up * (pavementY + groundFloor - 0.62f) + n * 0.08f,
                 front = at + up * (pavementY + groundFloor - 1.35f) + n * 1.75f, hem(0, 0.28f, 0), under(0, 0.04f, 0);
      const vec2 uv0 = r.low, uv1(r.high.x, r.low.y), uv2 = r.high, uv3(r.low.x, r.high.y);
      const size_t first = boards.vertices.size();
      boards.data[0] = 0;
      boards.colour = vec3(1);
      boards.Quad(back - w, back + w, front + w, front - w, n + up, uv0, uv1, uv2, uv3);
      boards.colour = vec3(0.86f);
      boards.Quad(front - w, front + w, front + w - hem, front - w - hem, n, uv0, uv1, uv2, uv3);
      boards.colour = vec3(0.55f);
      boards.Quad(back - w - under, back + w - under, front + w - under, front - w - under, -n - up, uv0, uv1, uv2,
                  uv3);
      farBoards.data[0] = 0;
      farBoards.Quad(back - w, back + w, front + w - hem, front - w - hem, n + up, uv0, uv1, uv2, uv3);
      SetMotion(boards, first, at, [&](vec3 position) {  // it is fixed to the wall, and the hem hangs freely
        const float away = glm::dot(position - back, n) / glm::dot(front - back, n);
        return Motion{.sway = position.y < front.y - 0.1f ? 13.f : 7 * away,
                      .delay = 0.03f * glm::dot(position - at, right)};
      });
    }
    boards.colour = vec3(1);
    if (kind > 2) {
      const std::string& name = DrawName(signs.shops, latestShops, rng);
      const float half = std::min(room * 0.42f, 2.9f);
      const vec3 centre = at + n * 0.42f + up * (pavementY + groundFloor + (awning ? 0.27f : 0.02f));
      for (MeshBuilder* into : {&boards, &farBoards})
        furniture.Board(*into, name, centre, right * half, up * (half / signs[name].aspect), n);
      mesh.AddLamp(centre + n * 0.3f, signs[name].light, 0, 4.5f);
    }
  }
}

// A door with a large pane.
void Houses::Door(vec3 p, vec3 n, SeededRandom& rng) {
  const vec3 right = ViewerRight(n), out = n * 0.06f;
  MeshBuilder& m = mesh.At(p, Surface::Prop);
  const auto panel = [&](float halfWidth, float from, float to, float forward, vec3 colour) {
    const vec3 w = right * halfWidth, q = p + out * forward;
    m.colour = colour;
    m.Quad(q - w + up * from, q + w + up * from, q + w + up * to, q - w + up * to, n);
  };
  const vec3 paint = HexColour(rng.Pick(layout.plan.colours.doors));
  panel(0.92f, 0, 2.75f, 1, paint * 0.55f);
  panel(0.78f, 0.05f, 2.62f, 1.3f, paint);
  MeshBuilder& pane = mesh.At(p, Surface::Sign);  // the shop behind it is lit at night
  pane.colour = HexColour(0xb4cdd2);
  furniture.Board(pane, "glow", p + out * 1.6f + up * 1.685f, right * 0.58f, up * 0.735f, n, 0.08f);
  const vec3 handle = p + right * 0.62f + out * 1.7f;
  MeshBuilder& small = mesh.At(p, Surface::Small);  // the handle and the step are only visible up close
  small.colour = HexColour(0xf4e3b0);
  small.Quad(handle + up * 0.9f, handle + right * 0.07f + up * 0.9f, handle + right * 0.07f + up * 1.35f,
             handle + up * 1.35f, n);
  small.colour = HexColour(0xcfc6b6);
  const vec3 half = glm::abs(right) * 1.1f + glm::abs(n) * 0.5f;
  small.Box(p - half, p + half + up * 0.07f);
}

// The first floor has no balconies, because of the shop signs.
void Houses::Balconies(const Side& side, const Look& look, float from, float to) {
  const vec3 n = side.normal, right = ViewerRight(n), middle = On((side.a + side.b) * 0.5f, 0);
  const vec3 w = right * (glm::length(side.b - side.a) * 0.5f - balconiesFromCorner), out = n * 1.25f,
             rail(0, 0.98f, 0);
  MeshBuilder &m = mesh.At(middle, Surface::Prop), &coarse = mesh.At(middle, Surface::Prop, Detail::Middle);
  const int floors = std::max(1, int(std::round((to - from) / look.windows.height)));
  for (int k = 1; k < floors; ++k) {
    const vec3 p = middle + up * (from + float(k) * (to - from) / float(floors) - 0.02f);
    for (MeshBuilder* into : {&m, &coarse}) {
      into->colour = look.balcony;
      into->Quad(p - w + out, p + w + out, p + w + out + rail, p - w + out + rail, n);
    }
    m.Quad(p - w, p - w + out, p - w + out + rail, p - w + rail, -right);
    m.Quad(p + w, p + w + out, p + w + out + rail, p + w + rail, right);
    m.skyVisibility = 0.5f;
    m.Quad(p - w, p + w, p + w + out, p - w + out, -up);
    m.skyVisibility = 1;
    MeshBuilder& small = mesh.At(middle, Surface::Small);
    small.colour = look.trim;
    const vec3 edge = rail + vec3(0, 0.06f, 0);
    small.Quad(p - w + out * 1.03f + rail, p + w + out * 1.03f + rail, p + w + out * 0.93f + edge,
               p - w + out * 0.93f + edge, n + up);
  }
}

void Houses::Roof(float x0, float x1, float z0, float z1, float y, const Look& look, bool furnished,
                  SeededRandom& rng) {
  const vec3 middle((x0 + x1) / 2, y, (z0 + z1) / 2);
  const auto flat = [&](Surface surface, Detail detail, Footprint c, float height, vec3 colour) {
    MeshBuilder& m = mesh.At(middle, surface, detail);
    m.colour = colour;
    m.Quad({c.x0, height, c.z0}, {c.x1, height, c.z0}, {c.x1, height, c.z1}, {c.x0, height, c.z1}, up);
  };
  mesh.AddOccluder({{x0, pavementY, z0}, {x1, y, z1}});
  for (const Detail detail : allDetails) flat(Surface::Solid, detail, {x0, x1, z0, z1}, y, look.roof);

  MeshBuilder unseen;  // the roof of a tower can't be seen
  MeshBuilder &edge = mesh.At(middle, Surface::Prop), &m = y > pavementY + towerFrom ? unseen : edge;
  const float q = 0.28f;
  const vec3 outer[4] = {{x0 - q, 0, z0 - q}, {x1 + q, 0, z0 - q}, {x1 + q, 0, z1 + q}, {x0 - q, 0, z1 + q}};
  const vec3 inner[4] = {{x0 + q, 0, z0 + q}, {x1 - q, 0, z0 + q}, {x1 - q, 0, z1 - q}, {x0 + q, 0, z1 - q}};
  const vec3 normals[4] = {{0, 0, -1}, {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}}, low(0, y - 0.35f, 0), high(0, y + 0.75f, 0),
             level(0, y, 0);
  MeshBuilder& coarse = mesh.At(middle, Surface::Prop, Detail::Middle);
  m.colour = edge.colour = coarse.colour = look.trim;
  for (int k = 0; k < 4; ++k) {
    const int l = (k + 1) % 4;
    for (MeshBuilder* into : {&edge, &coarse})
      into->Quad(outer[k] + low, outer[l] + low, outer[l] + high, outer[k] + high, normals[k]);
    m.Quad(outer[k] + high, outer[l] + high, inner[l] + high, inner[k] + high, up);
    m.skyVisibility = 0.7f;
    m.Quad(inner[k] + level, inner[l] + level, inner[l] + high, inner[k] + high, -normals[k]);
    m.skyVisibility = 1;
  }
  if (!furnished) return;
  const float wide = x1 - x0, deep = z1 - z0;
  if (wide > 11 && deep > 11 && rng.Chance(look.shore ? 0.5f : 0.15f)) {  // a pool on its deck
    const vec2 c(middle.x + rng.Between(-1.f, 1.f), middle.z + rng.Between(-1.f, 1.f));
    const vec2 half(std::min(4.5f, wide / 2 - 3), std::min(3.0f, deep / 2 - 3));
    flat(Surface::Solid, Detail::Near,
         {c.x - half.x - 1.4f, c.x + half.x + 1.4f, c.y - half.y - 1.4f, c.y + half.y + 1.4f}, y + 0.06f,
         HexColour(0xd9a873));
    flat(Surface::Solid, Detail::Near, {c.x - half.x, c.x + half.x, c.y - half.y, c.y + half.y}, y + 0.11f,
         HexColour(0x3fd0d8));
    return;
  }
  for (int k = rng.Between(1, 3); k > 0; --k) {
    const vec3 half(rng.Between(0.8f, 2.2f), 0, rng.Between(0.8f, 2.0f));
    if (wide < half.x * 3 + 3 || deep < half.z * 3 + 3) continue;
    const vec3 p(rng.Between(x0 + half.x + 1, x1 - half.x - 1), y, rng.Between(z0 + half.z + 1, z1 - half.z - 1));
    m.colour = HexColour(rng.Chance(0.5f) ? 0xc3c7c9 : 0xd8cfc0);
    m.Box(p - half, p + half + up * rng.Between(0.9f, 2.4f));
  }
  if (wide > 9 && deep > 9 && rng.Chance(0.25f)) {  // a water tank on legs
    const vec3 p(rng.Between(x0 + 3, x1 - 3), y, rng.Between(z0 + 3, z1 - 3));
    m.colour = HexColour(0x8a5a3c);
    for (const vec3 leg : {vec3(-0.8f, 0, -0.8f), vec3(0.8f, 0, -0.8f), vec3(-0.8f, 0, 0.8f), vec3(0.8f, 0, 0.8f)})
      m.Tube(p + leg, p + leg + up * 1.6f, 0.06f, 0.06f, 3);
    m.Tube(p + up * 1.6f, p + up * 3.8f, 1.25f, 1.25f, 9);
    m.colour = HexColour(0x5c4436);
    m.Tube(p + up * 3.8f, p + up * 4.7f, 1.35f, 0.05f, 9);
  }
}

// The upper part of a tower: set back from its base, often in two steps, with fins at the corners.
void Houses::Shaft(const House& h, const Look& look, float from, float to, SeededRandom& rng) {
  const auto around = [&](const Footprint& c, float low, float high) {
    const House part({c.x0, c.x1}, {c.z0, c.z1}, high - low);
    const vec3 middle((c.x0 + c.x1) / 2, 0, (c.z0 + c.z1) / 2);
    for (const Side& side : part.sides)
      for (const Detail detail : allDetails)
        Wall(mesh.At(middle, Surface::Facade, detail), side, low, high, look.windows, look.wall, look.seed, 0.8f);
  };
  const float width = std::min(h.x1 - h.x0, h.z1 - h.z0);  // keeps towers from getting too thin
  const float in = std::clamp(rng.Between(2.5f, 5.0f), 0.4f, std::max(0.4f, (width - 12) / 2));
  const Footprint shaft{h.x0 + in, h.x1 - in, h.z0 + in, h.z1 - in};
  const bool stepped = rng.Chance(0.55f) && width - 2 * in > 15;
  const float step = stepped ? Lerp(from, to, rng.Between(0.62f, 0.8f)) : to;
  around(shaft, from, step);
  Roof(shaft.x0, shaft.x1, shaft.z0, shaft.z1, step, look, !stepped, rng);
  const vec3 middle((h.x0 + h.x1) / 2, to, (h.z0 + h.z1) / 2);
  for (const Detail detail : {Detail::Near, Detail::Middle}) {
    MeshBuilder& fins = mesh.At(middle, Surface::Prop, detail);
    fins.colour = look.trim;
    for (const float x : {shaft.x0, shaft.x1})
      for (const float z : {shaft.z0, shaft.z1})
        fins.Box({x - 0.45f, from, z - 0.45f}, {x + 0.45f, step + 0.9f, z + 0.45f});
  }
  if (stepped) {
    const float q = std::min(rng.Between(2.f, 4.f), (width - 2 * in - 10) / 2);
    const Footprint upper{shaft.x0 + q, shaft.x1 - q, shaft.z0 + q, shaft.z1 - q};
    around(upper, step, to);
    Roof(upper.x0, upper.x1, upper.z0, upper.z1, to, look, true, rng);
  }
  if (rng.Chance(0.5f)) {
    MeshBuilder& m = mesh.At(middle, Surface::Prop);
    m.colour = HexColour(0xd7dbe0);
    m.Tube(middle, middle + up * rng.Between(8.f, 18.f), 0.35f, 0.08f, 4);
    mesh.AddLamp(middle + up * 12.f, {1, 0.1f, 0.08f}, 1, -1);
  }
}

// On the first side that faces a street: usually a vertical sign that sticks out from the wall, and at the shore also
// shades over the windows.
void Houses::FinSign(const House& h, const Look& look, float top, SeededRandom& rng) {
  for (const Side& side : h.sides) {
    if (!side.street || side.hidden > 0) continue;
    const vec3 n = side.normal, right = ViewerRight(n), middle = On((side.a + side.b) * 0.5f, 0);
    const float length = glm::length(side.b - side.a);
    if (rng.Chance(0.8f)) {
      const std::string& name = DrawName(signs.fins, latestFins, rng);
      const float half = std::min(h.height * 0.40f, 3.6f), wide = half * signs[name].aspect;
      const float upTo = std::min(top, pavementY + 12);  // low enough to be seen while driving
      const float fromCorner = look.balconies ? 0.45f : 1.2f;
      const vec3 p = middle + right * ((rng.Chance(0.5f) ? 1.f : -1.f) * (length * 0.5f - fromCorner)) +
                     n * (0.35f + wide) + up * (upTo - half + rng.Between(0.3f, 1.6f));
      for (const Detail detail : allDetails) {
        MeshBuilder& boards = mesh.At(middle, Surface::Sign, detail);
        boards.colour = vec3(1);
        furniture.Board(boards, name, p + right * 0.09f, -n * wide, up * half, right);
        furniture.Board(boards, name, p - right * 0.09f, n * wide, up * half, -right);
      }
      MeshBuilder& edge = mesh.At(middle, Surface::Prop);
      edge.colour = HexColour(0x23262e);
      const vec3 y = up * half, d = right * 0.09f, front = p + n * wide;
      edge.Quad(front - d - y, front + d - y, front + d + y, front - d + y, n);
      mesh.AddLamp(p, signs[name].light, look.shore ? 1.6f : 1.1f, 9);
    }
    if (look.shore) {  // thin shades over the windows
      MeshBuilder& m = mesh.At(middle, Surface::Prop);
      m.colour = look.trim;
      const float from = pavementY + groundFloor;
      const int floors = std::max(1, int(std::round((top - from) / look.windows.height)));
      const vec3 w = right * (length * 0.5f - 0.2f);
      for (int k = 0; k < floors; ++k) {
        const vec3 p = middle + up * (from + (float(k) + 0.86f) * (top - from) / float(floors));
        m.Quad(p - w + n * 0.02f, p + w + n * 0.02f, p + w + n * 0.5f, p - w + n * 0.5f, up);
        m.Quad(p - w + n * 0.5f, p + w + n * 0.5f, p + w + n * 0.5f - up * 0.14f, p - w + n * 0.5f - up * 0.14f, n);
      }
    }
    return;
  }
}

void Houses::Billboard(const House& h, float top, SeededRandom& rng) {
  const Side& side = *std::ranges::find(h.sides, true, &Side::street);
  const vec3 n = side.normal, right = ViewerRight(n);
  const std::string& name = rng.Pick(signs.posters);
  const float depth = std::abs(n.x) > 0.5f ? h.x1 - h.x0 : h.z1 - h.z0;
  const vec3 p = vec3((h.x0 + h.x1) / 2, top + 3.6f, (h.z0 + h.z1) / 2) + n * (depth * 0.5f - 1.6f);
  for (const Detail detail : allDetails) {
    MeshBuilder& boards = mesh.At(p, Surface::Sign, detail);
    boards.colour = vec3(1);
    furniture.Board(boards, name, p, right * 4.6f, up * (4.6f / signs[name].aspect), n, 0.9f);
  }
  MeshBuilder& m = mesh.At(p, Surface::Prop);
  m.colour = HexColour(0x2d343f);
  const vec3 w = right * 4.7f, y = up * 2.f, back = p - n * 0.1f;
  m.Quad(back - w - y, back + w - y, back + w + y, back - w + y, -n);
  for (const float t : {-3.f, 3.f}) m.Tube(back + right * t - up * 3.6f, back + right * t, 0.09f, 0.09f, 4);
  mesh.AddLamp(p + n, {0.9f, 0.7f, 0.6f}, 0, 8);
}

Houses::Look Houses::ChooseLook(const House& h, const District& district, SeededRandom& rng) {
  static constexpr Windows towerWindows[] = {{1.6f, 3.6f, 0.90f, 0.86f},
                                             {2.4f, 3.6f, 1.0f, 0.55f},
                                             {1.5f, 3.6f, 0.55f, 1.0f},
                                             {3.2f, 3.6f, 0.72f, 0.62f}},
                           houseWindows[] = {{3.0f, 3.4f, 0.46f, 0.56f},
                                             {3.8f, 3.4f, 0.70f, 0.58f},
                                             {2.6f, 3.4f, 0.42f, 0.62f},
                                             {4.2f, 3.4f, 0.82f, 0.50f}};
  static constexpr uint8_t bands[] = {70, 128, 175, 210};
  Look look;
  look.shore = district.style == "shore";
  look.wall = HexColour(rng.Pick(WallColours(layout.plan.colours, look.shore, h.tower, rng)));
  look.seed = uint8_t(rng.Between(0, 255));
  static_assert(std::size(towerWindows) == std::size(houseWindows));
  const int style = rng.Between(0, int(std::size(houseWindows)) - 1);
  look.windows = h.tower ? towerWindows[style] : houseWindows[style];
  if (!h.tower) look.windows.band = bands[look.seed / 16 % std::size(bands)];
  // The first kind of tower is nearly all glass, with greyish blue frames.
  if (h.tower && style == 0) look.wall = glm::mix(look.wall, HexColour(0x6f8798), 0.6f);
  look.trim = glm::mix(look.wall, vec3(1), 0.55f);
  look.roof = glm::mix(HexColour(0xb7b2a8), look.wall, 0.25f) * 0.92f;
  look.balconies = !h.tower && !look.shore && rng.Chance(0.38f);
  const vec3 paint = rng.Chance(0.5f) ? vec3(1) : HexColour(rng.Pick(layout.plan.colours.balconies));
  look.balcony = glm::mix(look.wall, paint, 0.7f);
  return look;
}

void Houses::Build(const House& h, const District& district, SeededRandom& rng) {
  const Look look = ChooseLook(h, district, rng);
  const float top = pavementY + h.height, baseTop = h.tower ? pavementY + rng.Between(lowestBase, 15.f) : top;
  const vec3 middle((h.x0 + h.x1) / 2, 0, (h.z0 + h.z1) / 2);
  for (const Side& side : h.sides) {
    const float from = pavementY + std::max(0.f, side.hidden);
    if (from >= baseTop - 0.3f) continue;
    const bool front = side.street && side.hidden <= 0;
    if (front) GroundFloor(side, look, rng);
    float shade = side.hidden > 0 ? 0.85f : 0.65f;
    if (front) shade = 0.9f;
    for (const Detail detail : allDetails)
      Wall(mesh.At(middle, Surface::Facade, detail), side, front ? pavementY + groundFloor : from, baseTop,
           look.windows, front ? look.wall : look.wall * 0.97f, look.seed, shade);
    if (front && look.balconies) Balconies(side, look, pavementY + groundFloor, baseTop);
  }
  // The ledges over the shops are as long as their walls. This fills the square between two of them at a corner.
  for (const Side& x : {h.sides[West], h.sides[East]})
    for (const Side& z : {h.sides[South], h.sides[North]}) {
      if (!x.street || !z.street) continue;
      const vec3 corner(x.a.x, pavementY + groundFloor, z.a.y),
          outer = corner + (x.normal + z.normal) * ledgeDepth - up * ledgeHeight;
      for (const Detail detail : {Detail::Near, Detail::Middle}) {
        MeshBuilder& ledge = mesh.At(middle, Surface::Prop, detail);
        ledge.colour = look.trim;
        ledge.Box(glm::min(corner, outer), glm::max(corner, outer), true);
      }
    }

  Roof(h.x0, h.x1, h.z0, h.z1, baseTop, look, !h.tower, rng);
  if (h.tower)
    Shaft(h, look, baseTop, top, rng);
  else if ((look.shore || rng.Chance(0.18f)) && h.height > 9)
    FinSign(h, look, baseTop, rng);
  else if (h.height > 9 && look.seed % 4 != 0) {
    SeededRandom own(look.seed);  // own random numbers, so that the rest of the street doesn't change
    FinSign(h, look, baseTop, own);
  }
  if (!h.tower && h.height > 11 && rng.Chance(0.16f)) Billboard(h, baseTop, rng);
  solids.Box("Building_", "Building", {h.x0, layout.plan.ground - 4, h.z0}, {h.x1, top, h.z1});
}

Houses::House::House(vec2 x, vec2 z, float height)
    : x0(x.x), x1(x.y), z0(z.x), z1(z.y), height(height), tower(height > towerFrom) {
  sides[0] = {{x0, z0}, {x0, z1}, {-1, 0, 0}};
  sides[1] = {{x1, z0}, {x1, z1}, {1, 0, 0}};
  sides[2] = {{x0, z0}, {x1, z0}, {0, 0, -1}};
  sides[3] = {{x0, z1}, {x1, z1}, {0, 0, 1}};
}

// Builds a row of houses. Returns the positions of the back walls of the first and the last one.
vec2 Houses::BuildRow(const Row& row, const District& district, SeededRandom& rng) {
  const bool northSouth = row.front == West || row.front == East, facesLow = row.front == West || row.front == South;
  const int before = northSouth ? South : West, after = northSouth ? North : East;
  const std::vector<float> cuts =
      Cuts(row.along[0], row.along[1], district.style == "shore" ? widestAtShore : widestInTown, rng);
  const std::vector<float> heights = HeightsOf(cuts, district, row.front == East, rng);
  const auto coveredHeight = [&](size_t k) { return heights[k] > towerFrom ? lowestBase : heights[k]; };
  vec2 backs;
  for (size_t i = 0; i < heights.size(); ++i) {
    const bool first = i == 0, last = i + 1 == heights.size();
    const float toMiddle = rng.Between(1.f, 7.f), back = facesLow ? row.middle - toMiddle : row.middle + toMiddle;
    if (first) backs[0] = back;
    if (last) backs[1] = back;
    const vec2 along(cuts[i], cuts[i + 1]), across = facesLow ? vec2(row.street, back) : vec2(back, row.street);
    House h(northSouth ? across : along, northSouth ? along : across, heights[i]);
    h.sides[row.front].street = true;
    h.sides[before].street = first;
    h.sides[after].street = last;
    if (!first) h.sides[before].hidden = coveredHeight(i - 1);
    if (!last) h.sides[after].hidden = coveredHeight(i + 1);
    Build(h, district, rng);
  }
  return backs;
}

// Each long side of the block gets a row of houses. The houses at the ends face two streets.
void Houses::FillBlock(const Block& b, const District& district) {
  SeededRandom rng(b.seed);
  const vec2 x(b.x0 + b.west, b.x1 - b.east), z(b.z0 + b.south, b.z1 - b.north);
  const bool northSouth = z[1] - z[0] >= x[1] - x[0];  // the direction of the rows
  const vec2 along = northSouth ? z : x, across = northSouth ? x : z;
  const float middle = (across[0] + across[1]) / 2 + rng.Between(-4.f, 4.f);
  const vec2 firstBacks = BuildRow({northSouth ? West : South, along, across[0], middle}, district, rng),
             secondBacks = BuildRow({northSouth ? East : North, along, across[1], middle}, district, rng);
  const auto at = [&](float aside, float ahead) {
    return northSouth ? vec3(aside, pavementY, ahead) : vec3(ahead, pavementY, aside);
  };
  for (const int end : {0, 1}) {  // a wall between the two rows, and a tree behind it
    const float outer = along[end], inwards = end == 0 ? 1 : -1, inner = outer + 0.5f * inwards;
    YardWall(at(firstBacks[end], std::min(outer, inner)), at(secondBacks[end], std::max(outer, inner)), rng);
    if (secondBacks[end] - firstBacks[end] > 5)
      furniture.Tree(at((firstBacks[end] + secondBacks[end]) / 2, inner + 4 * inwards), rng.Between(5.5f, 7.f), rng);
  }
}

// A wall with a gate between two houses.
void Houses::YardWall(vec3 low, vec3 high, SeededRandom& rng) {
  const vec3 colour = HexColour(rng.Pick(layout.plan.colours.yardWalls)), top = up * 2.3f, middle = (low + high) * 0.5f;
  for (const Detail detail : {Detail::Near, Detail::Middle}) {
    MeshBuilder& m = mesh.At(middle, Surface::Solid, detail);
    m.colour = colour;
    m.Box(low, high + top);
  }
  MeshBuilder& m = mesh.At(middle, Surface::Prop);
  m.colour = HexColour(0xf1e9da);
  m.Box(low - vec3(0.1f, 0, 0.1f) + top, high + vec3(0.1f, 0.14f, 0.1f) + top, true);
  m.colour = HexColour(0x3a4a44);
  const vec3 half = high.x - low.x > high.z - low.z ? vec3(0.9f, 0, 0.3f) : vec3(0.3f, 0, 0.9f);
  m.Box(middle - half, middle + half + up * 2.05f);
  solids.Box("Wall_", "Obstacles", low - up * 4.f, high + top);
}
