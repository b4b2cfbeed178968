#include "engine/draw/MeshRenderer.h"
#include "game/driving/shop/SkipAdWithGasPopup.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/shop/ads/house/RandomQvAdPrefab.h"
#include "game/shared/shop/ads/popups/BannerPlacement.h"
#include "game/shared/shop/ads/world/QvImmersiveAds.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct BoardAds : PlayerFixture {
  std::vector<QvImmersiveAdPlaceholder*> boards;

  void SetUp() override {
    PlayerFixture::SetUp();
    (new SceneObject)->Add<QvImmersiveAds>();
    for (int i = 0; i < 4; ++i) {
      SceneObject* board = new SceneObject;
      boards.push_back(board->Add<QvImmersiveAdPlaceholder>());
      SceneObject* preview = new SceneObject;
      preview->SetParent(board);
      boards.back()->previews = {{"6:5", preview}};
      boards.back()->noFillPlaceholder = new SceneObject;
    }
    QvImmersiveAds::InitializeImmersiveAds();
  }
  std::string Shown() const {
    std::string shown;
    for (const auto* board : boards) shown += board->ShowingAd() && !board->noFillPlaceholder->ActiveSelf() ? '1' : '0';
    return shown;
  }
};

TEST_F(BoardAds, FillTheFirstBillboardsOneByOne) {
  const std::pair<float, const char*> cases[] = {{1, "1000"}, {8, "1000"}, {3, "1100"}, {10, "1110"}, {30, "1110"}};
  for (const auto& [seconds, shown] : cases) {
    app.Run(seconds, 0.1f);
    EXPECT_EQ(Shown(), shown);
  }
  std::set<const Texture*> pictures;
  for (const MeshRenderer* poster : FindAll<MeshRenderer>()) pictures.insert(poster->materials.front()->texture.get());
  EXPECT_EQ(pictures.size(), 3u) << "each billboard shows another picture";
  boards[0]->Refresh();
  EXPECT_FALSE(boards[0]->noFillPlaceholder->ActiveSelf()) << "the old picture stays until the next one";
  Destroy(boards[1]->object);  // its ad unit is free again
  boards.erase(boards.begin() + 1);
  app.Run(25, 0.1f);
  EXPECT_EQ(Shown(), "111");
}

TEST_F(BoardAds, AFailureStopsRequestsUntilTheNextRun) {
  app.Run(1, 0.1f);
  Answers::Of("worldAds").failure = "no fill";
  app.Run(12, 0.1f);
  Answers::Of("worldAds").failure = "";
  app.Run(40, 0.1f);
  EXPECT_EQ(Shown(), "1000");
  EXPECT_TRUE(boards[1]->noFillPlaceholder->ActiveSelf());
}

TEST(Boards, ParseTheirAspectRatio) {
  TestApp app;
  QvImmersiveAdPlaceholder* board = (new SceneObject)->Add<QvImmersiveAdPlaceholder>();
  for (const auto& [text, shape] : {std::pair("4:3", ivec2(4, 3)), {"wide", ivec2(6, 5)}, {"x:3", ivec2(0, 3)}}) {
    board->aspectRatio = text;
    EXPECT_EQ(board->GetAspect(), shape) << text;
  }
}

TEST_F(PlayerFixture, AHouseAdPaysLikeARewardedAd) {
  QvPrefs::SetBool("UseDummyRewardedAds", true);
  int paid = 0, failed = 0;
  const auto ask = [&] { return GameAdManager::Instance()->ShowRewardedVideo([&] { ++paid; }, [&] { ++failed; }); };
  ASSERT_TRUE(ask());
  app.Run(15.5f, 0.1f);
  EXPECT_EQ(paid, 0) << "the ad is still open";
  app.Run(1, 0.1f);
  EXPECT_EQ(paid, 1);
  ASSERT_TRUE(ask());
  app.Run(6, 0.1f);
  RandomQvAdPrefab::AdInstances[RandomQvAdPrefab::QvAdType::QvRewarded]->StopAd();
  app.Run(5.5f, 0.1f);
  EXPECT_EQ(paid, 1);
  EXPECT_EQ(failed, 1);
}

TEST_F(PlayerFixture, TwoUnitsOfGasSkipAnAd) {
  UI::SkipAdWithGasPopup* popup = (new SceneObject)->Add<UI::SkipAdWithGasPopup>();
  popup->gasPopup = new SceneObject;
  const struct {
    int gas, left;
    bool open, askedForGas;
  } cases[] = {{1, 1, true, true}, {2, 0, false, false}};
  for (const auto& c : cases) {
    popup->gasPopup->SetActive(false);
    player->SetEnergy(c.gas);
    popup->PayGas();
    EXPECT_EQ(player->Energy(), c.left);
    EXPECT_EQ(popup->object->Active(), c.open);
    EXPECT_EQ(popup->gasPopup->Active(), c.askedForGas);
  }
}

TEST(AdPanel, MatchesTheHeightOfTheBanner) {
  using StandardModule::AdPanel;
  for (const auto& [height, dots, banner] :
       {std::tuple(2400, 480, 270), {1600, 480, 150}, {1080, 480, 96}, {2400, 400, 180}})
    EXPECT_EQ(AdPanel::GetBannerHeight(height, float(dots)), banner) << height << " at " << dots;
}

}  // namespace
