// The interface of a race on the game's side: laid out, asked for what lies below a finger, and turned into shapes.
#include <benchmark/benchmark.h>

#include "engine/draw/Quads.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/Text.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

struct Race {
  TestApp app;
  SceneObject* display = CopyObject(Template::Load("ui/race"));
  std::vector<Text*> texts = display->AllInChildren<Text>(Inactive::Include);
  Race() {
    for (Text* text : texts)
      if (text->Words().empty()) text->SetWords("LAP 2/3");
    app.Step();
  }
};

void DrawWhatStays(benchmark::State& state) {
  Race race;
  for (auto _ : state) {
    Canvas::DrawAll();
    Quads::Clear();
  }
}
BENCHMARK(DrawWhatStays)->Unit(benchmark::kMicrosecond);

void DrawWithTenChangedTexts(benchmark::State& state) {
  Race race;
  int number = 0;
  for (auto _ : state) {
    for (size_t i = 0; i < 10; ++i) race.texts[i % race.texts.size()]->SetWords(std::to_string(++number % 1000));
    Canvas::DrawAll();
    Quads::Clear();
  }
}
BENCHMARK(DrawWithTenChangedTexts)->Unit(benchmark::kMicrosecond);

void LayOutAndFollowKeys(benchmark::State& state) {
  Race race;
  for (auto _ : state) race.app.Step();
}
BENCHMARK(LayOutAndFollowKeys)->Unit(benchmark::kMicrosecond);

void FindWhatLiesBelowAFinger(benchmark::State& state) {
  Race race;
  for (auto _ : state) benchmark::DoNotOptimize(BelowPointer({900, 80}));
}
BENCHMARK(FindWhatLiesBelowAFinger)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
