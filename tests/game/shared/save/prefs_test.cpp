#include "engine/platform/Preferences.h"
#include "game/shared/save/QvPrefs.h"
#include "tests/game/driving/player/PlayerFixture.h"

TEST(Prefs, KeysSetBeforeLoadingStayOnTheDevice) {
  TestApp app;
  QvPrefs::SetInt("early", 5);  // nothing is loaded yet
  EXPECT_FALSE(QvPrefs::HasKey("asked"));
  Preferences::SetInt("older", 7);  // left by an earlier version
  Preferences::SetInt("odd", 2);
  (new SceneObject("__app"))->Add<SaveFileManager>();
  SaveFileManager::UseBackend(std::make_unique<StandardModules::SaveSystem::Backends::LocalBackend>());
  app.Run(0.2f);
  ASSERT_EQ(SaveFileManager::LoadedStatus(), LoadStatus::Loaded);

  SaveFile& file = SaveFileManager::GetSaveFile("PrefData");
  const struct {
    const char* key;
    int value;
    bool onDevice;
  } cases[] = {{"early", 5, true}, {"asked", 3, false}, {"older", 7, false}};
  for (const auto& c : cases) {
    EXPECT_EQ(QvPrefs::GetInt(c.key, 3), c.value) << c.key;
    EXPECT_EQ(Preferences::Has(c.key), c.onDevice) << c.key;
    EXPECT_EQ(file.IsSet(c.key), !c.onDevice) << c.key;
  }
  EXPECT_FALSE(QvPrefs::GetBool("odd")) << "only 1 is true";
  QvPrefs::SetString("name", "Ava");
  EXPECT_EQ(QvPrefs::GetInt("name", 4), 4);
  EXPECT_EQ(QvPrefs::GetString("name"), "Ava") << "reading the wrong type changes nothing";
  app.Run(0.2f);
  EXPECT_FALSE(file.IsDirty) << "preferences moved from the device must be saved at once";
  QvPrefs::SetInt("early", 6, true);
  QvPrefs::DeleteKey("early");
  EXPECT_FALSE(QvPrefs::HasKey("early"));
  EXPECT_EQ(QvPrefs::Increment("most", 2'000'000'000, 0, 2'100'000'000, 2'000'000'000), 2'100'000'000);
}

TEST(Prefs, StoreListsAndDatesAsStrings) {
  TestApp app;
  QvPrefs::SetIntArr("laps", {1, -2, 3});
  EXPECT_EQ(Preferences::GetString("laps"), "[1,-2,3]");
  EXPECT_EQ(QvPrefs::GetIntArr("laps", 4, 9), (std::vector{1, -2, 3}));
  EXPECT_EQ(QvPrefs::GetIntArr("none", 4, 9), (std::vector{9, 9, 9, 9}));
  EXPECT_EQ(QvPrefs::IntArrFromStr("[1,x,3]"), (std::vector{1, 0, 3}));

  const DateTime first(2024, 3, 14, 18, 5, 9), other(2025, 1, 1);
  EXPECT_EQ(QvPrefs::GetDate("day", first), first);
  EXPECT_EQ(Preferences::GetString("day"), "03/14/2024 18:05:09");
  EXPECT_EQ(QvPrefs::GetDate("day", other), first);
  QvPrefs::SetString("day", "soon");
  EXPECT_EQ(QvPrefs::GetDate("day", other), other);
  EXPECT_EQ(QvPrefs::GetString("day"), "soon");
}
