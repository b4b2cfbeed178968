#include "game/gameplay/Minimap.h"

#include "engine/draw/Quads.h"
#include "engine/draw/Texture.h"
#include "engine/interface/Atlas.h"
#include "engine/interface/Theme.h"
#include "game/gameplay/GameplayManager.h"
#include "game/missions/PassengerMission.h"
#include "game/missions/track/RacingTrack.h"
#include "game/vehicles/CarManager.h"
#include "game/vehicles/ai/VKX_AICarController.h"
#include "game/vehicles/ai/VKX_AIZones.h"

REGISTER(Minimap)

namespace {

// What pictures/city_map shows: its right edge is west.
constexpr vec2 mapLow(-963, -701), mapSize(1926, 2202);  // metres

constexpr float rim = 4, wayWidth = 10, wayAhead = 420;  // units, units, metres

void Dot(const Brush& brush, vec2 at, float radius, Colour fill, Colour line) {
  brush.Box(at - radius, at + radius, radius, fill);
  brush.Frame(at - radius, at + radius, radius, line, 3);
}

void Mark(const Brush& brush, vec2 middle, const std::string& face, uint32_t code, float size, Colour colour) {
  const float width = Atlas::Advance(face, code, size);
  brush.Letter(middle - vec2(width, face == "icons" ? size : Atlas::Measure(face, size).capitals) / 2.f, face, code,
               size, colour);
}

}  // namespace

// From the world to the widget's own space.
struct Minimap::Lens {
  vec2 centre, eye, right, ahead;
  float radius, scale;  // units; units a metre

  vec2 Show(vec3 place) const {
    const vec2 away = vec2(place.x, place.z) - eye;
    return centre + vec2(glm::dot(away, right), glm::dot(away, ahead)) * scale;
  }
  vec2 World(vec2 shown) const {
    const vec2 away = (shown - centre) / scale;
    return eye + right * away.x + ahead * away.y;
  }
  bool Holds(vec2 shown, float margin) const { return glm::distance(shown, centre) < radius - margin; }
};

void Minimap::DrawStreets(const Brush& brush, const Lens& lens) {
  if (!streets) streets = Texture::Load("city_map");
  const auto corner = [&](int step) {
    const float angle = 2 * pi * float(step) / 48;
    return lens.centre + vec2(std::cos(angle), std::sin(angle)) * lens.radius;
  };
  const auto point = [&](vec2 shown) {
    const vec2 uv = (lens.World(shown) - mapLow) / mapSize;
    return QuadCorner{vec2(brush.toPixels * vec4(shown, 0, 1)), {1 - uv.x, uv.y}, Colour{1, 1, 1, brush.alpha}};
  };
  for (int i = 0; i < 48; i += 2)
    Quads::Add(*streets, {point(lens.centre), point(corner(i)), point(corner(i + 1)), point(corner(i + 2))});
}

void Minimap::DrawWay(const Brush& brush, const Lens& lens, const Spline& way) const {
  const Colour colour = Theme::ColourNamed("next");
  const float from = way.Nearest({lens.eye.x, way.At(0).y, lens.eye.y});
  vec2 before = lens.Show(way.At(from));
  for (float metres = 9; metres < wayAhead; metres += 9) {
    const vec2 now = lens.Show(way.At(from + metres)), along = now - before;
    if (lens.Holds(before, wayWidth / 2) && lens.Holds(now, wayWidth / 2)) {
      Brush turned = brush;
      turned.toPixels =
          glm::rotate(glm::translate(brush.toPixels, vec3(before, 0)), std::atan2(along.y, along.x), vec3(0, 0, 1));
      turned.Box({-wayWidth / 2, -wayWidth / 2}, {glm::length(along) + wayWidth / 2, wayWidth / 2}, wayWidth / 2,
                 colour);
    }
    before = now;
  }
}

void Minimap::DrawRivals(const Brush& brush, const Lens& lens, const RacingTrack& track) const {
  for (const auto& driver : track.carAIControllers)
    if (driver)
      if (const vec2 at = lens.Show(driver->transform->WorldPosition()); lens.Holds(at, 10))
        Dot(brush, at, 10, Theme::ColourNamed("boss"), Colour());
}

// All who wait, or the goal of him who is aboard. What lies beyond the map is at its rim.
void Minimap::DrawRides(const Brush& brush, const Lens& lens) const {
  constexpr float size = 17;  // units
  const GameplayManager& game = *GameplayManager::Instance();
  for (const auto& mission : game.missions) {
    const auto ride = std::dynamic_pointer_cast<PassengerMission>(mission);
    if (!ride || (game.currentMission && game.currentMission != mission)) continue;
    vec2 at = lens.Show(ride->GetTargetPoint());
    const vec2 away = at - lens.centre;
    if (!lens.Holds(at, size)) at = lens.centre + glm::normalize(away) * (lens.radius - size);
    const bool waits = ride->missionState == PassengerMission::MissionState::READY;
    Dot(brush, at, size, Theme::ColourNamed(waits ? "pickUp" : "dropOff"), Colour());
    Mark(brush, at, "icons", Theme::Icon(waits ? "pickUp" : "flag"), 24, Theme::ColourNamed("racePanel").WithAlpha(1));
  }
}

// The way along the waypoints of the course that is driven.
void Minimap::Follow(const RacingTrack* track) {
  if (known.Get() == track) return;
  known = const_cast<RacingTrack*>(track);
  std::vector<vec3> points;
  if (track && track->wayPointsContainer)
    for (const auto& waypoint : track->wayPointsContainer->waypoints)
      points.push_back(waypoint->transform->WorldPosition());
  way = points.size() < 2 ? Spline() : Spline(points, track->requiredLaps > 1);
}

void Minimap::Draw(const Brush& brush) {
  const auto& player = CarManager::Available() ? CarManager::Instance()->currentCar : Ref<VKX_CarControllerV3>();
  if (!player || !GameplayManager::Available()) return;
  const RacingTrack* track = GameplayManager::Instance()->CurrentTrack();
  Follow(track);
  const Transform& car = *player->transform;
  const vec3 place = car.WorldPosition(), forward = car.Forward();
  const vec2 ahead = glm::normalize(vec2(forward.x, forward.z) + vec2(0, 1e-5f));

  Lens lens{.centre = GetRect().Low() + GetRect().Extent() / 2.f, .eye = {place.x, place.z}, .ahead = ahead};
  lens.right = {ahead.y, -ahead.x};
  lens.radius = GetRect().Extent().x / 2 - rim / 2;
  lens.scale = lens.radius / sight;
  DrawStreets(brush, lens);
  if (way.Length() > 0) DrawWay(brush, lens, way);
  if (const auto ride = GameplayManager::Instance()->RideAhead())
    if (const Spline& there = toPassenger.To(ride->GetTargetPoint(), place); there.Length() > 0)
      DrawWay(brush, lens, there);
  DrawRides(brush, lens);
  if (track) DrawRivals(brush, lens, *track);
  Mark(brush, lens.centre, "icons", Theme::Icon("navigation"), 52, Theme::ColourNamed("racePanel").WithAlpha(1));
  Mark(brush, lens.centre, "icons", Theme::Icon("navigation"), 42, Colour());
  brush.Frame(lens.centre - lens.radius - rim / 2, lens.centre + lens.radius + rim / 2, lens.radius + rim / 2, Colour(),
              rim);
  const vec2 north = lens.centre + vec2(lens.right.y, lens.ahead.y) * lens.radius;
  Dot(brush, north, 16, Theme::ColourNamed("racePanel").WithAlpha(1), Theme::ColourNamed("danger"));
  Mark(brush, north, TextStyle::Named("D6").face, 'N', 22, Theme::ColourNamed("danger"));
}
