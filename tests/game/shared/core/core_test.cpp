#include <gtest/gtest.h>

#include "game/shared/core/DDOL.h"
#include "game/shared/core/EventManager.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/MainThreadDispatcher.h"
#include "game/shared/core/utilities/NativeCallbackManager.h"

using Tandrel::EventManager;
using Tandrel::EventType;

namespace {

class Placed : public StrictSingleton<Placed> {
 public:
  MEMBERS(Placed, Component, autoFlagDDOL)
};
REGISTER(Placed)

std::string heard;

class Ear : public Component, public Tandrel::IEventNotifiable {
 public:
  std::function<void()> then;
  MEMBERS(Ear, Component)
  void OnEventHappend(EventType type) override {
    heard += fmt::format("{}:{} ", object->name, NameOf(type));
    if (then) std::exchange(then, nullptr)();
  }
};
REGISTER(Ear)

Ear* NewEar(const char* name) { return (new SceneObject(name))->Add<Ear>(); }
std::string Heard() { return std::exchange(heard, ""); }

}  // namespace

TEST(Singleton, IsCreatedOnceOnDemand) {
  TestApp app;
  EXPECT_FALSE(EventManager::Available());
  EventManager* bus = EventManager::Instance();
  EXPECT_EQ(bus->object->name, "Tandrel.EventManager (Singleton)");
  EXPECT_EQ(EventManager::Instance(), bus);
  EXPECT_EQ(bus->object->GetScene(), Scene::Persistent());
  SceneObject* other = new SceneObject("copy");
  EXPECT_FALSE(other->Add<EventManager>()->Enabled());
  EventManager::Retire();
  EXPECT_EQ(EventManager::Instance(), nullptr);
}

TEST(StrictSingleton, MustAlreadyExist) {
  TestApp app;
  EXPECT_THROW(Placed::Instance(), std::runtime_error);
  Placed* first = (new SceneObject("first"))->Add<Placed>();
  EXPECT_EQ(Placed::Instance(), first);
  EXPECT_EQ(first->object->GetScene(), Scene::Persistent());
  Placed* second = (new SceneObject("second"))->Add<Placed>();
  EXPECT_FALSE(second->Enabled());
  Destroy(first->object);
  EXPECT_FALSE(Placed::Available());
}

TEST(AbstractSingleton, IsInitialisedBeforeAnyThreadGetsIt) {
  struct Slow : StandardModules::Scripts::AbstractSingleton<Slow> {
    std::atomic<int> made = 0;
    void init() override {
      std::this_thread::sleep_for(std::chrono::milliseconds(20));
      ++Instance()->made;
    }
  };
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) threads.emplace_back([] { EXPECT_EQ(Slow::Instance()->made, 1); });
}

TEST(EventManager, DeliversInOrderAndDefersChanges) {
  TestApp app;
  EventManager* bus = EventManager::Instance();
  Ear *a = NewEar("a"), *b = NewEar("b"), *c = NewEar("c");
  bus->AddListener(a);
  bus->AddListener(b);
  bus->AddListener(a);
  a->then = [&] {
    bus->RemoveListener(b);
    bus->AddListener(c);
  };
  bus->PropagateEvent(EventType::GarageLoaded);
  EXPECT_EQ(Heard(), "a:GarageLoaded b:GarageLoaded a:GarageLoaded ");  // changes take effect with the next event
  bus->PropagateEvent(EventType::GarageLoaded);
  EXPECT_EQ(Heard(), "a:GarageLoaded a:GarageLoaded c:GarageLoaded ");

  for (int i = 0; i < 2; ++i) bus->AddListener(b, EventType::PlayerDataChanged);
  bus->PropagateEvent(EventType::PlayerDataChanged);
  EXPECT_EQ(Heard(), "b:PlayerDataChanged ");
  bus->PropagateEvent(EventType::QualitySettingUpdated);
  EXPECT_EQ(Heard(),
            "a:QualitySettingUpdated a:QualitySettingUpdated c:QualitySettingUpdated b:QualitySettingUpdated ");
  Destroy(a->object);
  bus->PropagateEvent(EventType::LevelLoaded);
  EXPECT_EQ(Heard(), "c:LevelLoaded b:LevelLoaded ");
}

TEST(EventManager, AcceptsListenersThatAreNotComponents) {
  struct Plain : Tandrel::IEventNotifiable {
    std::function<void()> then;
    void OnEventHappend(EventType type) override {
      heard += fmt::format("plain:{} ", NameOf(type));
      if (then) then();
    }
  };
  TestApp app;
  EventManager* bus = EventManager::Instance();
  Plain first;
  auto second = std::make_unique<Plain>();
  for (Plain* plain : {&first, second.get()}) bus->AddListener(plain);
  first.then = [&] {
    bus->RemoveListener(second.get());
    second.reset();
  };
  bus->PropagateEvent(EventType::CarLoaded);
  EXPECT_EQ(Heard(), "plain:CarLoaded ");
  EXPECT_THROW(Ref<Tandrel::IEventNotifiable>{&first}, std::runtime_error);
}

TEST(MainThreadDispatcher, RunsAllActionsInOrderDespiteErrors) {
  TestApp app;
  std::string ran;
  std::thread([&] {
    MainThreadDispatcher::Enqueue([&] {
      ran += "a";
      MainThreadDispatcher::Enqueue([&] { ran += "later"; });
    });
    MainThreadDispatcher::Enqueue([] { throw std::runtime_error("spilled"); });
    MainThreadDispatcher::Enqueue([&] { ran += "b"; });
    MainThreadDispatcher::Enqueue([&] { ran += "atlast"; }, 0.1f);
    MainThreadDispatcher::Enqueue(nullptr);
  }).join();
  EXPECT_EQ(ran, "");
  app.Step();
  EXPECT_EQ(ran, "ab");
  app.Step();
  EXPECT_EQ(ran, "ablater");
  app.Run(0.2f);
  EXPECT_EQ(ran, "ablateratlast");
}

TEST(ExtensionMethods, CountdownsAreFormatted) {
  using namespace StandardModule::ExtensionMethods;
  const struct {
    double minutes;
    const char* language;
    CountdownStyle style;
    const char* shown;
  } cases[] = {
      {53 * 60, "EN", {}, "2d 05h"}, {53 * 60, "EN", {.showDaysAsHours = true}, "53h 00m"},
      {53 * 60, "DE", {}, "2t 05h"}, {29 * 60, "EN", {.minDays = 1}, "29h 00m"},
      {187, "FR", {}, "3h 07m"},     {0.75, "EN", {}, "0m 45s"},
      {-5, "EN", {}, "0m 00s"},      {-5, "EN", {.allowNegatives = true}, "-5m 00s"},
  };
  for (const auto& c : cases) EXPECT_EQ(ToCustomString(TimeSpan::Minutes(c.minutes), c.language, c.style), c.shown);
}

TEST(ExtensionMethods, TheNextWeekdayIsNeverToday) {
  const DateTime wednesday = DateTime(2026, 1, 7) + TimeSpan::Hours(15);
  for (const auto& [weekday, date] : {std::pair(5, 9), {3, 14}, {1, 12}, {0, 11}})
    EXPECT_EQ(StandardModule::ExtensionMethods::Next(wednesday, weekday), DateTime(2026, 1, date)) << weekday;
}

TEST(ExtensionMethods, TheSameSeedGivesTheSameNumber) {
  using namespace StandardModule::ExtensionMethods;
  std::set<int> drawn;
  for (const char* seed : {"Ada", "Bo", "Cem", "Dee", "Eli", "Fay"}) {
    drawn.insert(Range(0, 1000, {seed, "7"}));
    EXPECT_EQ(Range(0, 1000, {seed, "7"}), Range(0, 1000, {seed, "7"}));
  }
  EXPECT_GT(drawn.size(), 4u);
  EXPECT_EQ(Hash({7}), Hash({7}));
  EXPECT_THROW(Hash({}), std::invalid_argument);
  drawn.clear();
  for (int i = 0; i < 20; ++i) drawn.insert(Range(0, 1000));
  EXPECT_GT(drawn.size(), 10u);
}

TEST(ExtensionMethods, ArraysAreReadCompletelyOrRejected) {
  using StandardModule::ExtensionMethods::GetJsonArray;
  EXPECT_EQ(GetJsonArray<int>("[1,2,3]"), (std::vector<int>{1, 2, 3}));
  for (const char* text : {"", " [1]", "{}"}) EXPECT_THROW(GetJsonArray<int>(text), std::invalid_argument) << text;
}

TEST(NativeCallbackManager, NeverReusesAnId) {
  using Assets::Scripts::Native::NativeCallbackManager;
  TestApp app;
  const auto add = [] { return NativeCallbackManager::RegisterCallbackFunction([] {}); };
  EXPECT_EQ(add(), "1");
  EXPECT_EQ(add(), "2");
  NativeCallbackManager::UnregistserCallbackId("2");
  EXPECT_EQ(add(), "3");
}

TEST(DDOL, OnlyTheFirstObjectWithATagIsKept) {
  TestApp app;
  const auto place = [&](const char* tag, bool tagged) {
    const Ref<SceneObject> object = new SceneObject("music");
    if (tagged) object->tag = tag;
    object->Add<DDOL>()->uniqueTagForThisDDOL = tag;
    app.Step();
    return object;
  };
  const auto first = place("Music", true), second = place("Music", true), untagged = place("Other", false);
  EXPECT_EQ(first->GetScene(), Scene::Persistent());
  EXPECT_FALSE(second);
  EXPECT_NE(untagged->GetScene(), Scene::Persistent());
}
