#include "tools/city/SeededRandom.h"
#include "tools/city/map/MapPainter.h"

using namespace engine;

namespace {

// Tall things are painted upright: the higher a part is, the further north it is on the map.
void PaintWheel(MapPainter& map, vec2 foot) {
  constexpr int cabins = 12;
  constexpr float radius = 50;
  const vec2 centre = foot + vec2(0, radius + 9);
  const auto rim = [&](int i) {
    const float angle = float(i) * 2 * pi / cabins;
    return centre + vec2(std::cos(angle), std::sin(angle)) * radius;
  };
  map.Shadow(foot, {46, 13});
  for (const float side : {-1.f, 1.f}) map.Line(foot + vec2(side * 24, 0), centre, 5, MapPaint::white);
  for (int i = 0; i < cabins; ++i) map.Line(centre, rim(i), 1.8f, MapPaint::white);
  for (int i = 0; i < 60; ++i) {
    const auto at = [&](int k) {
      return centre + vec2(std::cos(float(k) * pi / 30), std::sin(float(k) * pi / 30)) * radius;
    };
    map.Line(at(i), at(i + 1), 4, MapPaint::white);
  }
  for (int i = 0; i < cabins; ++i) {
    map.Disc(rim(i), 7.5f, MapPaint::white);
    map.Disc(rim(i), 5.8f, MapPaint::bright[i % 4]);
  }
  map.Disc(centre, 7, MapPaint::orange);
}

void PaintBridge(MapPainter& map, const PlanLayout& layout) {
  const auto causeway = std::ranges::find(layout.plan.curves, "causeway", &CurvedStreet::name);
  if (causeway == layout.plan.curves.end()) return;
  const std::vector<vec3> deck = layout.Points(*causeway, 3);
  const float half = layout.Kind(causeway->kind).half;
  const auto deckAt = [&](float x) {
    const vec3 p = *std::ranges::min_element(deck, {}, [&](vec3 q) { return std::abs(q.x - x); });
    return vec2(p.x, p.z);
  };
  const auto overWater = [&](vec3 p) { return p.z > layout.high.y + PlanLayout::promenade + 20; };
  for (const vec3 p : deck)
    if (overWater(p)) map.Disc({p.x, p.z}, half + 4, MapPaint::white);
  for (const vec3 p : deck) map.Disc({p.x, p.z}, half, 0xccd6ef);
  const float crestX = std::ranges::max_element(deck, {}, [](vec3 p) { return p.z; })->x;
  for (const float aside : {-57.f, 57.f}) {  // as Landmarks::BridgeTowers() builds them
    constexpr float high = 74;
    const vec2 foot = deckAt(crestX + aside), top = foot + vec2(0, high);
    for (int k = 1; k <= 4; ++k)
      for (const float side : {-1.f, 1.f})
        map.Line(top - vec2(0, float(k) * 4), deckAt(foot.x + side * float(k) * 13.5f), 1.7f, MapPaint::white);
    for (const float side : {-1.f, 1.f}) map.Line(foot + vec2(side * 9, -half), top, 6, MapPaint::rose);
    map.Line(foot + vec2(-6, 22), foot + vec2(6, 22), 4, MapPaint::rose);
    map.Disc(top, 5, MapPaint::orange);
  }
}

// Seen from above and to scale: ships at the eastern quay, and the cranes that reach over them.
void PaintHarbour(MapPainter& map, const PlanLayout& layout) {
  constexpr uint32_t cargo[] = {0xe07a5f, 0x4f8fd6, 0x3fc4b8, 0xf0bc7a, 0xe8e4da, 0x5fa873};
  const float quay = layout.high.x + PlanLayout::border, mooring = quay + 15;
  SeededRandom rng(7);
  for (const auto& [z, paint] : {std::pair(990.f, 0xc8452fu), {1175.f, 0x2f6aa8u}}) {
    constexpr float half = 11;    // metres; half the width of a ship
    constexpr float length = 64;  // metres; half its length
    const vec2 p(mooring, z);
    map.Area({p + vec2(-half, -length), p + vec2(half, -length), p + vec2(half, length * 0.7f), p + vec2(0, length),
              p + vec2(-half, length * 0.7f)},
             paint);
    map.Box(p + vec2(-half + 2, -length + 3), p + vec2(half - 2, -length + 13), MapPaint::white, 1);
    for (float along = -length + 17; along < length * 0.6f; along += 11)
      for (const float across : {-6.f, 0.f, 6.f})
        map.Box(p + vec2(across - 2.6f, along), p + vec2(across + 2.6f, along + 10), cargo[rng.Next() % 6]);
  }
  for (const float z : {960.f, 1010.f, 1150.f, 1200.f}) {
    map.Line({quay - 5, z}, {quay + 36, z}, 5, MapPaint::orange);
    map.Box({quay - 5, z - 8}, {quay + 1, z + 8}, MapPaint::orange, 1);
    map.Disc({quay + 17, z}, 4, MapPaint::dark);
  }
  for (float z = layout.plan.harbour + 30; z < 900; z += rng.Between(13.f, 24.f)) {
    const float bow = rng.Chance(0.5f) ? 1.f : -1.f;
    map.Line({quay + 9 - bow * 4, z}, {quay + 9 + bow * 4, z}, 5, MapPaint::white);
  }
}

void PaintSail(MapPainter& map, vec2 p, uint32_t colour) {
  map.Shadow(p, {20, 7});
  map.Area({p + vec2(-13, 2), p + vec2(13, 2), p + vec2(8, -5), p + vec2(-9, -5)}, MapPaint::white);
  map.Area({p + vec2(1, 4), p + vec2(1, 32), p + vec2(15, 4)}, MapPaint::white);
  map.Area({p + vec2(-1, 4), p + vec2(-1, 27), p + vec2(-12, 4)}, colour);
}

void PaintBalloon(MapPainter& map, vec2 p, uint32_t first, uint32_t second) {
  constexpr float radius = 21;
  map.Shadow(p - vec2(0, 52), {18, 7});
  map.Area({p + vec2(-radius * 0.8f, -radius * 0.6f), p + vec2(radius * 0.8f, -radius * 0.6f), p + vec2(4, -32),
            p + vec2(-4, -32)},
           first);
  map.Disc(p, radius, first);
  for (const float side : {-1.f, 0.f, 1.f})  // stripes that meet at the basket
    map.Paint(p - vec2(radius, 32), p + radius, second, [&](vec2 q) {
      // In radii: the height above the centre, and half the balloon's width there.
      const float high = (q.y - p.y) / radius,
                  wide = high > -0.6f ? std::sqrt(std::max(0.f, 1 - high * high)) : 0.8f * (1 - (-0.6f - high) / 1.05f);
      const float x = (q.x - p.x) / radius / std::max(wide, 0.01f);
      return std::abs(x - side * 0.72f) < 0.17f && wide > 0;
    });
  map.Box(p + vec2(-4, -40), p + vec2(4, -34), 0x8a5a34, 1);
}

// The large ball in the park, on its pitch.
void PaintBall(MapPainter& map, const PlanLayout& layout) {
  const auto ball = std::ranges::find(layout.plan.places, "ballSpawnPoint", &NamedPlace::tag);
  if (ball == layout.plan.places.end()) return;
  const vec2 p(ball->at.x, ball->at.y), half(13, 23);
  const vec2 corners[] = {p - half, {p.x + half.x, p.y - half.y}, p + half, {p.x - half.x, p.y + half.y}};
  for (int i = 0; i < 4; ++i) map.Line(corners[i], corners[(i + 1) % 4], 2, MapPaint::white);
  map.Shadow(p - vec2(0, 10), {14, 5});
  map.Disc(p, 10.5f, MapPaint::white);
  for (int i = 0; i < 6; i += 2) {
    const float from = float(i) * pi / 3;
    map.Paint(p - 9.f, p + 9.f, MapPaint::bright[i / 2], [&](vec2 q) {
      const float turn = std::fmod(std::atan2(q.y - p.y, q.x - p.x) + 4 * pi - from, 2 * pi);
      return glm::distance(p, q) < 9 && turn < pi / 3;
    });
  }
}

void PaintMarket(MapPainter& map, const PlanLayout& layout) {
  for (const StreetPiece& s : layout.pieces)
    for (float z = s.z0 + 4; s.kind.stalls && !s.junction && z < s.z1 - 3; z += 7)
      for (const float x : {s.x0 - 3.5f, s.x1 + 3.5f})
        map.Box({x - 3, z}, {x + 3, z + 5}, MapPaint::bright[size_t(z + x + 9999) / 7 % 4], 1);
}

void PaintRowingBoats(MapPainter& map, const std::vector<vec2>& lake) {
  vec2 middle(0);
  for (const vec2 p : lake) middle += p / float(lake.size());
  for (const vec2 aside : {vec2(-16, 9), {13, -11}, {22, 16}}) {
    const vec2 p = middle + aside;
    map.Line(p - vec2(5, 0), p + vec2(5, 0), 6, MapPaint::white);
    map.Line(p - vec2(4, 0), p + vec2(4, 0), 3, MapPaint::orange);
  }
}

}  // namespace

void PaintSights(MapPainter& map, const PlanLayout& layout, const std::vector<std::vector<vec2>>& lakes) {
  for (const std::vector<vec2>& lake : lakes) PaintRowingBoats(map, lake);
  PaintBall(map, layout);
  PaintMarket(map, layout);
  PaintHarbour(map, layout);
  PaintBridge(map, layout);
  PaintWheel(map, {452, 1078});
  constexpr vec2 sails[] = {{-800, 1190}, {-610, 1330}, {-420, 1150}, {-300, 1260}, {-120, 1170}, {-40, 1370},
                            {60, 1240},   {330, 1290},  {470, 1400},  {860, 1380},  {880, 800}};
  for (size_t i = 0; i < std::size(sails); ++i) PaintSail(map, sails[i], MapPaint::bright[i % 4]);
  PaintBalloon(map, {395, 1215}, 0xff6b57, 0xffc24d);
  PaintBalloon(map, {620, 1075}, 0x1fb8b0, 0xffe0ee);
  PaintBalloon(map, {200, 1400}, 0x7a5fd0, 0xffb04a);
}
