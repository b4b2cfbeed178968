#include "tools/city/landscape/Parks.h"

#include "tools/city/CityMesh.h"
#include "tools/city/landscape/BallPitch.h"

using namespace engine;

void Parks::Build(const Block& b) {
  SeededRandom rng(b.seed + 13);
  low = {b.x0 + b.west, b.z0 + b.south};
  high = {b.x1 - b.east, b.z1 - b.north};
  y = layout.plan.ground + lawnAbove;
  taken.clear();
  for (const vec3 spot : BallPitch(layout).ReservedCircles()) taken.push_back({{spot.x, spot.y}, spot.z});
  // The order matters: each step only uses the space that the previous ones have left free.
  Lawn();

  if (b.use == "lake") Lake(rng);
  float room = 0;
  const vec2 middle = WidestSpot(room);
  if (glm::distance(middle, b.Centre()) < 6)
    Fountain(middle, rng);
  else
    Pond(middle, std::min(room * 0.6f, 17.f), rng);
  if (const vec2 next = WidestSpot(room); room > 17) Pavilion(next);

  Path(Spline(Ring(13, 18), true), rng);
  for (const vec2 corner : {low, vec2(high.x, low.y), high, vec2(low.x, high.y)})
    Path(Spline({On(corner), On(glm::mix(corner, middle, 0.5f) + vec2(4, -4)), On(middle)}), rng);
  PlantAlongStreets(rng);
  Trees(rng);
}

// A rectangle with rounded corners, `in` metres inside the block.
std::vector<vec3> Parks::Ring(float in, float radius) const {
  const vec2 half = (high - low) * 0.5f - in, middle = (low + high) * 0.5f;
  std::vector<vec3> ring;
  for (int side = 0; side < 4; ++side) {
    const vec3 out = DirectionAt(float(side) * pi / 2), along(-out.z, 0, out.x);
    const float away = std::abs(out.x) > 0.5f ? half.x : half.y,
                reach = (out.x * out.x > 0.5f ? half.y : half.x) - radius;
    const int pieces = std::max(1, int(2 * reach / radius));
    for (int i = 0; i <= pieces; ++i)
      ring.push_back(On(middle) + out * away + along * Lerp(-reach, reach, float(i) / float(pieces)));
    // Halfway round the corner
    ring.push_back(On(middle) + out * (away - 0.29f * radius) + along * (reach + 0.71f * radius));
  }
  return ring;
}

bool Parks::Free(vec2 p, float radius) const {
  const vec2 in = glm::min(p - low, high - p);
  return std::min(in.x, in.y) > radius && layout.DistanceToCurves(p) > PlanLayout::curvePavement + radius &&
         std::none_of(taken.begin(), taken.end(),
                      [&](const Spot& s) { return glm::distance(s.position, p) < s.radius + radius; });
}

// The centre of the block if there is enough space around it, otherwise the position with the most free space. `radius`
// receives the radius of that space.
vec2 Parks::WidestSpot(float& radius) const {
  const auto room = [&](vec2 p) {
    float r = 0;
    while (r < 40 && Free(p, r + 1)) ++r;
    return r;
  };
  vec2 best = (low + high) * 0.5f;
  radius = room(best);
  if (radius > 20) return best;
  for (float x = low.x; x < high.x; x += 5)
    for (float z = low.y; z < high.y; z += 5)
      if (const float r = room({x, z}); r > radius) {
        radius = r;
        best = {x, z};
      }
  return best;
}

// Small tiles, mown in stripes. There are none below curved streets, whose pavements hide the jagged edge of the lawn.
void Parks::Lawn() {
  constexpr float tile = 2.4f;  // metres
  constexpr int longest = 40;   // tiles in one piece
  const ivec2 tiles((high - low) / tile + 1.f);
  const vec2 size = (high - low) / vec2(tiles);
  for (int i = 0; i < tiles.x; ++i) {
    const float a = low.x + float(i) * size.x;
    int from = -1;
    for (int j = 0; j <= tiles.y; ++j) {
      const bool open =
          j < tiles.y && layout.DistanceToCurves({a + size.x / 2, low.y + (float(j) + 0.5f) * size.y}) > 2;
      if (open && from < 0) from = j;
      if (open || from < 0) continue;
      for (int s = from; s < j; s += longest) {
        const float near = low.y + float(s) * size.y, far = low.y + float(std::min(j, s + longest)) * size.y;
        const vec3 p(a, y, near), q(a + size.x, y, near), r(a + size.x, y, far), t(a, y, far);
        MeshBuilder& lawn = mesh.At((p + r) * 0.5f, Surface::Pave);
        lawn.colour = HexColour(i / 2 % 2 ? 0x7fae52 : 0x78a64e);
        lawn.Quad(p, q, r, t, up, {unpaved, 0}, {unpaved, 0}, {unpaved, 0}, {unpaved, 0});
        solids.Pavement(p, q, r, t, "grass");
      }
      from = -1;
    }
  }
}

// A gravel path with benches and lamps. It is interrupted by streets, and by anything else that is already there except
// paths.
void Parks::Path(const Spline& line, SeededRandom& rng) {
  constexpr float half = 1.5f;  // metres; half the width of the path
  constexpr float step = 4;     // metres; length of a piece
  const int pieces = std::max(1, int(line.Length() / step));
  const auto edge = [&](int i, float side) {
    const float at = line.Length() * float(i) / float(pieces);
    return line.At(at) + ViewerRight(line.Direction(at)) * side * half + up * 0.03f;
  };
  std::vector<Spot> walked;
  for (int i = 0; i < pieces; ++i) {
    const vec3 a = edge(i, -1), b = edge(i, 1), c = edge(i + 1, 1), d = edge(i + 1, -1), middle = (a + c) * 0.5f;
    const vec2 position(middle.x, middle.z);
    if (layout.DistanceToCurves(position) < PlanLayout::curvePavement - 1.5f ||
        std::any_of(taken.begin(), taken.end(),
                    [&](const Spot& s) { return s.radius > 3 && glm::distance(s.position, position) < s.radius - 2; }))
      continue;
    MeshBuilder& gravel = mesh.At(middle, Surface::Pave);
    gravel.colour = HexColour(0xd8c3a0);
    gravel.Quad(a, b, c, d, up, {unpaved, 0}, {unpaved, 0}, {unpaved, 0}, {unpaved, 0});
    walked.push_back({position, half});
    const vec3 right = glm::normalize(b - a), beside = middle + right * (half + 0.8f);
    if (i % 6 == 2 && Free({beside.x, beside.z}, 1)) furniture.Bench(beside, -right);
    if (i % 6 == 5 && Free({beside.x, beside.z}, 1)) furniture.StreetLamp(beside, -right, 4.2f);
    if (rng.Chance(0.16f)) furniture.Person(middle, rng.Between(0.f, 6.28f), rng);
  }
  taken.insert(taken.end(), walked.begin(), walked.end());
}

// Flowers and bushes along the streets that lead through the park.
void Parks::PlantAlongStreets(SeededRandom& rng) {
  for (const CurvedStreet& curve : layout.plan.curves) {
    const Spline line(layout.Points(curve, 4));
    const float away = layout.Kind(curve.kind).half + PlanLayout::curvePavement + 2;
    for (float at = 14; at < line.Length() - 10; at += 13)
      for (const float side : {-1.f, 1.f}) {
        const vec3 along = line.Direction(at), p = line.At(at) + ViewerRight(along) * side * away;
        if (!Free({p.x, p.z}, 1.4f)) continue;
        if (rng.Chance(0.45f))
          furniture.Flowers({p.x, y, p.z}, along, 3.2f, layout.plan.colours.flowers, rng);
        else
          for (const float off : {-2.6f, 0.f, 2.4f})
            furniture.Bush(vec3(p.x, y + 0.4f, p.z) + along * off, vec3(rng.Between(0.9f, 1.4f), 0.8f, 1.1f), rng);
        taken.push_back({{p.x, p.z}, 3.4f});
      }
  }
}

void Parks::Trees(SeededRandom& rng) {
  const vec2 size = high - low;
  for (int k = int(size.x * size.y / 150); k > 0; --k) {
    const vec2 p(rng.Between(low.x, high.x), rng.Between(low.y, high.y));
    if (!Free(p, 2.2f)) continue;
    taken.push_back({p, 2.2f});
    if (rng.Chance(0.75f))
      furniture.Tree(On(p), rng.Between(6.f, 9.5f), rng);
    else
      furniture.Bush(On(p, 0.4f), vec3(rng.Between(0.9f, 1.5f), 0.9f, 1.2f), rng);
  }
}

void Parks::Fountain(vec2 position, SeededRandom& rng) {
  const vec3 c = On(position), light = HexColour(0xe7dfd0);
  MeshBuilder& square = mesh.At(c, Surface::Pave);
  square.colour = HexColour(0xcdb69d);
  square.Tube(c, c + up * 0.04f, 9.5f, 9.5f, 20, true);
  MeshBuilder& m = mesh.At(c, Surface::Solid);
  m.colour = light;
  m.Tube(c, c + up * 0.5f, 4.2f, 4.2f, 14);
  m.colour = HexColour(0x4fb7c9);
  m.Tube(c + up * 0.42f, c + up * 0.43f, 4.0f, 4.0f, 14, true);
  m.colour = light;
  m.Tube(c + up * 0.4f, c + up * 2.2f, 0.5f, 0.25f, 8);
  m.Tube(c + up * 2.0f, c + up * 2.3f, 1.2f, 1.4f, 10, true);
  for (int i = 0; i < 8; ++i) {
    const vec3 out = DirectionAt((float(i) + 0.5f) * pi / 4);
    furniture.Flowers(c + out * 11.4f, {-out.z, 0, out.x}, 2.2f, layout.plan.colours.flowers, rng);
    if (i % 2) furniture.Bench(c + out * 7.6f, -out);
  }
  solids.Box("Wall_", "Obstacles", c - vec3(3, 4, 3), c + vec3(3, 1.2f, 3));
  taken.push_back({position, 13});
}

void Parks::Pond(vec2 position, float radius, SeededRandom& rng) {
  constexpr int corners = 18;
  const vec3 c = On(position, 0.04f);
  MeshBuilder& m = mesh.At(c, Surface::Solid);
  vec3 shore[corners];
  for (int i = 0; i < corners; ++i)
    shore[i] = DirectionAt(float(i) * 2 * pi / corners) * radius * (1 + 0.12f * std::sin(float(i) * 1.4f));
  for (int i = 0; i < corners; ++i) {
    const vec3 p = shore[i], q = shore[(i + 1) % corners];
    mesh.backdrop[1].Triangle(c, c + p, c + q, up);
    m.colour = HexColour(0xd9d0bd);
    m.Quad(c + p, c + q, c + q * 1.07f + up * 0.12f, c + p * 1.07f + up * 0.12f, up);
    m.Quad(c + p * 1.07f + up * 0.12f, c + q * 1.07f + up * 0.12f, c + q * 1.12f - up * 0.1f, c + p * 1.12f - up * 0.1f,
           p);
    if (i % 3 == 0) furniture.Bush(c + p * 1.2f + up * 0.4f, vec3(rng.Between(0.8f, 1.5f), 0.9f, 1.1f), rng);
  }
  const float wall = radius * 0.62f;
  solids.Box("Wall_", "Obstacles", c - vec3(wall, 4, wall), c + vec3(wall, 1.2f, wall));
  taken.push_back({position, radius * 1.25f});
}

void Parks::Pavilion(vec2 position) {
  const vec3 c = On(position);
  constexpr float radius = 5;
  MeshBuilder& m = mesh.At(c, Surface::Solid);
  m.colour = HexColour(0xe7dfd0);
  m.Tube(c, c + up * 0.5f, radius + 0.4f, radius + 0.4f, 8, true);
  for (int i = 0; i < 8; ++i) {
    const vec3 p = DirectionAt(float(i) * pi / 4) * radius, q = DirectionAt(float(i + 1) * pi / 4) * radius;
    m.colour = HexColour(0xfdf8ec);
    m.Tube(c + p * 0.94f + up * 0.5f, c + p * 0.94f + up * 3.7f, 0.16f, 0.13f, 4);
    m.colour = HexColour(i % 2 ? 0x2f9e95 : 0x35aca3);
    m.Triangle(c + p * 1.16f + up * 3.5f, c + q * 1.16f + up * 3.5f, c + up * 6.2f, p + q + up * 3.f);
    m.colour = HexColour(0xb9a98c);
    m.Triangle(c + p * 1.16f + up * 3.5f, c + q * 1.16f + up * 3.5f, c + up * 4.2f, -up);
  }
  solids.Box("Wall_", "Obstacles", c - vec3(4.2f, 4, 4.2f), c + vec3(4.2f, 1.2f, 4.2f));
  taken.push_back({position, radius + 3});
}
