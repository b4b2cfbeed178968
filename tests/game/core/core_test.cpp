#include <gtest/gtest.h>

#include "game/core/EventManager.h"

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
    heard += fmt::format("{}{} ", object->name, int(type));
    if (then) std::exchange(then, nullptr)();
  }
};
REGISTER(Ear)

Ear* NewEar(const char* name) { return (new SceneObject(name))->Add<Ear>(); }
std::string Heard() { return std::exchange(heard, ""); }

}  // namespace

TEST(Singleton, IsMadeOnceWhenAskedFor) {
  TestApp app;
  EXPECT_FALSE(EventManager::Available());
  EventManager* bus = EventManager::Instance();
  EXPECT_EQ(bus->object->name, "EventManager (Singleton)");
  EXPECT_EQ(EventManager::Instance(), bus);
  EXPECT_EQ(bus->object->GetScene(), Scene::Kept());
  SceneObject* other = new SceneObject("copy");
  EXPECT_FALSE(other->Add<EventManager>()->Enabled());
  EventManager::Retire();
  EXPECT_EQ(EventManager::Instance(), nullptr);
}

TEST(StrictSingleton, MustBePlaced) {
  TestApp app;
  EXPECT_THROW(Placed::Instance(), std::runtime_error);
  Placed* first = (new SceneObject("first"))->Add<Placed>();
  EXPECT_EQ(Placed::Instance(), first);
  EXPECT_EQ(first->object->GetScene(), Scene::Kept());
  Placed* second = (new SceneObject("second"))->Add<Placed>();
  EXPECT_FALSE(second->Enabled());
  Destroy(first->object);
  EXPECT_FALSE(Placed::Available());
}

TEST(EventManager, DeliversInOrderAndDefersChanges) {
  TestApp app;
  EventManager* bus = EventManager::Instance();
  Ear *a = NewEar("a"), *b = NewEar("b"), *c = NewEar("c");
  bus->AddListener(a), bus->AddListener(b), bus->AddListener(a);
  a->then = [&] { bus->RemoveListener(b), bus->AddListener(c); };
  bus->PropagateEvent(EventType::GarageLoaded);
  EXPECT_EQ(Heard(), "a2 b2 a2 ");  // changes count from the next event on
  bus->PropagateEvent(EventType::GarageLoaded);
  EXPECT_EQ(Heard(), "a2 a2 c2 ");

  bus->AddListener(b, EventType::PlayerDataChanged);
  bus->PropagateEvent(EventType::PlayerDataChanged);
  EXPECT_EQ(Heard(), "b5 ");
  bus->PropagateEvent(EventType::QualitySettingUpdated);
  EXPECT_EQ(Heard(), "a9 a9 c9 b9 ");
  Destroy(a->object);
  bus->PropagateEvent(EventType::LevelLoaded);
  EXPECT_EQ(Heard(), "c4 b4 ");
}
