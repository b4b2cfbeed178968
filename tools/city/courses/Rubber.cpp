#include "tools/city/courses/Rubber.h"

#include "tools/city/Furniture.h"

using namespace engine;

namespace {

constexpr float halfTyre = 0.13f, halfAxle = 0.78f, lift = 0.02f;  // metres

}  // namespace

MeshData Rubber::Build() {
  constexpr float cell = 60;  // metres; marks are culled in squares of this size
  Grid();
  Bends();
  MeshData mesh;
  AddPart(mesh, marks, "skid", cell);
  return mesh;
}

// The marks of the rear wheels, which spin at the start.
void Rubber::Grid() {
  const float turn = glm::radians(course.track.startAngle);
  const vec3 ahead(std::sin(turn), 0, std::cos(turn)), right = RightVector(ahead);
  for (int car = 0; car < TrackData::gridSlots; ++car) {
    const vec2 slot = TrackData::GridSlot(course.track.number, car);
    const vec3 position = course.track.start + right * slot.x + ahead * slot.y;
    for (int earlier = 0; earlier < 2; ++earlier) {
      const float length = rng.Between(5.f, 11.f), aside = rng.Between(-0.3f, 0.3f), drift = rng.Between(-0.4f, 0.4f),
                  dark = rng.Between(0.45f, 0.75f);
      for (const float wheel : {-halfAxle, halfAxle}) {
        const vec3 from = position + right * (wheel + aside) - ahead * 1.3f;
        Strip({from, from + ahead * 1.2f, from + ahead * length + right * drift}, dark, true);
      }
    }
    Oil(position + ahead * rng.Between(0.8f, 1.6f) + right * rng.Between(-0.4f, 0.4f), rng.Between(0.25f, 0.6f));
  }
}

void Rubber::Bends() {
  constexpr float minCurvature = 1 / 45.f;  // radians per metre
  constexpr float minTurn = 0.5f;           // radians; bends that turn less have no marks
  constexpr size_t braking = 16;            // points of the line before a bend that have marks
  constexpr size_t leaving = 8;             // the same after a bend
  const size_t last = course.line.size() - 2;
  for (size_t i = 0; i < last; ++i) {
    const size_t begins = i;
    float turned = 0;
    for (; i < last && std::abs(course.CurvatureAt(i)) > minCurvature; ++i)
      turned += course.CurvatureAt(i) * Course::spacing;
    if (std::abs(turned) < minTurn) continue;
    const size_t from = begins - std::min(begins, braking), to = std::min(i + leaving, last);
    for (int car = 0; car < 4; ++car) {
      const size_t late = size_t(rng.Between(0, int(to - from) / 3)),
                   early = size_t(rng.Between(0, int(to - from) / 3));
      TyreMarks(from + late, to - early, rng.Between(-1.f, 1.f), rng.Between(0.25f, 0.6f));
    }
  }
}

void Rubber::TyreMarks(size_t from, size_t to, float aside, float dark) {
  constexpr size_t step = 3;  // points
  for (const float wheel : {-halfAxle, halfAxle}) {
    std::vector<vec3> middle;
    for (size_t i = from; i <= to; i += step) {
      const vec3 position = course.line[i] + RightVector(course.line[i + 1] - course.line[i]) * (aside + wheel);
      if (layout.RoadHalfWidth({position.x, position.z}) == 0) break;  // off the road, on the inside of the corner
      middle.push_back(position);
    }
    Strip(middle, dark, false);
  }
}

// Marks of wheelspin are darkest where they begin. Others fade at both ends.
void Rubber::Strip(const std::vector<vec3>& middle, float dark, bool wheelspin) {
  if (middle.size() < 3) return;
  float along = 0;
  for (size_t i = 0; i < middle.size(); ++i) {
    const vec3 way = middle[std::min(i + 1, middle.size() - 1)] - middle[i ? i - 1 : 0],
               side = RightVector(way) * halfTyre, p = middle[i] + up * lift;
    const float fraction = float(i) / float(middle.size() - 1);
    if (i) along += glm::distance(middle[i - 1], middle[i]);
    marks.skyVisibility = dark * (wheelspin ? 1 - fraction : std::min(1.f, 6 * fraction * (1 - fraction)));
    const uint32_t first = marks.Add(p - side, up, {-1, along});
    marks.Add(p + side, up, {1, along});
    if (!i) continue;
    marks.JoinFacing(first - 2, first - 1, first + 1, up);
    marks.JoinFacing(first - 2, first + 1, first, up);
  }
}

// An oil stain, which is dark in the middle and has no visible edge.
void Rubber::Oil(vec3 position, float radius) {
  constexpr int corners = 7;
  marks.skyVisibility = 0.55f;
  const uint32_t middle = marks.Add(position + up * lift, up);
  marks.skyVisibility = 0;
  for (int i = 0; i < corners; ++i)
    marks.Add(position + up * lift + DirectionAt(float(i) * 2 * pi / corners) * radius * rng.Between(0.7f, 1.3f), up);
  for (uint32_t i = 0; i < corners; ++i) marks.JoinFacing(middle, middle + 1 + i, middle + 1 + (i + 1) % corners, up);
}
