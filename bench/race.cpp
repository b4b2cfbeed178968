// The cost of a fixed step of a race, compared with the same number of Bullet's own vehicles on a plane.
#include <BulletDynamics/Vehicle/btRaycastVehicle.h>
#include <benchmark/benchmark.h>
#include <btBulletDynamicsCommon.h>

#include "engine/interface/Canvas.h"
#include "tests/game/driving/city/FillStreets.h"
#include "tests/game/driving/vehicles/BareRace.h"

REGISTER(BareRace)

namespace {

// Arguments: the number of racers, and the percentage of traffic cars (0, or at least 35). Most of the 80 racers stay
// on the grid, because BareRace makes each rival 10 km/h slower than the one before.
void RaceOf(benchmark::State& state) {
  TestApp app;
  BareRace* race = BareRace::Create();
  constexpr int rivalCarId = 110;
  race->rivals.assign(size_t(state.range(0)) - 1, rivalCarId);
  while (!race->started) app.Step(0.1f);
  for (const Canvas* display : FindAll<Canvas>()) Destroy(display->object);  // the UI isn't part of the measurement
  app.Run(6);
  if (const float traffic = float(state.range(1)) / 100) {
    FillStreets(*race->racers.back().car, traffic);
    app.Run(2);
  }
  for (auto _ : state) app.Step();
}
BENCHMARK(RaceOf)->Args({1, 0})->Args({8, 0})->Args({80, 0})->Args({8, 36})->Unit(benchmark::kMicrosecond);

void BulletVehicles(benchmark::State& state) {
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher(&configuration);
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world(&dispatcher, &broadphase, &solver, &configuration);
  btStaticPlaneShape plane({0, 1, 0}, 0);
  btRigidBody ground(0, nullptr, &plane);
  world.addRigidBody(&ground);
  btBoxShape box({0.9f, 0.4f, 2.2f});
  btVector3 inertia;
  box.calculateLocalInertia(1300, inertia);
  std::vector<std::unique_ptr<btRigidBody>> bodies;
  std::vector<std::unique_ptr<btRaycastVehicle>> vehicles;
  btDefaultVehicleRaycaster raycaster(&world);
  btRaycastVehicle::btVehicleTuning tuning;
  for (int i = 0; i < state.range(0); ++i) {
    bodies.push_back(
        std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(1300, nullptr, &box, inertia)));
    bodies.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), {float(i) * 5, 1, 0}));
    bodies.back()->setActivationState(DISABLE_DEACTIVATION);
    world.addRigidBody(bodies.back().get());
    vehicles.push_back(std::make_unique<btRaycastVehicle>(tuning, bodies.back().get(), &raycaster));
    vehicles.back()->setCoordinateSystem(0, 1, 2);
    for (int w = 0; w < 4; ++w)
      vehicles.back()->addWheel({w % 2 ? 0.8f : -0.8f, 0, w < 2 ? 1.4f : -1.4f}, {0, -1, 0}, {-1, 0, 0}, 0.4f, 0.34f,
                                tuning, w < 2);
    world.addVehicle(vehicles.back().get());
    for (int w = 2; w < 4; ++w) vehicles.back()->applyEngineForce(500, w);
  }
  for (auto _ : state) world.stepSimulation(Time::fixedStep, 0);
  for (const auto& vehicle : vehicles) world.removeVehicle(vehicle.get());
  for (const auto& body : bodies) world.removeRigidBody(body.get());
  world.removeRigidBody(&ground);
}
BENCHMARK(BulletVehicles)->Arg(1)->Arg(8)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
