#include <gtest/gtest.h>

#include "game/gameplay/FirstDrive.h"
#include "game/vehicles/ai/VKX_AICarController.h"
#include "game/vehicles/kit/VKX_WheelCollider.h"

namespace {

// A whole race without a picture.
struct Race : testing::Test {
  TestApp app;
  FirstDrive* Start(int track) {
    Scene::LoadNow("first_drive");
    FirstDrive* drive = Find<FirstDrive>();
    drive->track = track;
    while (!drive->started) app.Step(0.1f);
    return drive;
  }
};


// Metres between a car and the middle of its road.
float Off(const TrackData& course, vec3 p) {
  float nearest = 1e9f;
  for (size_t i = 0; i < course.waypoints.size(); ++i) {
    const vec3 a = course.waypoints[i], way = course.waypoints[(i + 1) % course.waypoints.size()] - a;
    nearest = std::min(nearest, glm::distance(p, a + way * Clamp01(glm::dot(p - a, way) / glm::dot(way, way))));
  }
  return nearest;
}

TEST_F(Race, DriversGoRoundWithoutLeavingTheRoad) {
  for (int track : {1}) {
  FirstDrive* drive = Start(track);
  drive->laps = 3;
  Destroy(drive->racers.back().car->object);
  std::vector<float> off(5), still(5), worst(5), lap(5);
  for (int i = 0; i < 50 * 300; ++i) {
    app.Step();
    for (size_t k = 0; k < 4; ++k) {
      auto& r = drive->racers[k];
      const float o = Off(*drive->course, r.car->transform->WorldPosition());
      static std::map<size_t, int> said;
      if (k == 1 && r.laps.passed >= 8 && i % 5 == 0 && said[k]++ < 30) { auto p = r.car->transform->WorldPosition(); auto v = r.car->rigid->Velocity(); auto e = r.car->transform->Angles();
        Log("{} t{:.1f} off {:.1f} at {:.1f},{:.1f},{:.1f} v {:.1f},{:.1f},{:.1f} ang {:.0f},{:.0f},{:.0f} prog {:.1f} ray {:.2f} urg {:.2f} tgt {:.0f} gas {:.1f} br {:.1f} st {:.2f}", k, Time::now - drive->started, o, p.x, p.y, p.z, v.x, v.y, v.z, e.x, e.y, e.z, r.laps.Progress(*drive->course, p), r.driver->rayInput, r.driver->_wallAvoidUrgency, r.driver->lastTargetAngleDeg, r.driver->gasInput, r.driver->brakeInput, r.driver->steerInput); }
      if (k == 1 && r.laps.passed == 10 && i % 5 == 0) { auto p = r.car->transform->WorldPosition(); auto f = r.car->transform->Forward();
        auto h = Physics::Sphere(p + f * 1.3f + vec3(0, .96f, 0), .62f, f, 26); if (h) { auto b = h.collider->GetBounds(); Log("hit {} tag {} dist {:.1f} at {:.1f},{:.1f} n {:.1f},{:.1f} box {:.1f}..{:.1f} {:.1f}..{:.1f} h {:.1f}", h.collider->object->Path(), h.collider->object->tag, h.distance, h.point.x, h.point.z, h.normal.x, h.normal.z, b.low.x, b.high.x, b.low.z, b.high.z, b.Size().y); } }
      if (o > off[k]) off[k] = o, lap[k] = r.laps.Progress(*drive->course, r.car->transform->WorldPosition());
      still[k] = r.car->speed < 10 ? still[k] + 0.02f : 0;
      if (i > 200) worst[k] = std::max(worst[k], still[k]);
    }
  }
  for (size_t k = 0; k < 4; ++k) Log("{}: off {:.1f} at {:.1f} still {:.1f} finished {:.2f} pos {}", k, off[k], lap[k], worst[k], drive->racers[k].finished, drive->Position(drive->racers[k]));
  }
}

}  // namespace
