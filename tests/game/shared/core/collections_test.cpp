#include <gtest/gtest.h>

#include "game/shared/core/LRUCache.h"
#include "game/shared/core/ObservableDictionary.h"

TEST(LRUCache, DropsTheLeastRecentlyUsedEntry) {
  standardmodules::Utils::LRUCache<std::string, std::shared_ptr<int>> cache(2);
  const auto holds = [&](const char* key) {
    std::shared_ptr<int> value;
    return cache.TryGet(key, value) && value;
  };
  cache.Set("a", std::make_shared<int>(1));
  cache.Set("b", std::make_shared<int>(2));
  EXPECT_TRUE(holds("a"));
  cache.Set("c", std::make_shared<int>(3));
  EXPECT_FALSE(holds("b")) << "a was read more recently";
  cache.Set("a", std::make_shared<int>(4));
  cache.Set("d", std::make_shared<int>(5));
  EXPECT_FALSE(holds("c")) << "a was written more recently";
  cache.Set("a", nullptr);
  EXPECT_TRUE(holds("a")) << "setting null changes nothing";
  EXPECT_TRUE(cache.Remove("a"));
  EXPECT_FALSE(cache.Remove("a"));
  cache.Set("e", std::make_shared<int>(6));
  EXPECT_TRUE(holds("d")) << "there was room";
}

TEST(ObservableDictionary, ReportsChangesButDoesNotInsertNewKeys) {
  const auto skins = std::make_shared<OrderedMap<int, std::string>>();
  ObservableDictionary<int, std::string> shown(skins);
  std::string heard;
  using Shown = ObservableDictionary<int, std::string>;
  shown.CollectionChanged.Add(Action<Shown&, const Shown::Change&>([&](Shown&, const Shown::Change& change) {
    constexpr const char* names[] = {"Add", "Remove", "Replace", "Move", "Reset"};
    heard += names[int(change.action)];
    for (const auto& [key, value] : change.oldItems) heard += fmt::format(" -{}{}", key, value);
    for (const auto& [key, value] : change.newItems) heard += fmt::format(" +{}{}", key, value);
  }));
  shown.PropertyChanged.Add(
      Action<Shown&, const std::string&>([&](Shown&, const std::string& name) { heard += " " + name; }));
  const auto after = [&](auto change) {
    heard.clear();
    change();
    return heard;
  };
  EXPECT_EQ(after([&] { shown.Add(7, "red"); }), "Add +7red Count Keys Values");
  EXPECT_FALSE(shown.ContainsKey(7));
  skins->insert({7, "red"});
  EXPECT_EQ(after([&] { shown.Add(7, "blue"); }), "Replace -7red +7blue Values");
  EXPECT_EQ(after([&] { shown.Set(8, "green"); }), "Add +8green Count Keys Values");
  EXPECT_EQ(skins->at(7), "blue");
  EXPECT_EQ(after([&] { EXPECT_FALSE(shown.Remove(8)); }), "");
  EXPECT_EQ(after([&] { EXPECT_TRUE(shown.Remove(7)); }), "Remove -7blue Count Keys Values");
  EXPECT_EQ(after([&] { shown.Clear(); }), "Reset Count Keys Values");
}
