#pragma once
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace engine {

// The phases of a frame in which parts of the engine do their work, in this order.
enum class FramePhase {
  Begin,          // before fixed steps, input and updates
  Physics,        // inside a fixed step, after OnFixedUpdate
  PhysicsEvents,  // triggers and collisions of that step
  Input,          // pointer and key events, before OnUpdate
  Motion,         // tweens and animations, after the routines (coroutines)
  Layout,
  See,  // the UI collects what Draw will show; skipped when headless, like Draw
  Draw,
  End
};

// The running program. Each frame is a call of Step() on the main thread, which does the following:
//
//   1. continue loading scenes, and run posted work
//   2. run the fixed steps that are due, each with OnFixedUpdate and physics
//   3. input, OnUpdate, routines, tweens and animations
//   4. OnLateUpdate
//   5. layout and drawing
//   6. OnDisable and OnDestroy of everything that was destroyed in this frame
class App {
 public:
  static void Start();  // runs the start-up functions and loads `firstScene`
  static void Step(float realSeconds);
  static RoutineHandle Run(Routine routine);  // for routines that don't belong to a component
  static RoutineHandle Run(std::function<Routine()> function);
  static void SetPaused(bool paused);  // while paused, Step() does nothing
  static void SetFocused(bool focused);
  static bool Paused();
  static bool Focused();
  static void Quit();  // ends the program after this frame
  static bool Quitting();
  static void Shutdown();  // calls every OnQuit, then destroys all scenes; call it after the last frame
  static Event<> lowMemory;
  static Event<bool> pausing;  // with the new state, before any OnPause

  static inline std::string firstScene = "first";
  static inline bool headless = true;  // no window: drawing phases are skipped
  // Makes runs reproducible: scenes load within one frame, and each resets the random numbers and the fixed-step timer.
  static inline bool deterministic = false;
  static void BeginScene();  // called for each new scene, see `deterministic`
};

// Registers a function that runs in a phase of every frame. Define it as a static in a source file. A lower `order`
// runs first.
struct AtFrame {
  AtFrame(FramePhase phase, void (*function)(), int order = 0);
};

// Registers a function that runs once, in a phase of App::Start(). Define it as a static in a source file.
enum class StartupPhase { Earliest, BeforeFirstScene, AfterFirstScene };
struct AtStartup {
  AtStartup(StartupPhase phase, void (*function)());
};

// Runs the engine for one test: with a fake clock, a fixed random seed, no window and an empty scene.
class TestApp {
 public:
  TestApp();
  ~TestApp();
  void Step(float seconds = Time::fixedStep);
  void Run(float seconds, float frameTime = Time::fixedStep);  // steps frames until `seconds` have passed
};

}  // namespace engine
