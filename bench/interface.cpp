// What the UI of a race costs on the CPU: layout, finding what is below a finger, and turning the UI into shapes.
#include <benchmark/benchmark.h>

#include "engine/draw/Quads.h"
#include "engine/interface/Layout.h"
#include "engine/interface/Pointer.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/Text.h"
#include "engine/scene/App.h"

using namespace engine;

namespace {

struct Race {
  TestApp app;
  SceneObject* display = Canvas::Show(Template::Load("ui/driving"));
  std::vector<Text*> texts = display->AllInChildren<Text>(Inactive::Include);
  Race() {
    for (Text* text : texts)
      if (text->Words().empty()) text->SetWords("LAP 2/3");
    app.Step();
  }
};

void DrawUnchangedUi(benchmark::State& state) {
  Race race;
  for (auto _ : state) {
    Canvas::DrawAll();
    Quads::Clear();
  }
}
BENCHMARK(DrawUnchangedUi)->Unit(benchmark::kMicrosecond);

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

void StepUi(benchmark::State& state) {
  Race race;
  for (auto _ : state) race.app.Step();
}
BENCHMARK(StepUi)->Unit(benchmark::kMicrosecond);

void FindBelowFinger(benchmark::State& state) {
  Race race;
  for (auto _ : state) benchmark::DoNotOptimize(BelowPointer({900, 80}));
}
BENCHMARK(FindBelowFinger)->Unit(benchmark::kMicrosecond);

// A whole frame of a page with a scrolling list. Ten rows are visible, so the list needs at least twelve to scroll as
// far as this benchmark does.
void ShowAListOfRows(benchmark::State& state) {
  TestApp app;
  std::vector<std::string> errors;
  SceneObject* page = CopyObject(Template::FromJson(ParseJson(R"({"with": {"Canvas": {}}, "children": [
    {"name": "List", "size": [900, 980], "with": {"ScrollView": {"content": "Rows"}, "Mask": {}}, "children": [
      {"name": "Rows", "anchor": [0, 1], "size": [900, 0], "with": {"StackLayout": {"gap": [0, 2], "fit": true}}}]}]})"),
                                                    "list", errors));
  const SceneObject* row =
      Template::FromJson(ParseJson(R"({"size": [900, 96], "with": {"Button": {"look": "card"}}, "children": [
        {"anchor": [0, 0.5], "at": [27, 0], "size": [46, 46], "with": {"Image": {"icon": "globe", "colour": "second"}}},
        {"anchor": [0, 0.5], "at": [91, 0], "size": [290, 40], "with": {"Text": {"style": "T2b", "words": "Region"}}},
        {"anchor": [1, 0.5], "at": [-88, 0], "size": [200, 40], "with": {"Text": {"style": "D5", "words": "EU"}}}]})"),
                         "row", errors);
  if (!errors.empty()) return state.SkipWithError(errors[0].c_str());
  for (int i = 0; i < state.range(0); ++i) CopyObject(row, page->Child("List/Rows"));
  app.Step();
  ScrollView* list = page->Child("List")->Get<ScrollView>();
  float offset = 0;
  for (auto _ : state) {
    offset = 110 - offset;  // scrolls down, and up again in the next frame
    list->SetOffset({0, offset});
    app.Step();
    Canvas::DrawAll();
    state.counters["shapes"] = Quads::Count();
    Quads::Clear();
  }
}
BENCHMARK(ShowAListOfRows)->Arg(12)->Arg(300)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
