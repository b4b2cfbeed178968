// The cost of a frame of the race, by day and at night: of the whole frame, and of drawing the world without the UI.
#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/draw/View.h"
#include "engine/platform/Window.h"
#include "tests/game/driving/city/FillStreets.h"
#include "tests/game/driving/vehicles/BareRace.h"

REGISTER(BareRace)

namespace {

bool StartRace() {
  if (!Window::Open("Rovanta", 1280, 720)) return false;
  App::headless = false;
  App::deterministic = true;
  App::Start();
  const BareRace* race = BareRace::Create();
  while (!race->started) App::Step(1 / 60.f);
  return true;
}

// Fills the streets with traffic and pedestrians, or empties them.
void Fill(bool populated) {
  constexpr float density = 0.36f;  // the fraction of all traffic cars that drive: 40 cars
  FindByName("InGameObjects")->Child("People")->SetActive(populated);
  if (populated) return FillStreets(*Find<BareRace>()->racers.back().car, density);
  auto* traffic = TrafficAgentUpdateManager::Instance();
  traffic->DeactivateAllAgents();
  traffic->SetIsgameStarted(false);
}

void DrawnFrame(benchmark::State& state, const char* environment, bool populated) {
  static const bool started = StartRace();
  if (!started) return state.SkipWithError("no display");
  View::SetEnvironment(environment);
  Fill(populated);
  for (int i = 0; i < 240; ++i) App::Step(1 / 60.f);
  double worldMilliseconds = 0;
  const std::clock_t began = std::clock();  // CPU time of all cores: on a busy machine it says more than elapsed time
  for (auto _ : state) {
    App::Step(1 / 60.f);
    worldMilliseconds += double(View::last.milliseconds);
  }
  state.counters["world_ms"] = worldMilliseconds / double(state.iterations());
  state.counters["cores_ms"] = double(std::clock() - began) * 1000 / CLOCKS_PER_SEC / double(state.iterations());
  state.counters["calls"] = View::last.calls;
  state.counters["triangles"] = View::last.triangles;
}
BENCHMARK_CAPTURE(DrawnFrame, empty, "day", false)->Unit(benchmark::kMillisecond)->Iterations(300);
BENCHMARK_CAPTURE(DrawnFrame, day, "day", true)->Unit(benchmark::kMillisecond)->Iterations(300);
BENCHMARK_CAPTURE(DrawnFrame, night, "night", true)->Unit(benchmark::kMillisecond)->Iterations(300);

}  // namespace

BENCHMARK_MAIN();
