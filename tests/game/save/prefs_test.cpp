#include "engine/platform/Preferences.h"
#include "game/save/QvPrefs.h"
#include "tests/game/save/PlayerFixture.h"

TEST(Prefs, FindTheirHomeByWhenTheyAreFirstUsed) {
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
  QvPrefs::SetInt("early", 6, true);
  QvPrefs::DeleteKey("early");
  EXPECT_FALSE(QvPrefs::HasKey("early"));
  EXPECT_EQ(QvPrefs::Increment("most", 2'000'000'000, 0, 2'100'000'000, 2'000'000'000), 2'100'000'000);
}
