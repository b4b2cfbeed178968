// The cost of physics queries in the whole city. Drivers, wheels and the camera make hundreds of them in each step.
#include "engine/physics/Physics.h"

#include <benchmark/benchmark.h>

#include "game/Game.h"

namespace {

void Ask(benchmark::State& state, bool (*query)(vec3 from, vec3 direction)) {
  TestApp app;
  Scene::LoadNow("game_newroadnetwork");
  app.Step();
  float angle = 0;
  int found = 0;
  for (auto _ : state) {
    angle += 0.7f;
    found += query({85, 86, std::fmod(angle * 10, 400.f) - 200}, {std::sin(angle), 0, std::cos(angle)});
  }
  if (!found) state.SkipWithError("the city is missing");
}

bool Ray(vec3 from, vec3 direction) { return bool(Physics::Ray(from, direction, 30)); }
bool MovingSphere(vec3 from, vec3 direction) { return bool(Physics::Sphere(from, 0.5f, direction, 30)); }
bool SphereOverlap(vec3 from, vec3) {
  Collider* found[32];
  return Physics::OverlapSphere(from, 2, found) > 0;
}
BENCHMARK_CAPTURE(Ask, Ray, Ray)->Name("RayInTheCity");
BENCHMARK_CAPTURE(Ask, MovingSphere, MovingSphere)->Name("MovingSphereInTheCity");
BENCHMARK_CAPTURE(Ask, SphereOverlap, SphereOverlap)->Name("SphereOverlapInTheCity");

}  // namespace

BENCHMARK_MAIN();
