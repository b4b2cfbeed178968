#include "tools/city/ParkedCars.h"

using namespace engine;

namespace {

constexpr vec3 up(0, 1, 0);

// Seen from the side, from back to front: metres from the middle, height of the belt, half the width there.
struct Body {
  std::vector<vec3> belt;
  float roof, cabin[4];  // how high; where the glass starts, the roof starts and ends, the glass ends
};
const std::vector<Body> bodies{
    {{{-2.2f, 0.78f, 0.74f}, {-1.95f, 0.95f, 0.86f}, {0.85f, 0.93f, 0.90f}, {1.9f, 0.76f, 0.84f}, {2.2f, 0.58f, 0.70f}},
     1.43f,
     {-1.6f, -0.95f, 0.1f, 0.9f}},  // saloon
    {{{-1.9f, 0.82f, 0.76f}, {-1.75f, 0.98f, 0.85f}, {0.95f, 0.98f, 0.87f}, {1.7f, 0.82f, 0.82f}, {1.92f, 0.6f, 0.70f}},
     1.50f,
     {-1.8f, -1.45f, 0.3f, 1.1f}},  // small one
    {{{-2.4f, 1.1f, 0.86f}, {-2.35f, 1.2f, 0.92f}, {1.5f, 1.2f, 0.93f}, {2.2f, 1.0f, 0.88f}, {2.42f, 0.7f, 0.80f}},
     1.96f,
     {-2.36f, -2.25f, 1.0f, 1.7f}},  // van
};

void Use(MeshBuilder& mesh, vec3 colour, uint8_t gloss) { mesh.colour = colour, mesh.data[0] = gloss; }

float DistanceToLine(vec2 p, const std::vector<vec2>& line) {
  float nearest = INFINITY;
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    const vec2 way = line[i + 1] - line[i];
    const float t = Clamp01(glm::dot(p - line[i], way) / std::max(glm::dot(way, way), 0.01f));
    nearest = std::min(nearest, glm::distance(p, line[i] + way * t));
  }
  return nearest;
}

}  // namespace

void ParkedCars::Build() {
  for (const StreetPiece& s : layout.pieces) {
    if (s.crossing) continue;
    const vec2 a(s.x0, s.z0), b(s.x1, s.z0), c(s.x1, s.z1), d(s.x0, s.z1);
    if (s.northSouth)
      Along(b, c, {1, 0}), Along(d, a, {-1, 0});
    else
      Along(a, b, {0, -1}), Along(c, d, {0, 1});
  }
}

bool ParkedCars::Free(vec2 p) const {
  if (layout.DistanceToCurves(p) < 14 || layout.DistanceToRaceLines(p) < 85) return false;
  for (const TrackPlan& track : layout.plan.tracks)
    if (DistanceToLine(p, track.path) < 6.4f) return false;
  return std::none_of(layout.plan.places.begin(), layout.plan.places.end(),
                      [&](const NamedPlace& place) { return glm::distance(p, {place.at.x, place.at.y}) < 12; });
}

// Kept off crossings. Traffic drives on the right, so the kerb is on the right of every car.
void ParkedCars::Along(vec2 from, vec2 to, vec2 kerbside) {
  const float length = glm::distance(from, to);
  const vec2 ahead = (to - from) / length;
  for (float at = 19; at < length - 16; at += 6.2f) {
    const vec2 place = from + ahead * (at + luck.Between(-0.3f, 0.3f)) - kerbside * luck.Between(1.05f, 1.2f);
    if (luck.Chance(0.28f) && Free(place)) Car({place.x, layout.plan.ground, place.y}, ahead);
  }
}

void ParkedCars::Car(vec3 place, vec2 ahead) {
  static const std::vector<uint32_t> paints{0xf3f1ea, 0xf3f1ea, 0xc9ced6, 0x3a4250, 0x22262e, 0x3a7bff,
                                            0xe8404a, 0x1f9e96, 0xffc21f, 0xff8a3c, 0x7fb3c9, 0x6b8f5a};
  const Body& body = luck.Pick(bodies);
  const vec3 paint = HexColour(luck.Pick(paints)), glass = HexColour(0x466078);
  const float angle = std::atan2(ahead.x, ahead.y), sill = 0.24f, in = 0.80f;  // how far the roof leans in
  const mat4 pose = glm::rotate(glm::translate(mat4(1), place), angle, up);
  const float length = body.belt.back().x - body.belt.front().x;
  const vec3 quarter = vec3(ahead.x, 0, ahead.y) * length * 0.25f;
  for (const vec3 half : {-quarter, quarter})  // rivals take one long box for a wall
    solids.boxes.push_back(
        {"ParkedCar_", "Default", place + half + up * 0.75f, {1.7f, 1.3f, length / 2}, glm::degrees(angle)});

  const auto cabin = [&](MeshBuilder& m) {
    const float belt = body.belt[2].y - 0.02f, low = body.belt[2].z - 0.05f, high = low * in;
    const auto at = [&](int corner, float side) {
      const bool roof = corner == 1 || corner == 2;
      return vec3(side * (roof ? high : low), roof ? body.roof : belt, body.cabin[corner]);
    };
    Use(m, glass, 255);
    for (const float side : {-1.f, 1.f}) m.Quad(at(0, side), at(1, side), at(2, side), at(3, side), {side, 0.3f, 0});
    m.Quad(at(0, -1), at(0, 1), at(1, 1), at(1, -1), {0, 0.5f, -1});
    m.Quad(at(3, -1), at(3, 1), at(2, 1), at(2, -1), {0, 0.5f, 1});
    Use(m, paint, 110);
    m.Quad(at(1, -1), at(1, 1), at(2, 1), at(2, -1), up);
  };

  MeshBuilder& m = mesh.Thing(place, Surface::Paint);
  m.place = pose;
  for (size_t i = 0; i + 1 < body.belt.size(); ++i) {
    const vec3 p = body.belt[i], q = body.belt[i + 1];
    Use(m, paint, 110);
    m.Quad({-p.z, p.y, p.x}, {p.z, p.y, p.x}, {q.z, q.y, q.x}, {-q.z, q.y, q.x}, up + vec3(0, 0, p.y - q.y));
    for (const float side : {-1.f, 1.f})
      m.Quad({side * p.z, p.y, p.x}, {side * q.z, q.y, q.x}, {side * q.z, sill, q.x}, {side * p.z, sill, p.x},
             {side, 0, 0});
  }
  cabin(m);
  for (const float side : {-1.f, 1.f}) {  // the post between the doors
    const float z = (body.cabin[1] + body.cabin[2]) / 2, low = body.belt[2].z - 0.04f, belt = body.belt[2].y;
    const vec3 foot(side * low, belt, z), top(side * (low + 0.01f) * in, body.roof, z), half(0, 0, 0.05f);
    m.Quad(foot - half, foot + half, top + half, top - half, {side, 0.3f, 0});
  }
  for (const float way : {-1.f, 1.f}) {
    const vec3 end = way < 0 ? body.belt.front() : body.belt.back();
    Use(m, paint, 110);
    m.Quad({-end.z, sill, end.x}, {end.z, sill, end.x}, {end.z, end.y, end.x}, {-end.z, end.y, end.x}, {0, 0, way});
    const auto panel = [&](float x, float y, float halfWidth, float halfHeight, uint32_t colour) {
      const vec3 p(x, y, end.x + way * 0.02f), w(halfWidth, 0, 0), h(0, halfHeight, 0);
      Use(m, HexColour(colour), 0);
      m.Quad(p - w - h, p + w - h, p + w + h, p - w + h, {0, 0, way});
    };
    panel(0, sill + 0.09f, end.z, 0.09f, 0x23262e);
    panel(0, sill + 0.27f, 0.24f, 0.06f, 0xf4f1ea);
    for (const float side : {-1.f, 1.f}) {
      panel(side * (end.z - 0.2f), end.y - 0.12f, 0.17f, 0.07f, way < 0 ? 0xd0282c : 0xfff3d6);
      const vec3 hub(side * (body.belt[2].z + 0.01f), 0.32f, way * length * 0.30f);
      const auto disc = [&](float radius, float out, uint32_t colour) {
        const auto rim = [&](int k) {
          return hub + vec3(side * out, std::cos(float(k) * pi / 4) * radius, std::sin(float(k) * pi / 4) * radius);
        };
        Use(m, HexColour(colour), 0);
        for (int k = 1; k < 7; k += 2) m.Quad(rim(0), rim(k), rim(k + 1), rim(k + 2), {side, 0, 0});
      };
      disc(0.33f, 0, 0x1b1d22), disc(0.19f, 0.012f, 0xb9c0c9);
    }
  }
  m.place = mat4(1);

  MeshBuilder& coarse = mesh.Thing(place, Surface::Paint, Detail::Middle);
  coarse.place = pose;
  Use(coarse, paint, 110);
  coarse.Box({-0.88f, sill, body.belt.front().x}, {0.88f, body.belt[2].y - 0.05f, body.belt.back().x});
  cabin(coarse);
  coarse.place = mat4(1);
}
