// The cost of finding components, raising events, resuming routines, reading members by name, and copying templates.
#include <benchmark/benchmark.h>

#include "game/Game.h"

namespace {

class Part : public Component {
 public:
  int number = 0;
  MEMBERS(Part, Component, number)
};
REGISTER(Part)

SceneObject* CreateTree(int count) {
  SceneObject* root = new SceneObject("Root");
  for (int i = 0; i < count; ++i) (new SceneObject("Child" + std::to_string(i), root))->Add<Part>();
  return root;
}

void FindOne(benchmark::State& state) {
  TestApp app;
  CreateTree(1000);
  for (auto _ : state) benchmark::DoNotOptimize(Find<Part>());
}
BENCHMARK(FindOne);

void RaiseAnEventToTen(benchmark::State& state) {
  Event<int> event;
  int sum = 0;
  for (int i = 0; i < 10; ++i) event.Add([&](int n) { sum += n; });
  for (auto _ : state) event.Raise(1);
  benchmark::DoNotOptimize(sum);
}
BENCHMARK(RaiseAnEventToTen);

void StepARoutine(benchmark::State& state) {
  TestApp app;
  Part* part = (new SceneObject)->Add<Part>();
  for (int i = 0; i < 1000; ++i)
    part->Run([part]() -> Routine {
      for (;; co_await NextFrame()) ++part->number;
    });
  for (auto _ : state) app.Step();
  state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(StepARoutine);

void ReadAMemberByName(benchmark::State& state) {
  TestApp app;
  Part* part = (new SceneObject)->Add<Part>();
  for (auto _ : state) benchmark::DoNotOptimize(GetMember(*part, "number"));
}
BENCHMARK(ReadAMemberByName);

void CopyATemplate(benchmark::State& state) {
  TestApp app;
  const SceneObject* car = Template::Load("Playable Cars/Brindle");
  for (auto _ : state) {
    Destroy(CopyObject(car));
    app.Step();
  }
}
BENCHMARK(CopyATemplate)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
