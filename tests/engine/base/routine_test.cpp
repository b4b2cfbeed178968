#include <gtest/gtest.h>

#include "engine/scene/App.h"
#include "tests/StepUntil.h"

using namespace engine;

namespace {

struct Note {  // logs its own destruction
  std::string& log;
  std::string text;
  ~Note() { log += text; }
};

Routine Inner(std::string* log, bool fail) {
  const Note note{*log, "i"};
  co_await NextFrame();
  if (fail) throw std::runtime_error("inner");
  co_await NextFrame();
}
Routine Outer(std::string* log, bool fail) {
  const Note note{*log, "o"};
  try {
    co_await Inner(log, fail);
  } catch (const std::runtime_error& error) {
    *log += error.what();
  }
  co_await Seconds(1);
  *log += "!";
}

class Owner : public Component {
 public:
  std::vector<int> held = {7};
  Routine Work(std::string* log) {
    co_await NextFrame();
    *log += fmt::format("worked with {} ", held.size());
  }
  MEMBERS(Owner, Component)
};
REGISTER(Owner)

}  // namespace

TEST(Routine, EveryWaitTakesAtLeastOneFrame) {
  TestApp app;
  Owner* owner = (new SceneObject)->Add<Owner>();
  struct Case {
    const char* name;
    std::function<Wait()> wait;
    int frames;  // of 0.25 s
  };
  for (const Case& c : std::vector<Case>{
           {"next frame", [] { return NextFrame(); }, 1},
           {"zero seconds", [] { return Seconds(0); }, 1},
           {"game time", [] { return Seconds(0.2f); }, 2},
           {"real time", [] { return RealSeconds(0.5f); }, 2},
           {"condition that is already true", [] { return Until([] { return true; }); }, 1},
           {"condition that times out", [] { return Until([] { return false; }, 0.75f); }, 3},
       }) {
    const RoutineHandle handle = owner->Run([&]() -> Routine { co_await c.wait(); });
    int frames = 0;
    for (; handle && frames < 10; ++frames) app.Step(0.25f);  // game time only advances by 0.1 s, the longest frame
    EXPECT_EQ(frames, c.frames) << c.name;
  }
}

TEST(Routine, ErrorsReachTheAwaitingRoutine) {
  TestApp app;
  std::string log;
  RoutineHandle handle = App::Run(Outer(&log, true));
  app.Step();
  EXPECT_EQ(log, "iinner");
  app.Run(1.1f);
  EXPECT_EQ(log, "iinner!o");
  EXPECT_FALSE(handle);
}

TEST(Routine, StoppingDestroysTheInnerRoutineFirst) {
  TestApp app;
  std::string log;
  RoutineHandle handle = App::Run(Outer(&log, false));
  app.Step();
  handle.Stop();
  EXPECT_EQ(log, "io");

  SceneObject* object = new SceneObject;
  Routines::Run(object->Add<Owner>(), Outer(&log, false));
  Destroy(object);
  EXPECT_EQ(log, "ioio");
}

TEST(Routine, EndsWhenTheAwaitedObjectIsDestroyed) {
  for (const bool destroyed : {false, true}) {
    TestApp app;
    std::string log;
    Owner *other = (new SceneObject)->Add<Owner>(), *owner = (new SceneObject)->Add<Owner>();
    const RoutineHandle handle = owner->Run([&]() -> Routine {
      co_await other->Work(&log);
      log += "over";
    });
    if (destroyed) Destroy(other->object);
    app.Run(0.1f);
    EXPECT_EQ(log, destroyed ? "" : "worked with 1 over");
    EXPECT_FALSE(handle);
  }
}

TEST(Routine, CanBeStoppedByItsOwnCondition) {
  TestApp app;
  std::string log;
  RoutineHandle handle;
  handle = App::Run([&]() -> Routine {
    co_await Until([&handle, &log, note = std::make_shared<std::string>("kept")] {
      handle.Stop();
      log += *note;
      return true;
    });
    log += "never";
  });
  app.Step();
  app.Step();
  EXPECT_EQ(log, "kept");
}

TEST(Routine, AwaitsTasksAndReceivesTheirErrors) {
  TestApp app;
  std::string log;
  App::Run([&]() -> Routine {
    log += std::to_string(co_await Task<int>::Run([] { return 7; }));
    try {
      co_await Task<int>::Run([]() -> int { throw std::runtime_error("bad"); });
    } catch (const std::exception& error) {
      log += error.what();
    }
  });
  EXPECT_TRUE(StepUntil(app, [&] { return log == "7bad"; })) << log;
}

TEST(Event, HandlersMayChangeOrDestroyIt) {
  TestApp app;
  auto event = std::make_unique<Event<int>>();
  Owner* owner = (new SceneObject)->Add<Owner>();
  std::string log;
  Action<int> last(owner, [&](int n) { log += fmt::format("c{} ", n); });
  event->Add([&](int n) {
    log += fmt::format("a{} ", n);
    event->Remove(last);  // still runs this time
    event->Add([&] { log += "never "; });
    event.reset();
    throw std::runtime_error("on purpose");
  });
  event->Add(last);
  event->Raise(1);
  EXPECT_EQ(log, "a1 c1 ");

  Event<> plain;
  int starts = 0;
  plain.Add(owner, &Component::StopRoutines);
  plain.Add(owner, &Component::StopRoutines);  // equal to the first one, which it replaces
  plain.Add(owner, [&] { ++starts; });
  Destroy(owner);
  plain.Add(owner, [&] { ++starts; });  // as its OnDisable() might do
  plain.Raise();
  EXPECT_EQ(starts, 0);
  EXPECT_TRUE(plain.Empty());
}
