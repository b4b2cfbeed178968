#include <gtest/gtest.h>

#include "engine/assets/Content.h"
#include "engine/platform/Input.h"
#include "engine/scene/App.h"
#include "tests/StepUntil.h"

using namespace engine;

namespace one {
class Twin : public Component {
 public:
  MEMBERS(Twin, Component)
};
REGISTER(Twin)
}  // namespace one
namespace two {
class Twin : public Component {
 public:
  MEMBERS(Twin, Component)
};
REGISTER(Twin)
}  // namespace two

namespace {

std::string calls;  // what was called, in order
void LogCall(const Component& c, std::string_view what) { calls += fmt::format("{}.{} ", c.object->name, what); }

class Teller : public Component {
 public:
  Ref<Teller> other;
  std::vector<Ref<SceneObject>> all;
  OrderedMap<std::string, Ref<SceneObject>> named;
  int number = 0;
  bool fails = false;
  Event<> event;
  MEMBERS(Teller, Component, other, all, named, number, fails, Bump)

  void Bump(int by) { number += by; }
  void OnCreate() override { LogCall(*this, "create"); }
  void OnEnable() override {
    LogCall(*this, "enable");
    if (fails) throw std::runtime_error("on purpose");
  }
  void OnStart() override { LogCall(*this, "start"); }
  void OnUpdate() override { LogCall(*this, "update"); }
  void OnDisable() override { LogCall(*this, "disable"); }
  void OnDestroy() override { LogCall(*this, "destroy"); }
};
REGISTER(Teller)

class Late : public Teller {  // its OnUpdate replaces that of the base class
 public:
  static constexpr int order = 100;
  MEMBERS(Late, Teller)
  void OnUpdate() override { LogCall(*this, "late"); }
};
REGISTER(Late)

class Slow : public Component {  // to create and to destroy
 public:
  MEMBERS(Slow, Component)
  void OnCreate() override { Time::AdvanceFakeClock(0.02); }
  void OnDestroy() override {
    Time::AdvanceFakeClock(0.003);
    LogCall(*this, "gone");
  }
};
REGISTER(Slow)

class Presser : public Component {
 public:
  Operation press;
  MEMBERS(Presser, Component, press)
};
REGISTER(Presser)

class Leaver : public Component {  // creates new objects while it is destroyed
 public:
  MEMBERS(Leaver, Component)
  void OnDestroy() override {
    object->Add<Teller>();
    (new SceneObject("child", object))->Add<Teller>();
    (new SceneObject("root"))->Add<Teller>();
  }
};
REGISTER(Leaver)

std::string TakeCalls() { return std::exchange(calls, ""); }

}  // namespace

TEST(Lifecycle, HandlersAreCalledInOrder) {
  TestApp app;
  SceneObject* first = new SceneObject("a");
  Teller* a = first->Add<Teller>();
  EXPECT_EQ(TakeCalls(), "a.create a.enable ");
  (new SceneObject("b"))->Add<Late>();
  (new SceneObject("c"))->Add<Teller>();
  TakeCalls();
  app.Step();
  EXPECT_EQ(TakeCalls(), "a.start c.start b.start a.update c.update b.late ");

  a->SetEnabled(false);
  a->SetEnabled(true);
  app.Step();
  EXPECT_EQ(TakeCalls(), "a.disable a.enable a.update c.update b.late ");

  const Ref<Teller> kept = a;
  Destroy(first);
  EXPECT_FALSE(kept);
  EXPECT_EQ(kept->number, 0);  // OnDisable and OnDestroy may still use it
  EXPECT_EQ(FindAll<Teller>().size(), 2u);
  app.Step();
  EXPECT_EQ(TakeCalls(), "c.update b.late a.disable a.destroy ");
  EXPECT_THROW(kept->number = 1, std::runtime_error);
}

TEST(Lifecycle, ObjectsCreatedByAKeyDoNotSeeThatKey) {
  TestApp app;
  Input::back.Add([] { (new SceneObject("w"))->Add<Teller>(); });
  Input::SetKey("Escape", true);
  app.Step();
  EXPECT_EQ(TakeCalls(), "w.create w.enable w.start ");
  app.Step();
  EXPECT_EQ(TakeCalls(), "w.update ");
}

TEST(Lifecycle, InactiveObjectsRunNoUpdatesOrRoutines) {
  TestApp app;
  SceneObject* parent = new SceneObject("p");
  parent->SetActive(false);
  SceneObject* child = new SceneObject("c", parent);
  Teller* teller = child->Add<Teller>();
  app.Step();
  EXPECT_EQ(TakeCalls(), "");
  EXPECT_EQ(Find<Teller>(), nullptr);
  EXPECT_EQ(Find<Teller>(Inactive::Include), teller);
  EXPECT_FALSE(teller->Run([]() -> Routine { co_await NextFrame(); }));

  parent->SetActive(true);
  int steps = 0;
  teller->Run([&]() -> Routine {
    for (;; ++steps) co_await NextFrame();
  });
  app.Step();
  app.Step();
  EXPECT_EQ(steps, 2);
  teller->SetEnabled(false);  // stops its updates, not its routines
  app.Step();
  EXPECT_EQ(steps, 3);
  child->SetActive(false);
  child->SetActive(true);
  app.Step();
  EXPECT_EQ(steps, 3);
  EXPECT_EQ(TakeCalls(), "c.create c.enable c.start c.update c.update c.disable ");
}

namespace {

struct Listener : Component {
  Event<int>* event = nullptr;
  int sum = 0;
  void OnEnable() override {
    if (event) Subscribe(*event, &Listener::Count);
  }
  void Count(int by) { sum += by; }
  MEMBERS(Listener, Component)
};
REGISTER(Listener)

}  // namespace

TEST(Lifecycle, ComponentsReceiveEventsOnlyWhileEnabled) {
  TestApp app;
  auto event = std::make_unique<Event<int>>();
  Listener* listener = (new SceneObject)->Add<Listener>();
  listener->event = event.get();
  for (int i = 0; i < 3; ++i) {
    listener->object->SetActive(false);
    event->Raise(100);
    listener->object->SetActive(true);
    event->Raise(1);
  }
  EXPECT_EQ(listener->sum, 3);
  event.reset();  // the event may be destroyed first
  listener->object->SetActive(false);
}

TEST(Lifecycle, AnErrorInOneHandlerDoesNotStopOthers) {
  TestApp app;
  SceneObject* object = new SceneObject("x");
  object->Add<Teller>()->fails = true;
  TakeCalls();
  object->SetActive(false);
  object->SetActive(true);
  app.Step();
  EXPECT_EQ(TakeCalls(), "x.disable x.enable x.start x.update ");
}

// The last save is sent in the frames after Shutdown().
TEST(Lifecycle, FramesRunAfterShutdownEvenIfMinimised) {
  TestApp app;
  App::SetPaused(true);
  App::Shutdown();
  const auto before = Time::frame;
  app.Step();
  EXPECT_GT(Time::frame, before);
}

TEST(Scene, WaitsForActivationAndReplacesTheOldScene) {
  TestApp app;
  (new SceneObject("old"))->Add<Teller>();
  (new SceneObject("kept"))->Add<Teller>()->object->KeepAcrossScenes();
  TakeCalls();
  Scene::loaded.Add([](const Scene* scene) { calls += scene->name + " "; });
  const auto load = Scene::Load("garageV2_lightBake", false, true);
  app.Run(0.1f);
  EXPECT_EQ(load->Progress(), 0.9f);
  TakeCalls();
  load->Activate();
  app.Step();
  EXPECT_TRUE(load->Done());
  EXPECT_EQ(TakeCalls(), "old.disable old.destroy garageV2_lightBake kept.update ");
  Scene::Unload(Scene::Named("garageV2_lightBake"));
  app.Step();
  EXPECT_TRUE(Scene::All().empty());
  const auto missing = Scene::Load("nowhere");
  app.Step();
  EXPECT_TRUE(missing->Failed());
}

TEST(Scene, UnloadsOverSeveralFrames) {
  TestApp app;
  App::deterministic = false;
  constexpr int count = 9;
  for (int i = 0; i < count; ++i) (new SceneObject(std::to_string(i)))->Add<Slow>();
  const Ref<SceneObject> first = Scene::Active()->Roots().front();
  const Task<> unloaded = Scene::Unload(Scene::Active());
  app.Step();
  EXPECT_FALSE(unloaded.Done());
  EXPECT_FALSE(first) << "references to its objects should be null at once";
  app.Run(0.5f);
  EXPECT_TRUE(unloaded.Done());
  EXPECT_EQ(TakeCalls(), "0.gone 1.gone 2.gone 3.gone 4.gone 5.gone 6.gone 7.gone 8.gone ");
}

// The player may open the other game while the city is still loading.
TEST(Scene, ReplacesAnotherOnlyOnceThatIsComplete) {
  TestApp app;
  App::deterministic = false;
  const int mounted =
      Content::Mount({{"scenes/city.json",
                       R"({"objects": [{"name": "a", "with": {"Slow": {}}}, {"name": "b", "with": {"Slow": {}}}]})"},
                      {"scenes/menu.json", R"({"objects": []})"}});
  const auto city = Scene::Load("city", true);
  ASSERT_TRUE(StepUntil(app, [] { return Scene::Named("city"); }));
  EXPECT_FALSE(city->Done());
  Scene::Load("menu");
  EXPECT_TRUE(StepUntil(app, [] { return !Scene::AnyLoading(); }));
  EXPECT_EQ(TakeCalls(), "a.gone b.gone ");
  EXPECT_EQ(Scene::All().size(), 1u);
  Content::Unmount(mounted);
}

TEST(Scene, UnloadingRemovesObjectsCreatedInOnDestroy) {
  TestApp app;
  SceneObject* object = new SceneObject("leaver");
  object->Add<Leaver>();
  Destroy(object);
  object->Add<Teller>();  // code may go on after it has destroyed its own object
  app.Step();
  const auto left = FindAll<Teller>(Inactive::Include);
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0]->object->name, "root");

  (new SceneObject("leaver"))->Add<Leaver>();
  Scene::Unload(Scene::Active());
  app.Step();
  EXPECT_TRUE(FindAll<Teller>(Inactive::Include).empty());
}

TEST(Template, CopiesReferToTheirOwnParts) {
  TestApp app;
  std::vector<std::string> errors;
  SceneObject* templateRoot = Template::FromJson(ParseJson(R"({
    "name": "Root", "with": {"Teller": {"other": "Inner/Leaf", "all": "Inner/*", "named": {"off": "Inner/Off"}}}, "number": 5,
    "children": [{"name": "Inner", "position": [1, 2, 3], "children": [
      {"name": "Leaf", "tag": "leaf", "with": {"Late": {"other": "Root"}}}, {"name": "Off", "active": false}]}]})"),
                                                 "test", errors);
  EXPECT_EQ(errors, std::vector<std::string>());
  EXPECT_EQ(TakeCalls(), "");
  EXPECT_EQ(FindByTag("leaf"), nullptr);

  Teller* copy = Copy(templateRoot->Get<Teller>());
  EXPECT_EQ(TakeCalls(), "Root.create Leaf.create Root.enable Leaf.enable ");
  EXPECT_EQ(copy->number, 5);
  EXPECT_EQ(copy->other, FindByTag("leaf")->Get<Late>());
  EXPECT_EQ(copy->other->other, copy);
  ASSERT_EQ(copy->all.size(), 2u);
  EXPECT_FALSE(copy->all[1]->Active());
  EXPECT_EQ(copy->named["off"], copy->all[1]);
  EXPECT_EQ(copy->other->transform->WorldPosition(), vec3(1, 2, 3));
  EXPECT_EQ(Copy(copy->object, copy->object)->Children().size(), 1u) << "a copy can be a child of its original";
}

TEST(Template, ChildrenMayHaveTheSameName) {
  TestApp app;
  std::vector<std::string> errors;
  const SceneObject* row = Template::FromJson(
      ParseJson(R"({"children": [{"name": "Star", "tag": "a"}, {"name": "Star", "tag": "b"}]})"), "row", errors);
  ASSERT_EQ(row->Children().size(), 2u);
  EXPECT_EQ(row->Children()[0]->tag + row->Children()[1]->tag, "ab");
}

TEST(Type, IsFoundByItsShortNameIfThatIsUnique) {
  TestApp app;
  std::string logged;
  const int hook = AddLogHook([&](LogLevel, const std::string& text, const std::string&) { logged += text; });
  EXPECT_EQ(Type::Named("Late"), &Late::StaticType());
  EXPECT_EQ(logged, "");
  EXPECT_EQ(Type::Named("Twin"), nullptr);
  EXPECT_NE(logged.find("one::Twin or two::Twin"), std::string::npos) << logged;
  EXPECT_EQ(Type::Named("two::Twin"), &two::Twin::StaticType());
  RemoveLogHook(hook);
}

TEST(Operation, CallsTheComponentInItsOwnCopy) {
  TestApp app;
  std::vector<std::string> errors;
  const SceneObject* templateRoot = Template::FromJson(ParseJson(R"j({"name": "R", "with": {"Teller": {}},
    "children": [{"name": "Button", "with": {"Presser": {"press": "Teller.Bump(4)"}}}]})j"),
                                                       "test", errors);
  EXPECT_EQ(errors, std::vector<std::string>());
  Teller* one = CopyObject(templateRoot)->Get<Teller>();
  Teller* two = CopyObject(templateRoot)->Get<Teller>();
  two->object->GetInChildren<Presser>()->press();
  EXPECT_EQ(one->number, 0);
  EXPECT_EQ(two->number, 4);
  EXPECT_THROW(CallMember(*one, "Jump"), std::runtime_error);
}

TEST(Transform, MovesAndRotatesItsChildren) {
  TestApp app;
  SceneObject* parent = new SceneObject("p");
  SceneObject* child = new SceneObject("c", parent);
  child->transform->SetPosition({0, 0, 2});
  parent->transform->SetAngles({0, 90, 0});
  EXPECT_NEAR(child->transform->WorldPosition().x, 2, 1e-5f);  // turned to the right
  parent->transform->SetAngles({90, 0, 0});
  EXPECT_NEAR(child->transform->WorldPosition().y, -2, 1e-5f);  // looks down
  const vec3 before = child->transform->WorldPosition();
  child->SetParent(nullptr);
  EXPECT_NEAR(glm::distance(child->transform->WorldPosition(), before), 0, 1e-5f);
  for (const vec3 angles : {vec3(10, 200, 30), vec3(350, 5, 180), vec3(90, 40, 0)}) {
    const vec3 back = ToEuler(FromEuler(angles));
    EXPECT_NEAR(glm::distance(FromEuler(back) * vec3(1, 2, 3), FromEuler(angles) * vec3(1, 2, 3)), 0, 1e-4f);
  }
}
