#pragma once
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace engine {

// Where in the frame a part of the engine does its work.
enum class FramePhase {
  Begin,          // before anything of the game
  Physics,        // inside a fixed step, after OnFixedUpdate
  PhysicsEvents,  // triggers and collisions of that step
  Input,          // pointer and key events, before OnUpdate
  Motion,         // tweens and clips, after the routines
  Layout,
  See,  // this and Draw are left out when headless
  Draw,
  End
};

// The running program. Everything happens inside Step, on the main thread: finished scene loads and posted work; the
// fixed steps that are due, each with OnFixedUpdate and physics; input, OnUpdate, routines, motion; OnLateUpdate;
// layout and drawing; at last OnDestroy for what was destroyed meanwhile.
class App {
 public:
  static void Start();  // start-up functions, then the scene named in `firstScene`
  static void Step(float realSeconds);
  static RoutineHandle Run(Routine routine);  // one that belongs to no scene
  static RoutineHandle Run(std::function<Routine()> function);
  static void SetPaused(bool paused);  // while paused no frame runs
  static void SetFocused(bool focused);
  static bool Paused();
  static bool Focused();
  static void Quit();  // at the end of this frame: every OnQuit, then all scenes are destroyed
  static bool Quitting();
  static void Shutdown();  // called by the loop that runs the frames, once Quitting()
  static Event<> lowMemory;
  static Event<bool> pausing;  // before any OnPause

  static inline std::string firstScene = "first";
  static inline bool headless = true;  // no picture: drawing phases are left out
  // The same inputs give the same run: scenes load within a frame, and each restarts chance and the fixed steps.
  static inline bool steady = false;
  static void BeginScene();  // does that, for each new scene
};

// Registers work of a part of the engine, from a static in its source file; lower `order` first.
struct AtFrame {
  AtFrame(FramePhase phase, void (*work)(), int order = 0);
};

// Registers a static function of the game that runs before anything else, before the first scene, or right after it.
enum class Wave { Earliest, BeforeFirstScene, AfterFirstScene };
struct AtStartup {
  AtStartup(Wave wave, void (*function)());
};

// A program for one test: a fake clock, a seed, no window, no scene but an empty one.
class TestApp {
 public:
  TestApp();
  ~TestApp();
  void Step(float seconds = Time::fixedStep);
  void Run(float seconds, float frame = Time::fixedStep);  // as many frames as it takes
};

}  // namespace engine
