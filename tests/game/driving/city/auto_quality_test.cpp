#include "engine/draw/View.h"
#include "engine/platform/Files.h"
#include "game/driving/city/quality/AutoQuality.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct RatesAsTold : DeviceRating {
  static inline float score = 0;
  static inline int asked = 0;
  void DetectScore() override {
    ++asked;
    if (score < 0) throw std::system_error(std::make_error_code(std::errc::io_error));
    average = score;
  }
  MEMBERS(RatesAsTold, DeviceRating)
};
REGISTER(RatesAsTold)

struct AutoQualityChoice : PlayerFixture {
  const std::filesystem::path cache = Files::DataFolder() / "DeviceRating/qualitycache.txt";
};

TEST_F(AutoQualityChoice, PrefersThePlayersChoiceThenTheCacheThenARating) {
  const struct {
    int saved;
    const char* cached;
    float score;
    int tier;
    const char* cachedThen;
  } cases[] = {{1, "2", 0, 1, "2"}, {-1, "3", 0, 2, "3"},    {-1, "7", 3, 1, "1"},      {-1, "soon", 1.9f, 0, "0"},
               {-1, "", 2, 1, "1"}, {-1, "", 11.5f, 2, "2"}, {-1, " +1 ", 9, 1, " +1 "}};
  for (const auto& c : cases) {
    player->userData->SetGraphicSetting(c.saved);
    std::filesystem::create_directories(cache.parent_path());
    Files::Write(cache, c.cached);
    View::SetQuality(c.tier == 0 ? 1 : 0);
    RatesAsTold::score = c.score;
    SceneObject* object = new SceneObject;
    object->Add<RatesAsTold>();
    object->Add<AutoQuality>();
    app.Step();
    EXPECT_EQ(View::Quality(), c.tier) << c.cached << " " << c.score;
    EXPECT_EQ(Files::Read(cache), c.cachedThen);
    Destroy(object);
    app.Step();
  }
}

TEST_F(AutoQualityChoice, RetriesUntilTheDeviceIsRated) {
  View::SetQuality(2);
  SceneObject* object = new SceneObject;
  object->Add<AutoQuality>();
  app.Run(1);
  EXPECT_EQ(View::Quality(), 2) << "nothing changes without a rating";
  RatesAsTold::score = -1;
  (new SceneObject)->Add<RatesAsTold>();
  app.Run(2.5f);
  EXPECT_GE(RatesAsTold::asked, 2);
  EXPECT_LE(RatesAsTold::asked, 4) << "it must not retry in every frame";
  RatesAsTold::score = 1;
  app.Run(1.5f);
  EXPECT_EQ(View::Quality(), 0);
}

}  // namespace
