#include "tools/city/Furniture.h"

#include "tools/city/CityMesh.h"
#include "tools/city/Motion.h"
#include "tools/city/Plan.h"

using namespace engine;

namespace {

const vec3 metal = HexColour(0x2d343f);

// Distant objects are flat, and their shader turns them towards the camera. Adds a corner that is `aside` metres to the
// right of the object's centre. In the normal, x points to the right and z away from the camera.
uint32_t AddFlatCorner(MeshBuilder& into, vec3 middle, float aside, vec3 normal) {
  return into.Add(middle + vec3(aside, 0, 0), normal, {aside, 0});
}

void FlatPole(MeshBuilder& into, vec3 foot, vec3 top, float halfWidth) {
  const vec3 front(0, 0.2f, -1);
  const uint32_t first = AddFlatCorner(into, foot, -halfWidth, front);
  AddFlatCorner(into, foot, halfWidth, front);
  AddFlatCorner(into, top, halfWidth, front);
  AddFlatCorner(into, top, -halfWidth, front);
  into.Join(first, first + 1, first + 2);
  into.Join(first, first + 2, first + 3);
}

// An arm over the street that is visible from any side.
void FlatArm(MeshBuilder& into, vec3 from, vec3 to, float thick) {
  const uint32_t first = into.Add(from, up);
  into.Add(from + up * thick, up);
  into.Add(to + up * thick * 0.5f, up);
  into.Join(first, first + 1, first + 2);
}

void FlatCrown(MeshBuilder& into, vec3 centre, vec2 half, SeededRandom rng, vec3 dark, vec3 light) {
  constexpr int corners = 8;
  const auto corner = [&](vec2 at, vec3 normal) {
    const float high = at.y * 0.5f + 0.5f;
    into.colour = glm::mix(dark, light, Clamp01(high));
    into.skyVisibility = Lerp(0.62f, 1.f, Clamp01(high));
    return AddFlatCorner(into, centre + up * at.y * half.y, at.x * half.x, normal);
  };
  const uint32_t middle = corner({0, 0.1f}, {0, 0.4f, -1});
  const float turn = rng.Between(0.f, 2 * pi / corners);
  for (int i = 0; i < corners; ++i) {
    const vec3 out = DirectionAt(turn + float(i) * 2 * pi / corners);
    corner(vec2(out.x, out.z) * rng.Between(0.9f, 1.08f), {out.x, out.z, -0.5f});
    into.Join(middle, middle + 1 + uint32_t(i), middle + 1 + uint32_t((i + 1) % corners));
  }
  into.skyVisibility = 1;
}

// The colour of a palm leaf, from its base (0) to its tip (1).
vec3 PalmGreen(float fraction) { return glm::mix(HexColour(0x24592f), HexColour(0x7fb23f), fraction); }

// The two halves of a leaf hang down from its midrib.
void AddPalmLeaf(MeshBuilder& leaves, vec3 top, vec3 bend, vec3 tip, float angle) {
  const vec3 out = DirectionAt(angle), side = DirectionAt(angle + pi / 2);
  for (const float s : {-1.f, 1.f}) {
    const vec3 normal = up + out * 0.25f + side * s * 0.45f;
    const auto corner = [&](vec3 position, float fraction, vec3 n) {
      leaves.colour = PalmGreen(fraction);
      return leaves.Add(position, n);
    };
    const uint32_t a = corner(top, 0, normal), b = corner(bend, 0.55f, normal);
    const uint32_t c = corner(bend + side * 0.36f * s - up * 0.16f, 0.45f, normal),
                   d = corner(top + side * 0.10f * s, 0, normal);
    const uint32_t e = corner(tip, 1, normal + out * 0.5f);
    leaves.Join(a, b, c);
    leaves.Join(a, c, d);
    leaves.Join(b, e, c);
  }
}

}  // namespace

vec3 DirectionAt(float angle) { return {std::cos(angle), 0, std::sin(angle)}; }
vec3 ViewerRight(vec3 normal) { return RightVector(-normal); }

void CityMesh::AddLamp(vec3 position, vec3 colour, float size, float pool) {
  AddGlow(At(position, Surface::Lamp), position, colour, size, pool);
}

void AddGlow(MeshBuilder& lamps, vec3 position, vec3 colour, float size, float pool) {
  lamps.colour = glm::sqrt(glm::clamp(colour, vec3(0), vec3(1)));  // LampColour() in FrameBlock.cpp squares it
  lamps.indices.insert(lamps.indices.end(), 3, lamps.Add(position, up, {size, pool}));  // parts consist of triangles
}

void Furniture::Post(const std::string& stem, vec3 foot, float halfWidth, float height) {
  solids.Box(stem, "Default", foot - vec3(halfWidth, 0, halfWidth), foot + vec3(halfWidth, height, halfWidth));
}

void Furniture::Pavement(vec3 from, vec3 to, vec3 outwards, float wide, float kerb, uint32_t colour, bool raced) {
  const vec3 far = to + outwards * wide, near = from + outwards * wide, middle = (from + far) * 0.5f, drop = up * kerb;
  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
    MeshBuilder& paving = mesh.At(middle, Surface::Pave, detail);
    paving.colour = HexColour(colour);
    paving.Quad(from, to, far, near, up, {0, raced}, {0, raced}, {wide, raced}, {wide, raced});
  }
  MeshBuilder& edge = mesh.At(middle, Surface::Solid);
  edge.colour = HexColour(0xb9b4aa);
  edge.Quad(from - drop, to - drop, to, from, -outwards);
  solids.Pavement(from, to, far, near);
}

void Furniture::Palm(vec3 p, float height, SeededRandom& rng) {
  const vec3 lean = DirectionAt(rng.Between(0.f, 2 * pi)) * rng.Between(0.2f, 1.1f);
  Post("Trunk_", p, 0.2f, 1.4f);
  const vec3 top = p + lean + up * height, middle = p + lean * 0.25f + up * height * 0.55f;
  // The crown sways with the top of the trunk, and the tips of the leaves sway most.
  constexpr float topSway = 7;        // centimetres
  constexpr float leafLength = 2.9f;  // metres; the longest one
  const auto inWind = [&](vec3 position) {
    const vec2 out = vec2(position.x - top.x, position.z - top.z) / leafLength;
    const float away = std::min(glm::length(out), 1.f);
    return Motion{.sway = topSway + 23 * away * away, .delay = 0.22f * out.x * out.y + 0.16f * away};
  };
  MeshBuilder& trunk = mesh.Thing(p, Surface::Prop);
  const size_t trunkFrom = trunk.vertices.size();
  trunk.colour = HexColour(0x9c8468);
  trunk.Tube(p, middle, 0.21f, 0.15f, 5);
  trunk.colour = HexColour(0x8d7a5c);
  trunk.Tube(glm::mix(middle, top, -0.02f), top, 0.15f, 0.11f, 5);  // begins inside the lower part, which leans less
  SetMotion(trunk, trunkFrom, p, Bending(p, top.y - p.y, topSway));

  MeshBuilder& leaves = mesh.Thing(p, Surface::Leaf);
  const size_t leavesFrom = leaves.vertices.size();
  const int hanging = 9, standing = 3;
  const float first = rng.Between(0.f, 1.f);
  for (int i = 0; i < hanging + standing; ++i) {
    const bool stands = i >= hanging;
    const float angle =
        first + (stands ? float(i - hanging) * 2.1f : float(i) * 2 * pi / hanging) + rng.Between(-0.15f, 0.15f);
    const float length = rng.Between(2.2f, leafLength) * (stands ? 0.75f : 1),
                rise = stands ? 0.95f : rng.Between(0.28f, 0.55f);
    const vec3 out = DirectionAt(angle);
    const vec3 bend = top + out * length * 0.5f + up * length * 0.5f * rise;
    const vec3 tip = top + out * length + up * (stands ? length * 0.35f : -length * rng.Between(0.15f, 0.42f));
    AddPalmLeaf(leaves, top, bend, tip, angle);
  }
  SetMotion(leaves, leavesFrom, p, inWind);

  MeshBuilder& coarse = mesh.Thing(p, Surface::Leaf, Detail::Middle);
  const size_t coarseFrom = coarse.vertices.size();
  coarse.colour = PalmGreen(0.4f);
  for (int i = 0; i < 5; ++i) {
    const float angle = first + float(i) * 2 * pi / 5;
    const vec3 side = DirectionAt(angle + pi / 2) * 0.35f;
    coarse.Join(coarse.Add(top + up * 0.5f - side, up), coarse.Add(top + up * 0.5f + side, up),
                coarse.Add(top + DirectionAt(angle) * 2.4f - up * 0.4f, up));
  }
  SetMotion(coarse, coarseFrom, p, inWind);
  MeshBuilder& pole = mesh.Thing(p, Surface::Prop, Detail::Middle);
  pole.colour = HexColour(0x8d7a5c);
  pole.Tube(p, top, 0.17f, 0.12f, 3);

  MeshBuilder& far = mesh.Thing(p, Surface::Prop, Detail::Far);
  far.colour = HexColour(0x8d7a5c);
  FlatPole(far, p, top, 0.15f);
  far.colour = PalmGreen(0.4f);
  for (const vec2 tip : {vec2(-2.3f, -0.4f), vec2(2.3f, -0.4f), vec2(-1.1f, -0.45f), vec2(1.2f, -0.4f)}) {
    const uint32_t leaf = AddFlatCorner(far, top + up * 0.55f, 0, up);
    AddFlatCorner(far, top + up * 0.1f, tip.x * 0.1f, up);
    AddFlatCorner(far, top + up * tip.y, tip.x, up);
    far.Join(leaf, leaf + 1, leaf + 2);
  }
}

void Furniture::Blob(MeshBuilder& into, vec3 centre, vec3 size, SeededRandom& rng, vec3 dark, vec3 light) {
  constexpr float t = 1.618f;
  static const vec3 corners[12] = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                                   {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
  static constexpr int faces[20][3] = {{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                                       {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                       {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                                       {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
  const float turn = rng.Between(0.f, 6.28f), s = std::sin(turn), c = std::cos(turn);
  vec3 p[12];
  for (int i = 0; i < 12; ++i) {
    const vec3 q = glm::normalize(corners[i]) * rng.Between(0.88f, 1.10f);
    p[i] = vec3(q.x * c - q.z * s, q.y, q.x * s + q.z * c) * size;
  }
  for (const auto& f : faces) {
    const vec3 middle = (p[f[0]] + p[f[1]] + p[f[2]]) / 3.f;
    vec3 n = glm::normalize(glm::cross(p[f[1]] - p[f[0]], p[f[2]] - p[f[0]]));
    if (glm::dot(n, middle) < 0) n = -n;
    const float high = Clamp01(middle.y / size.y * 0.5f + 0.5f);
    into.colour = glm::mix(dark, light, high) * rng.Between(0.93f, 1.05f);
    into.skyVisibility = Lerp(0.62f, 1.f, high);
    n = glm::normalize(n + glm::normalize(middle / size) * 0.6f);  // makes the shape look rounder
    const uint32_t a = into.Add(centre + p[f[0]], n);
    into.Add(centre + p[f[1]], n);
    into.Add(centre + p[f[2]], n);
    into.JoinFacing(a, a + 1, a + 2, middle);
  }
  into.skyVisibility = 1;
}

void Furniture::Tree(vec3 p, float height, SeededRandom& rng) {
  Post("Trunk_", p, 0.2f, 1.4f);
  MeshBuilder& m = mesh.Thing(p, Surface::Prop);
  const size_t first = m.vertices.size();
  m.colour = HexColour(0x6a5240);
  m.Tube(p, p + up * height * 0.56f, 0.16f, 0.10f, 5);
  vec3 dark = HexColour(0x2c6238), light = HexColour(0x86b84a);
  if (rng.Chance(0.18f)) {  // in blossom
    dark = HexColour(0x9c4b66);
    light = HexColour(0xf29ab2);
  } else if (rng.Chance(0.2f)) {
    dark = HexColour(0x4b6e2c);
    light = HexColour(0xb9c552);
  }
  const float w = height * 0.27f, turned = rng.Between(0.f, 6.28f);
  const vec3 crown = p + up * height * 0.72f;  // its middle
  SeededRandom crownRng = rng;                 // gives the coarse version the same crown
  Blob(m, crown, {w * 1.05f, w * 0.95f, w * 1.05f}, rng, dark, light);
  for (int k = 0; k < 3; ++k)
    Blob(m, p + DirectionAt(turned + float(k) * 2.1f) * w * 0.72f + up * height * (0.60f + 0.10f * float(k)),
         vec3(w * rng.Between(0.58f, 0.72f)), rng, dark, light);
  const auto inWind = [&](vec3 position) {
    Motion motion = Bending(p, height, 16)(position);
    motion.delay = 0.06f * (position.x - p.x);
    return motion;
  };
  SetMotion(m, first, p, inWind);

  MeshBuilder& coarse = mesh.Thing(p, Surface::Prop, Detail::Middle);
  const size_t coarseFirst = coarse.vertices.size();
  coarse.colour = HexColour(0x6a5240);
  coarse.Tube(p, p + up * height * 0.56f, 0.15f, 0.10f, 3);
  Blob(coarse, crown, {w * 1.25f, w * 1.0f, w * 1.25f}, crownRng, dark, light);
  SetMotion(coarse, coarseFirst, p, inWind);

  MeshBuilder& far = mesh.Thing(p, Surface::Prop, Detail::Far);
  far.colour = HexColour(0x6a5240);
  FlatPole(far, p, p + up * height * 0.56f, 0.14f);
  FlatCrown(far, crown, {w * 1.25f, w}, crownRng, dark, light);
}

void Furniture::StreetLamp(vec3 p, vec3 over, float height) {
  Post("StreetLight_", p, 0.1f, 4);
  MeshBuilder& m = mesh.Thing(p, Surface::Prop);
  m.colour = metal;
  m.Tube(p, p + up, 0.13f, 0.11f, 5, /*endCap*/ true);
  m.Tube(p + up, p + up * height, 0.075f, 0.055f, 4);
  const vec3 end = p + up * (height + 0.35f) + over * 2.0f, tip = end + over * 0.75f;
  m.Tube(p + up * height, end, 0.05f, 0.04f, 4);
  const vec3 side = vec3(-over.z, 0, over.x) * 0.16f, below(0, -0.09f, 0);
  m.Quad(end - side, end + side, tip + side, tip - side, up);
  m.Quad(end - side + below, tip - side + below, tip - side, end - side, -side);
  m.Quad(end + side + below, tip + side + below, tip + side, end + side, side);
  const vec3 light = (end + tip) * 0.5f + below;
  MeshBuilder& glow = mesh.Thing(p, Surface::Sign);
  glow.colour = HexColour(0xfff0d0);
  Board(glow, "glow", light, over * 0.36f, side * 0.9f, -up, 0.47f);
  mesh.AddLamp(light, {0.92f, 0.60f, 0.47f}, 0.88f, height * 2.8f);
  MeshBuilder& coarse = mesh.Thing(p, Surface::Prop, Detail::Middle);
  coarse.colour = metal;
  coarse.Tube(p, p + up * height, 0.13f, 0.11f, 3);
  coarse.Tube(p + up * height, tip, 0.10f, 0.12f, 3);
  MeshBuilder& far = mesh.Thing(p, Surface::Prop, Detail::Far);
  far.colour = metal;
  FlatPole(far, p, p + up * height, 0.08f);
  FlatArm(far, p + up * height, tip, 0.35f);
}

void Furniture::Board(MeshBuilder& into, const std::string& sign, vec3 centre, vec3 right, vec3 above, vec3 facing,
                      float glow) {
  const SignRect& r = signs[sign];
  into.data[0] = uint8_t(glow * 255);
  into.Quad(centre - right - above, centre + right - above, centre + right + above, centre - right + above, facing,
            r.low, {r.high.x, r.low.y}, r.high, {r.low.x, r.high.y});
}

constexpr float signalArmHeight = 6.1f;  // metres; height at which the arm of a traffic light ends

// Has to match the post that TrafficLight() builds. x points to the right, and z ahead.
std::array<vec3, 2> SignalHeads(float arm) {
  return {vec3(-arm * 0.94f, signalArmHeight, 0), vec3(0, 3.4f, -0.2f)};  // over the street, and at the post
}

vec3 LensOf(vec3 head, int lens, vec3 facing) {
  constexpr float ahead = 0.126f;  // metres from the middle of the head to just in front of its housing
  constexpr float apart = 0.31f;   // metres
  return head + facing * ahead + up * (float(lens - 1) * apart);
}

void Furniture::TrafficLight(vec3 p, vec3 ahead, float arm) {
  Post("TrafficSystem TrafficLight_", p, 0.12f, 4);
  const vec3 right(ahead.z, 0, -ahead.x), facing = -ahead, end = p + up * signalArmHeight - right * arm;
  MeshBuilder& m = mesh.Thing(p, Surface::Prop);
  m.colour = metal;
  m.Tube(p, p + up * 6.f, 0.10f, 0.07f, 5);
  m.Tube(p + up * 5.8f, end, 0.06f, 0.05f, 4);
  MeshBuilder& coarse = mesh.Thing(p, Surface::Prop, Detail::Middle);
  coarse.colour = metal;
  coarse.Tube(p, p + up * 6.f, 0.12f, 0.09f, 3);
  coarse.Tube(p + up * 5.8f, end, 0.08f, 0.07f, 3);
  coarse.Box(end - vec3(0.2f, 0.5f, 0.2f), end + vec3(0.2f, 0.5f, 0.2f));
  MeshBuilder& far = mesh.Thing(p, Surface::Prop, Detail::Far);
  far.colour = metal;
  FlatPole(far, p, p + up * 6.f, 0.1f);
  FlatArm(far, p + up * 5.8f, end, 0.2f);
  FlatPole(far, end - up * 0.5f, end + up * 0.5f, 0.2f);
  // The unlit lenses, from bottom to top. SignalLamps() in Traffic.cpp lights them in the same order.
  static const vec3 colours[3] = {HexColour(0x3cff8a), HexColour(0xffb52e), HexColour(0xff3b30)};
  for (const vec3 head : SignalHeads(arm)) {
    const vec3 box = p + right * head.x + up * head.y + ahead * head.z;
    m.colour = HexColour(0x15181e);
    m.TurnedBox(box, right * 0.20f, up * 0.52f, facing * 0.12f);
    MeshBuilder& lamps = mesh.Thing(p, Surface::Sign);
    for (int k = 0; k < 3; ++k) {
      lamps.colour = colours[k] * 0.25f;
      Board(lamps, "white", LensOf(box, k, facing), right * 0.115f, up * 0.115f, facing, 0);
    }
    lamps.colour = vec3(1);
  }
}

void Furniture::Bench(vec3 p, vec3 facing) {
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  const vec3 side(-facing.z, 0, facing.x), half = glm::abs(side) * 0.9f + glm::abs(facing) * 0.25f;
  solids.Box("Bench_", "Default", p - half, p + half + up * 0.9f);
  const auto plank = [&](vec3 foot, float halfWidth, float height, float halfDepth, uint32_t colour) {
    m.colour = HexColour(colour);
    const vec3 y = up * height * 0.5f;
    m.TurnedBox(p + foot + y, side * halfWidth, y, facing * halfDepth);
  };
  plank({0, 0.40f, 0}, 0.9f, 0.07f, 0.22f, 0xb97a45);
  plank(-facing * 0.24f + up * 0.5f, 0.9f, 0.40f, 0.03f, 0xa86c3c);
  plank(vec3(0), 0.75f, 0.40f, 0.14f, 0x2d343f);
}

// A roof, a bench, and panes at the back and on one side, where a poster hangs.
void Furniture::BusStop(vec3 p, vec3 facing, SeededRandom& rng) {
  const vec3 side = ViewerRight(facing), x = side * 1.4f, z = facing * 0.6f, y(0, 2.45f, 0);
  const vec3 half = glm::abs(x) + glm::abs(z);
  solids.Box("BusStop_", "Default", p - half, p + half + y);
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  const auto pane = [&](vec3 a, vec3 b, vec3 normal) {
    for (const vec3 n : {normal, -normal}) m.Quad(a + up * 0.25f, b + up * 0.25f, b + up * 2.3f, a + up * 2.3f, n);
  };
  m.colour = HexColour(0xa9cbd6);
  pane(p - x - z, p + x - z, facing);
  m.colour = metal;
  for (const vec3 corner : {-x - z, x - z, -x + z, x + z}) m.Tube(p + corner, p + corner + y, 0.04f, 0.04f, 3);
  m.colour = HexColour(0x1f9e96);
  m.Box(p - half - 0.12f + y + up * 0.12f, p + half + 0.12f + y + up * 0.1f, true);
  m.colour = HexColour(0xb97a45);
  m.Box(p - z * 0.5f - glm::abs(side) * 1.0f - glm::abs(facing) * 0.2f + up * 0.42f,
        p - z * 0.5f + glm::abs(side) * 1.0f + glm::abs(facing) * 0.2f + up * 0.5f);
  MeshBuilder& boards = mesh.Thing(p, Surface::Sign);
  boards.colour = vec3(1);
  const std::string& poster = rng.Pick(signs.posters);
  for (const float way : {-1.f, 1.f})
    Board(boards, poster, p + x + side * way * 0.03f + up * 1.3f, ViewerRight(side * way) * 0.56f, up * 0.8f,
          side * way, 0.6f);
}

void Furniture::Hydrant(vec3 p) {
  Post("Hydrant_", p, 0.15f, 0.75f);
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  m.colour = HexColour(0xe03a2c);
  m.Tube(p, p + up * 0.6f, 0.15f, 0.13f, 6);
  m.Tube(p + up * 0.6f, p + up * 0.78f, 0.15f, 0.04f, 6);
  m.colour = HexColour(0xf4d35e);
  m.Box(p + vec3(-0.22f, 0.38f, -0.06f), p + vec3(0.22f, 0.50f, 0.06f));
}

void Furniture::Trash(vec3 p) {
  Post("Trash_", p, 0.25f, 0.95f);
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  m.colour = HexColour(0x2f6f5e);
  m.Tube(p, p + up * 0.85f, 0.24f, 0.28f, 7);
  m.colour = metal;
  m.Tube(p + up * 0.85f, p + up * 0.95f, 0.30f, 0.22f, 7, true);
}

void Furniture::Planter(vec3 p, float w, float d, SeededRandom& rng) {
  solids.Box("Planter_", "Default", p - vec3(w, 0, d), p + vec3(w, 0.9f, d));
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  m.colour = HexColour(0xc9bfae);
  m.Box(p - vec3(w, 0, d), p + vec3(w, 0.5f, d));
  Bush(p + up * 0.72f, {w * 0.85f, 0.42f, d * 0.85f}, rng);
  if (!rng.Chance(0.6f)) return;
  m.colour = HexColour(rng.Chance(0.5f) ? 0xff7fa8 : 0xffc24d);
  for (int i = 0; i < 3; ++i) {
    const vec3 flower = p + vec3(rng.Between(-w, w) * 0.6f, 1.05f, rng.Between(-d, d) * 0.6f);
    m.Box(flower - 0.09f, flower + 0.09f);
  }
}

void Furniture::Bush(vec3 p, vec3 size, SeededRandom& rng) {
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  const size_t first = m.vertices.size();
  Blob(m, p, size, rng, HexColour(0x35683a), HexColour(0x92b84e));
  SetMotion(m, first, p, Bending(p, size.y, 4));
}

// A flower bed with three rows.
void Furniture::Flowers(vec3 p, vec3 along, float halfLength, const Palette& colours, SeededRandom& rng) {
  MeshBuilder& m = mesh.Thing(p, Surface::Small);
  m.place = glm::rotate(glm::translate(mat4(1), p), std::atan2(along.x, along.z), up);
  m.colour = HexColour(0x3c6b34);
  m.Box({-1.1f, -0.1f, -halfLength - 0.2f}, {1.1f, 0.16f, halfLength + 0.2f});
  for (const float row : {-0.7f, 0.f, 0.7f}) {
    m.colour = HexColour(rng.Pick(colours));
    m.Box({row - 0.24f, 0, -halfLength}, {row + 0.24f, 0.34f, halfLength});
  }
  m.place = mat4(1);
}

void Furniture::Parasol(MeshBuilder& m, vec3 p, vec3 colour, SeededRandom& rng) {
  m.colour = HexColour(0xe8e4da);
  m.Tube(p, p + up * 2.3f, 0.03f, 0.03f, 3);
  const float first = rng.Between(0.f, 1.f);
  for (int i = 0; i < 8; ++i) {
    m.colour = i & 1 ? vec3(0.97f, 0.95f, 0.9f) : colour;
    m.Triangle(p + DirectionAt(first + float(i) * pi / 4) * 1.35f + up * 2.05f,
               p + DirectionAt(first + float(i + 1) * pi / 4) * 1.35f + up * 2.05f, p + up * 2.55f, up);
  }
  m.colour = HexColour(0xf1ece2);
  m.Tube(p + up * 0.72f, p + up * 0.75f, 0.45f, 0.45f, 7, true);
  for (int i = 0; i < 2; ++i) {
    const vec3 seat = p + DirectionAt(first + float(i) * pi + 0.6f) * 0.85f;
    m.Box(seat + vec3(-0.2f, 0.02f, -0.2f), seat + vec3(0.2f, 0.46f, 0.2f));
  }
}

void Furniture::Person(vec3 p, float yaw, SeededRandom& rng, bool cheering) {
  static const std::vector<uint32_t> shirts{0xe8503a, 0x1f9e96, 0xf2a93b, 0x2d5fa6, 0xd9528a,
                                            0xf4f1ea, 0x6b4fa0, 0x3f7d4e, 0xffd166},
      trousers{0x2a3346, 0x4a5568, 0x6b5b4b, 0xd9cdb8, 0x23262e}, skins{0xf1c7a5, 0xd9a27a, 0xa8714b, 0x6f4a33},
      hairs{0x2a1d18, 0x5a3b26, 0xc9a25a, 0x14120f, 0x8a3b22};
  // People who don't become part of the mesh use up random numbers, too. Otherwise the rest of the street would change.
  MeshBuilder unseen;
  if (!cheering) standing.emplace_back(p, std::round(glm::degrees(yaw)));
  MeshBuilder& m = cheering ? mesh.Thing(p, Surface::Small) : unseen;
  const size_t first = m.vertices.size();
  m.place = glm::scale(glm::rotate(glm::translate(mat4(1), p), yaw, up), vec3(rng.Between(0.94f, 1.06f)));
  const vec3 legs = HexColour(rng.Pick(trousers)), shirt = HexColour(rng.Pick(shirts)),
             skin = HexColour(rng.Pick(skins)), hair = HexColour(rng.Pick(hairs));
  const auto prism = [&](vec3 low, vec3 high, vec3 colour, bool lid) {  // half width, height, half depth at both ends
    m.colour = colour;
    const vec3 corners[4] = {{-1, 1, -1}, {1, 1, -1}, {1, 1, 1}, {-1, 1, 1}},
               normals[4] = {{0, 0, -1}, {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}};
    for (int i = 0; i < 4; ++i)
      m.Quad(corners[i] * low, corners[(i + 1) % 4] * low, corners[(i + 1) % 4] * high, corners[i] * high, normals[i]);
    if (lid) m.Quad(corners[0] * high, corners[1] * high, corners[2] * high, corners[3] * high, up);
  };
  prism({0.12f, 0, 0.10f}, {0.17f, 0.86f, 0.12f}, legs, false);
  prism({0.16f, 0.84f, 0.11f}, {0.23f, 1.42f, 0.13f}, shirt, true);
  prism({0.085f, 1.46f, 0.095f}, {0.095f, 1.70f, 0.105f}, skin, false);
  prism({0.105f, 1.66f, 0.115f}, {0.095f, 1.79f, 0.10f}, hair, true);
  for (const float side : {-1.f, 1.f}) {
    const vec3 shoulder(side * 0.25f, 1.38f, 0), w(0.055f, 0, 0);
    const vec3 hand = cheering && rng.Chance(0.65f)
                          ? vec3(side * rng.Between(0.27f, 0.44f), rng.Between(1.78f, 2.0f), 0.12f)
                          : vec3(side * 0.31f, 0.90f, rng.Between(-0.05f, 0.14f));
    const vec3 elbow = (shoulder + hand) * 0.5f;
    for (const float way : {-1.f, 1.f}) {
      m.colour = shirt;
      m.Quad(shoulder - w, shoulder + w, elbow + w, elbow - w, {0, 0, way});
      m.colour = skin;
      m.Quad(elbow - w, elbow + w, hand + w * 0.8f, hand - w * 0.8f, {0, 0, way});
    }
  }
  m.place = mat4(1);
  if (!cheering) return;
  // Raised hands move more than the rest of the body.
  SetMotion(m, first, p, [&](vec3 position) {
    const float raised = std::max(position.y - p.y - 1.5f, 0.f),
                aside = glm::length(vec2(position.x - p.x, position.z - p.z));
    const float waving = aside > 0.2f ? raised : 0;
    return Motion{.sway = 45 * waving, .jump = 13 + 45 * waving};
  });
}
