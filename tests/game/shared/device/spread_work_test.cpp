#include <gtest/gtest.h>

#include "engine/platform/Files.h"
#include "game/shared/device/performance/ObjectPoolingManager.h"
#include "game/shared/device/performance/OptimizedUIManager.h"
#include "game/shared/device/performance/PerformanceOptimizationManager.h"
#include "game/shared/save/QvPrefs.h"
#include "tests/StepUntil.h"
#include "tests/WriteBlocker.h"

namespace {

using Queue = PerformanceOptimizationManager;

struct SpreadWork : testing::Test {
  TestApp app;
  std::string order;
  std::function<void()> Note(char letter) {
    return [this, letter] { order += letter; };
  }
};

struct EventNotes : Tandrel::IEventNotifiable {
  std::vector<Tandrel::EventType> heard;
  void OnEventHappend(Tandrel::EventType type) override { heard.push_back(type); }
};

struct FollowsItsPool : Component, Qv::Utils::IPoolable {
  int got = 0, returned = 0;
  void OnPoolGet() override { ++got; }
  void OnPoolReturn() override { ++returned; }
  MEMBERS(FollowsItsPool, Component)
};
REGISTER(FollowsItsPool)

struct ClosesOthers : Component {
  std::vector<Ref<SceneObject>> others;
  void OnDisable() override {
    for (const auto& other : others) OptimizedUIManager::Instance()->OptimizedSetActive(other.Get(), false);
  }
  MEMBERS(ClosesOthers, Component)
};
REGISTER(ClosesOthers)

int CountOn(const std::vector<Ref<SceneObject>>& objects) {
  return int(std::count_if(objects.begin(), objects.end(), [](const auto& o) { return o->ActiveSelf(); }));
}

TEST_F(SpreadWork, RunsOneActionPerFrameDespiteErrors) {
  Queue* queue = Queue::Instance();
  app.Step();
  queue->EnqueueMainThreadAction(Note('a'));
  std::thread([&] {
    queue->EnqueueMainThreadAction([] { throw std::runtime_error("on purpose"); });
    queue->EnqueueMainThreadAction(nullptr);
    queue->EnqueueMainThreadAction([this] { order += OnMainThread() ? 'm' : 'w'; });
  }).join();
  std::vector<std::string> frames;
  for (int i = 0; i < 4; ++i) {
    app.Step();
    frames.push_back(order);
  }
  EXPECT_EQ(frames, (std::vector<std::string>{"a", "a", "a", "am"}));
}

TEST_F(SpreadWork, SendsOneEventPerFrame) {
  EventNotes notes;
  Tandrel::EventManager::Instance()->AddListener(&notes);
  const std::vector<Tandrel::EventType> events = {Tandrel::EventType::CarLoaded, Tandrel::EventType::GarageLoaded};
  Queue::Instance()->BatchEvents(events);
  EXPECT_EQ(notes.heard.size(), 1u);
  app.Step();
  EXPECT_EQ(notes.heard, events);
  Tandrel::EventManager::Instance()->RemoveListener(&notes);
}

TEST_F(SpreadWork, CachesFailedLookups) {
  Queue* queue = Queue::Instance();
  EXPECT_EQ(queue->GetCachedSceneObject("Late"), nullptr);
  EXPECT_EQ(queue->GetCachedSingleton<FollowsItsPool>(), nullptr);
  SceneObject* late = new SceneObject("Late");
  late->Add<FollowsItsPool>();
  EXPECT_EQ(queue->GetCachedSceneObject("Late"), nullptr);
  queue->ClearCache();
  EXPECT_EQ(queue->GetCachedSceneObject("Late"), late);
  EXPECT_EQ(queue->GetCachedSingleton<FollowsItsPool>(), late->Get<FollowsItsPool>());
}

TEST_F(SpreadWork, SavesInTheBackgroundAndReportsTheResult) {
  const auto save = [&](int value) {
    const Task<bool> stored = Queue::Instance()->SaveDataAsync("Best", std::vector<int>{value});
    EXPECT_TRUE(StepUntil(app, [&] { return stored.Done(); }));
    return stored.Value();
  };
  EXPECT_TRUE(save(3));
  EXPECT_EQ(QvPrefs::GetString("Async_Best"), "[3]");
  const WriteBlocker blocker(Files::DataFolder() / "preferences.json");
  EXPECT_FALSE(save(4));
}

TEST_F(SpreadWork, DeactivatesMoreObjectsInShortFrames) {
  const struct {
    float frame;               // seconds
    std::vector<int> stillOn;  // after the call, and after each frame
  } cases[] = {{0.01f, {4, 2, 0}}, {0.02f, {5, 4, 3, 2, 1, 0}}};
  for (const auto& c : cases) {
    app.Step(c.frame);
    ClosesOthers* first = (new SceneObject)->Add<ClosesOthers>();
    for (int i = 0; i < 5; ++i) first->others.push_back(new SceneObject);
    OptimizedUIManager::Instance()->OptimizedSetActive(first->object, false);
    std::vector<int> stillOn = {CountOn(first->others)};
    for (; stillOn.size() < c.stillOn.size(); stillOn.push_back(CountOn(first->others))) app.Step(c.frame);
    EXPECT_EQ(stillOn, c.stillOn) << c.frame;
  }
}

TEST_F(SpreadWork, TheLastRequestForAnObjectCounts) {
  OptimizedUIManager* manager = OptimizedUIManager::Instance();
  const Ref<SceneObject> popup = new SceneObject("Popup"), gone = new SceneObject;
  manager->OptimizedSetActive(popup.Get(), false, 0.1f);
  manager->OptimizedSetActive(gone.Get(), false, 0.1f);
  Destroy(gone.Get());
  manager->OptimizedSetActive(popup.Get(), true, 0.05f);
  app.Run(0.3f);
  EXPECT_TRUE(popup->ActiveSelf());
  manager->OptimizedSetActive(popup.Get(), false, 0.1f);
  manager->OptimizedSetActive(popup.Get(), true);
  app.Run(0.3f);
  EXPECT_TRUE(popup->ActiveSelf());
}

TEST_F(SpreadWork, SpreadsManyOperationsOverSeveralFrames) {
  OptimizedUIManager* manager = OptimizedUIManager::Instance();
  manager->BatchUIOperations({Note('a'), nullptr, Note('b')});
  EXPECT_EQ(order, "ab");
  manager->BatchUIOperations({Note('1'), [] { throw std::runtime_error("on purpose"); }, Note('3'), Note('4')});
  EXPECT_EQ(order, "ab1");
  app.Run(0.1f);
  EXPECT_EQ(order, "ab134");

  std::vector<SceneObject*> parts;
  for (int i = 0; i < 4; ++i) parts.push_back(new SceneObject);
  parts[1]->SetActive(false);
  manager->BatchSetActive(false, parts);
  EXPECT_EQ(CountOn({parts.begin(), parts.end()}), 1) << "inactive objects are skipped";
  app.Step();
  EXPECT_EQ(CountOn({parts.begin(), parts.end()}), 0);
}

struct Pools : SpreadWork {
  ObjectPoolingManager* pools = ObjectPoolingManager::Instance();
  ObjectPoolingManager::PoolConfig config{"Spark", new SceneObject("Original"), 2, 3};
  void SetUp() override {
    config.object->Add<FollowsItsPool>();
    pools->CreatePool(config);
  }
  SceneObject* Get(SceneObject* parent = nullptr) { return pools->Get("Spark", {1, 2, 3}, quat(1, 0, 0, 0), parent); }
};

TEST_F(Pools, LimitsAndReusesItsObjects) {
  SceneObject* stage = new SceneObject("Stage");
  SceneObject* first = Get(stage);
  EXPECT_EQ(first->name, "Spark_0");
  EXPECT_EQ(first->Parent(), stage);
  EXPECT_EQ(first->transform->WorldPosition(), vec3(1, 2, 3));
  Get();
  SceneObject* third = Get();
  EXPECT_EQ(Get(), nullptr) << "three at most";
  pools->Return(third);
  pools->Return(third);
  EXPECT_EQ(pools->GetAvailableCount("Spark"), 1) << "a second return changes nothing";
  EXPECT_FALSE(third->ActiveSelf());
  EXPECT_EQ(third->transform->Position(), vec3(0));
  EXPECT_EQ(third->Get<FollowsItsPool>()->got + third->Get<FollowsItsPool>()->returned, 2);
  pools->ReturnDelayed(first, 0.1f);
  app.Run(0.2f);
  EXPECT_EQ(pools->GetAvailableCount("Spark"), 2);
}

TEST_F(Pools, ReplacesDestroyedObjects) {
  SceneObject* scene = new SceneObject("Scene");
  const Ref<SceneObject> lost = Get(scene);
  for (int i = 0; i < 2; ++i) Get(scene);
  Destroy(scene);
  pools->Return(lost.Get());
  EXPECT_EQ(pools->GetTotalCount("Spark"), 0);
  EXPECT_NE(Get(), nullptr);
  pools->WarmPool("Spark", 10);
  EXPECT_EQ(pools->GetTotalCount("Spark"), 3);
  pools->ClearPool("Spark");
  EXPECT_EQ(pools->GetTotalCount("Spark"), 0);
  EXPECT_EQ(pools->GetTotalCount("Unknown"), 0);
  EXPECT_EQ(pools->Get("Unknown", vec3(0), quat(1, 0, 0, 0)), nullptr);
}

}  // namespace
