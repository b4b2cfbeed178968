#include "engine/scene/App.h"

#include <map>

#include "engine/base/Random.h"
#include "engine/platform/Device.h"       // up: tests have a language
#include "engine/platform/Files.h"        // up: tests have a data folder of their own
#include "engine/platform/Preferences.h"  // up: stores them before a pause
#include "engine/scene/Lifecycle.h"

namespace engine {
namespace {

struct FrameFunction {
  int order;
  void (*call)();
};
// The registered functions of each phase, in the order in which they run.
std::vector<FrameFunction>& FrameFunctions(FramePhase phase) {
  static std::map<FramePhase, std::vector<FrameFunction>> phases;
  return phases[phase];
}
std::vector<void (*)()>& StartupFunctions(StartupPhase phase) {
  static std::map<StartupPhase, std::vector<void (*)()>> functions;
  return functions[phase];
}

void RunFrameFunctions(FramePhase phase) {
  for (const FrameFunction& function : FrameFunctions(phase)) Guard(NameOf(phase), function.call);
}
void RunStartupFunctions(StartupPhase phase) {
  for (const auto function : StartupFunctions(phase)) Guard("start-up", function);
}

bool paused = false, focused = true, quitting = false;
double accumulator = 0;  // seconds of game time for which no fixed step has run yet

void FixedSteps() {
  // Seconds by which rounding errors may leave the sum of many frames short of a step.
  constexpr double rounding = 1e-6;
  accumulator += double(Time::delta);
  const float frameDelta = Time::delta;
  while (accumulator >= double(Time::fixedStep) - rounding) {
    accumulator -= double(Time::fixedStep);
    Time::delta = Time::fixedStep;
    Time::fixedNow += double(Time::fixedStep);
    Lifecycle::RunStarts();
    Lifecycle::RunPhase(Handler::FixedUpdate);
    RunFrameFunctions(FramePhase::Physics);
    RunFrameFunctions(FramePhase::PhysicsEvents);
    Routines::Step(RoutinePhase::FixedStep);
  }
  Time::delta = frameDelta;
  Time::betweenSteps = float(accumulator / double(Time::fixedStep));
}

}  // namespace

Event<> App::lowMemory;
Event<bool> App::pausing;

AtFrame::AtFrame(FramePhase phase, void (*function)(), int order) {
  auto& all = FrameFunctions(phase);
  const auto later = std::find_if(all.begin(), all.end(), [&](const FrameFunction& f) { return f.order > order; });
  all.insert(later, {order, function});
}
AtStartup::AtStartup(StartupPhase phase, void (*function)()) { StartupFunctions(phase).push_back(function); }

void App::Start() {
  static_assert(CountUpTo<StartupPhase::AfterFirstScene>() == 3, "each startup phase is done here");
  RunStartupFunctions(StartupPhase::Earliest);
  RunStartupFunctions(StartupPhase::BeforeFirstScene);
  if (!firstScene.empty()) Scene::LoadNow(firstScene);
  RunStartupFunctions(StartupPhase::AfterFirstScene);
}

void App::Step(float realSeconds) {
  static_assert(CountUpTo<FramePhase::End>() == 9, "each phase is done here or in FixedSteps");
  static_assert(CountUpTo<RoutinePhase::EndOfFrame>() == 3, "so is each of the routines' phases");
  if (paused) return;
  ++Time::frame;
  Time::frameStart = Time::RealNow();
  Time::unscaledDelta = realSeconds;
  Time::delta = std::min(realSeconds, Time::maxFrameTime) * Time::scale;
  Time::now += double(Time::delta);

  Scene::StepLoads();
  RunPostedWork();
  RunFrameFunctions(FramePhase::Begin);
  FixedSteps();

  Lifecycle::RunStarts();
  RunFrameFunctions(FramePhase::Input);
  Lifecycle::RunPhase(Handler::Update);
  Routines::Step(RoutinePhase::Update);
  RunFrameFunctions(FramePhase::Motion);

  Lifecycle::RunStarts();
  Lifecycle::RunPhase(Handler::LateUpdate);

  RunFrameFunctions(FramePhase::Layout);
  if (!headless) {
    RunFrameFunctions(FramePhase::See);
    RunFrameFunctions(FramePhase::Draw);
  }
  Routines::Step(RoutinePhase::EndOfFrame);
  RunFrameFunctions(FramePhase::End);
  Lifecycle::RunDelayedDestroys();
  Lifecycle::FreeDestroyed();
}

void App::BeginScene() {
  if (!deterministic) return;
  Random::Restart();
  accumulator = 0;
}

RoutineHandle App::Run(Routine routine) { return Routines::Run(nullptr, std::move(routine)); }
RoutineHandle App::Run(std::function<Routine()> function) { return Routines::Run(nullptr, std::move(function)); }

void App::SetPaused(bool on) {
  if (paused == on) return;
  paused = on;
  pausing.Raise(on);
  Lifecycle::CallAll(Handler::Pause, [&](Component& c) { c.OnPause(on); });
  if (on) Preferences::Flush();  // no frame runs to do this later, and the system may kill a paused program
}
void App::SetFocused(bool on) {
  if (focused == on) return;
  focused = on;
  Lifecycle::CallAll(Handler::Focus, [&](Component& c) { c.OnFocus(on); });
}
bool App::Paused() { return paused; }
bool App::Focused() { return focused; }
void App::Quit() { quitting = true; }
bool App::Quitting() { return quitting; }

void App::Shutdown() {
  Lifecycle::CallAll(Handler::Quit, [](Component& c) { c.OnQuit(); });
  Scene::DestroyAll();
  Routines::StopAll();
  ClearPostedWork();
  paused = false;  // so that Step() can still send the last save of a program that was minimised
}

TestApp::TestApp() {
  constexpr int64_t newYear2026 = 639'028'224'000'000'000;  // in ticks of 100 ns
  Time::UseFakeClock(newYear2026);
  Random::Seed(1);
  Files::UseTemporaryFolder();
  Device::EditProfile().language = "English";
  App::headless = App::deterministic = true;
}
TestApp::~TestApp() { App::Shutdown(); }

void TestApp::Step(float seconds) {
  Time::AdvanceFakeClock(double(seconds));
  App::Step(seconds);
}
void TestApp::Run(float seconds, float frameTime) {
  const float rounding = frameTime * 0.01f;  // rounding error that may be left after the last frame
  for (float left = seconds; left > rounding; left -= frameTime) Step(std::min(frameTime, left));
}

}  // namespace engine
