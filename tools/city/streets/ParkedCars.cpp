#include "tools/city/streets/ParkedCars.h"

#include "tools/city/CityMesh.h"

using namespace engine;

namespace {

// A simple model that is slightly smaller than the body of that name (content/cars/bodies.json), so that it fits
// inside. `belt` is its outline from the side, from back to front: metres from the middle, and height.
struct SimpleBody {
  const char* body;
  vec2 belt[3];
  float roof;      // metres; its height
  float cabin[4];  // metres from the middle: back of the glass, both ends of the roof, front of the glass
  float half;      // metres; half the width
  float sill;      // metres; height of the lower edge
};
const std::vector<SimpleBody> bodies{
    {"compact", {{-1.60f, 0.90f}, {0.95f, 0.92f}, {1.55f, 0.80f}}, 1.38f, {-1.55f, -1.38f, 0.15f, 0.88f}, 0.74f, 0.36f},
    {"offroad", {{-1.70f, 1.03f}, {1.00f, 1.05f}, {1.60f, 0.94f}}, 1.55f, {-1.65f, -1.55f, 0.45f, 0.85f}, 0.78f, 0.50f},
    {"coupe", {{-1.85f, 0.86f}, {0.90f, 0.78f}, {1.85f, 0.60f}}, 1.20f, {-1.60f, -0.95f, -0.40f, 0.45f}, 0.72f, 0.34f},
};

void Use(MeshBuilder& mesh, vec3 colour, uint8_t gloss) {
  mesh.colour = colour;
  mesh.data[0] = gloss;
}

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
  constexpr float minRoom = 3.2f;  // metres from the middle of the outermost lane to the kerb, at least
  for (const StreetPiece& s : layout.pieces) {
    if (s.junction || s.kind.driven.empty() || s.kind.half - s.kind.driven.back() < minRoom) continue;
    const vec2 a(s.x0, s.z0), b(s.x1, s.z0), c(s.x1, s.z1), d(s.x0, s.z1);
    if (s.northSouth) {
      Along(b, c, {1, 0});
      Along(d, a, {-1, 0});
    } else {
      Along(a, b, {0, -1});
      Along(c, d, {0, 1});
    }
  }
}

bool ParkedCars::Free(vec2 p) const {
  // Minimum distances in metres: to curved streets, to starts and finishes, to the middle of courses, and to the
  // positions in places.json.
  constexpr float fromCurves = 14, fromRaceLines = 85, fromCourses = 6.4f, fromPlaces = 12;
  if (layout.DistanceToCurves(p) < fromCurves || layout.DistanceToRaceLines(p) < fromRaceLines) return false;
  for (const TrackPlan& track : layout.plan.tracks)
    if (DistanceToLine(p, track.path) < fromCourses) return false;
  return std::none_of(layout.plan.places.begin(), layout.plan.places.end(),
                      [&](const NamedPlace& place) { return glm::distance(p, {place.at.x, place.at.y}) < fromPlaces; });
}

// Cars keep away from junctions. Traffic drives on the right, so the kerb is on the right of every car.
void ParkedCars::Along(vec2 from, vec2 to, vec2 kerbside) {
  constexpr float afterJunction = 19, beforeJunction = 16;  // metres
  constexpr float spacing = 6.2f, jitter = 0.3f;            // metres; cars of 5 m still have a gap between them
  const float length = glm::distance(from, to);
  const vec2 ahead = (to - from) / length;
  for (float at = afterJunction; at < length - beforeJunction; at += spacing) {
    const vec2 position = from + ahead * (at + rng.Between(-jitter, jitter)) - kerbside * rng.Between(1.05f, 1.2f);
    if (rng.Chance(0.28f) && Free(position)) Car({position.x, layout.plan.ground, position.y}, ahead);
  }
}

void ParkedCars::Car(vec3 position, vec2 ahead) {
  const SimpleBody& body = rng.Pick(bodies);
  const vec3 paint = HexColour(rng.Pick(layout.plan.colours.parkedCars)), glass = HexColour(0x466078);
  const float angle = std::atan2(ahead.x, ahead.y), sill = body.sill, half = body.half;
  const float length = body.belt[2].x - body.belt[0].x + 0.6f;
  const vec3 quarter = vec3(ahead.x, 0, ahead.y) * length * 0.25f;
  for (const vec3 part : {-quarter, quarter})  // two short boxes, because rivals would take a long one for a wall
    solids.boxes.push_back(
        {"ParkedCar_", "Default", position + part + up * 0.75f, {1.7f, 1.3f, length / 2}, glm::degrees(angle)});
  parkedCars.push_back({body.body, position, paint, glm::degrees(angle)});

  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
    MeshBuilder& m = mesh.Thing(position, Surface::Paint, detail);
    m.place = glm::rotate(glm::translate(mat4(1), position), angle, up);
    Use(m, paint, 110);
    for (int i = 0; i < 2; ++i) {
      const vec2 p = body.belt[i], q = body.belt[i + 1];
      m.Quad({-half, p.y, p.x}, {half, p.y, p.x}, {half, q.y, q.x}, {-half, q.y, q.x}, up);
      for (const float side : {-half, half})
        m.Quad({side, p.y, p.x}, {side, q.y, q.x}, {side, sill, q.x}, {side, sill, p.x}, {side, 0, 0});
    }
    for (const vec2 end : {body.belt[0], body.belt[2]})
      m.Quad({-half, sill, end.x}, {half, sill, end.x}, {half, end.y, end.x}, {-half, end.y, end.x}, {0, 0, end.x});
    const auto at = [&](int corner, float side) {
      const bool roof = corner == 1 || corner == 2;
      return vec3(side * half * (roof ? 0.75f : 0.95f), roof ? body.roof : body.belt[1].y - 0.04f, body.cabin[corner]);
    };
    m.Quad(at(1, -1), at(1, 1), at(2, 1), at(2, -1), up);
    Use(m, glass, 255);
    for (const float side : {-1.f, 1.f}) m.Quad(at(0, side), at(1, side), at(2, side), at(3, side), {side, 0.3f, 0});
    m.Quad(at(0, -1), at(0, 1), at(1, 1), at(1, -1), {0, 0.5f, -1});
    m.Quad(at(3, -1), at(3, 1), at(2, 1), at(2, -1), {0, 0.5f, 1});
    m.place = mat4(1);
  }
}
