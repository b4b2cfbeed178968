#include "tools/city/stunts/Stunts.h"

using namespace engine;

Json Stunts::Build() {
  constexpr int firstDrive = 1;  // TrackId of a new player's first mission, where the guide speaks on the way
  if (course.Mode() == "SpeedCamera") SpeedTrap();
  if (course.Mode() == "Obstacle") RoadWorks();
  if (course.Mode() == "DistanceJump") BrokenBridge();
  if (course.Mode() == "FloorJump") FloorTower();
  if (course.Mode() == "Racing" && course.track.number == firstDrive) GuidePlaces();
  if (course.Mode() == "Racing") Cones();
  return std::move(children);
}

Json Stunts::Placed(const std::string& name, vec3 position, float angle, Json with) const {
  return {{"name", name},
          {"position", Objects::Numbers(position)},
          {"angles", Objects::Numbers({0, angle, 0})},
          {"with", std::move(with)}};
}

Json Stunts::Level(const std::string& name, const MeshData& mesh) const {
  return Json::array({objects.Level("city/" + name, mesh)});
}

vec2 Stunts::ColourUv(const char* sign) const { return (signs[sign].low + signs[sign].high) * 0.5f; }

Stunts::Axis Stunts::FromRamp() const {
  const TrackData& track = course.track;
  const float turn = glm::radians(track.startAngle);
  const vec3 ahead(std::sin(turn), 0, std::cos(turn));
  return {track.startAngle, track.start + ahead * runUp, ahead, {ahead.z, 0, -ahead.x}};
}

// `stem` is "Ramp" or "TownFloor". Rivals recognise by these names that the slope ahead isn't a wall: see
// RoadProbes::IsObstacle().
void Stunts::Carriageway(const Axis& axis, MeshBuilder& surface, const char* stem, vec2 from, vec2 to) {
  const vec2 way = to - from;
  const float length = glm::length(way), slope = glm::degrees(std::atan2(way.y, way.x));
  const float thick = stem == std::string_view("Ramp") ? 3 : 0.4f;  // metres
  const vec2 middle = (from + to) * 0.5f + vec2(way.y, -way.x) / length * (thick / 2);
  Json box = Placed(fmt::format("{}_{}", stem, ++pieceCount), axis.At(0, middle.y, middle.x), axis.yaw,
                    {{"BoxCollider", {{"size", {2 * half, thick, length}}}}});
  box["angles"] = Objects::Numbers({-slope, axis.yaw, 0});
  children.push_back(box);
  const auto strip = [&](float left, float right, float lift) {
    surface.Quad(axis.At(left, from.y + lift, from.x), axis.At(right, from.y + lift, from.x),
                 axis.At(right, to.y + lift, to.x), axis.At(left, to.y + lift, to.x), up);
  };
  surface.colour = HexColour(0x3d4149);
  strip(-half, half, 0);
  const float deep = std::min(thick, 0.8f);
  for (const float side : {-1.f, 1.f}) {
    const float x = side * half;
    surface.colour = HexColour(0xc4bfb4);
    surface.Quad(axis.At(x, from.y, from.x), axis.At(x, to.y, to.x), axis.At(x, std::max(0.f, to.y - deep), to.x),
                 axis.At(x, std::max(0.f, from.y - deep), from.x), axis.right * side);
    surface.colour = HexColour(0xffb52e);  // yellow edges
    strip(std::min(x, x - side * 0.35f), std::max(x, x - side * 0.35f), 0.03f);
  }
}

// A ramp of straight pieces that get steeper, each with its length in metres and its slope in degrees. Returns where
// the ramp ends.
vec2 Stunts::Ramp(const Axis& axis, MeshBuilder& surface, std::initializer_list<vec2> parts) {
  vec2 lip(0);
  for (const vec2& part : parts) {
    const float slope = glm::radians(part.y);
    const vec2 next = lip + vec2(std::cos(slope), std::sin(slope)) * part.x;
    Carriageway(axis, surface, "Ramp", lip, next);
    Arrow(axis, surface, lip, next);
    lip = next;
  }
  // In this area the camera is raised, so that the player sees where to land.
  constexpr float before = 45;  // metres in front of the ramp
  constexpr float behind = 25;  // metres behind it
  constexpr float high = 16;    // metres
  Detector(axis, "CameraAdjustDetector", {-half, 0, -before}, {2 * half, high, before + lip.x + behind});
  return lip;
}

// An arrow on a ramp between two points. Without it, the player would only see asphalt.
void Stunts::Arrow(const Axis& axis, MeshBuilder& surface, vec2 from, vec2 to) {
  constexpr float wide = 3.2f, lift = 0.04f;  // metres
  const auto at = [&](float x, float fraction) {
    const vec2 position = glm::mix(from, to, fraction);
    return axis.At(x, position.y + lift, position.x);
  };
  surface.colour = HexColour(0xffb52e);
  for (const float side : {-1.f, 1.f})
    surface.Quad(at(0, 0.6f), at(0, 0.9f), at(side * wide, 0.4f), at(side * wide, 0.1f), up);
}

void Stunts::Detector(const Axis& axis, const char* kind, vec3 low, vec3 size) {
  const vec3 middle = low + size * 0.5f;
  children.push_back(
      Placed(fmt::format("{}_{}", kind, children.size()), axis.At(middle.x, middle.y, middle.z), axis.yaw,
             {{kind, Json::object()}, {"BoxCollider", {{"isTrigger", true}, {"size", Objects::Numbers(size)}}}}));
}
