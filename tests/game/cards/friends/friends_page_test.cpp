#include "engine/interface/Canvas.h"
#include "engine/interface/Toggle.h"
#include "game/cards/friends/PingGraph.h"
#include "game/cards/friends/SocialPageController.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/season/rewards/ReferralController.h"
#include "tests/game/cards/CardFixture.h"

TEST(PingGraph, ShowsFewerBarsForAHigherPing) {
  const struct {
    int ping, of4, of5;
  } cases[] = {{0, 4, 5},   {30, 4, 5},  {83, 4, 5},  {84, 4, 4},  {96, 4, 4},  {97, 3, 4},  {163, 3, 3},
               {164, 2, 3}, {231, 1, 2}, {297, 1, 1}, {298, 0, 1}, {300, 0, 0}, {5000, 0, 0}};
  for (const auto& c : cases) {
    EXPECT_EQ(PingGraph::GetBarsForPing(c.ping, 30, 300, 4), c.of4) << c.ping;
    EXPECT_EQ(PingGraph::GetBarsForPing(c.ping, 30, 300, 5), c.of5) << c.ping;
  }
}

using FriendsPage = CardFixture;

TEST_F(FriendsPage, TabsShowABadgeUntilOpened) {
  SocialPageController::NotifyContainer(NotifyOption::Referral, true);  // before the page exists
  SocialPageController::NotifyContainer(NotifyOption::Friends, true);
  SceneObject* page = Canvas::Show(Template::Load("ui/cards/menu_friends"));
  page->SetActive(true);
  app.Run(0.1f);
  const auto hasBadge = [&](const char* tab) {
    return page->Child(fmt::format("All/Tabs/{}/Alert", tab))->ActiveSelf();
  };
  const auto shown = [&](const char* part) { return page->Child(fmt::format("All/{}", part))->ActiveSelf(); };
  EXPECT_TRUE(hasBadge("Referral"));
  EXPECT_FALSE(hasBadge("Friends")) << "this tab is already open";
  EXPECT_TRUE(shown("Friends") && !shown("Invites"));
  page->Child("All/Tabs/Referral")->Get<Toggle>()->Press();
  EXPECT_FALSE(hasBadge("Referral"));
  EXPECT_TRUE(shown("Invites") && !shown("Friends"));
}

TEST_F(FriendsPage, PaysOnceForAnInvitedFriend) {
  QvGameManager::Instance()->ForceConnCheckSuccess = true;
  auto* rewards = (new SceneObject)->Add<ReferralController>();
  rewards->referralReward.rewardType = "Coins";
  rewards->referralReward.amount = 70;
  const int before = UserData::Instance->FreemiumCurrency();
  rewards->ClaimReferralReward();
  EXPECT_EQ(UserData::Instance->FreemiumCurrency(), before);
  ReferralController::SetReferredFriends(1);
  for (int i = 0; i < 3; ++i) rewards->ClaimReferralReward();
  EXPECT_EQ(UserData::Instance->FreemiumCurrency(), before + 70);
  EXPECT_EQ(ReferralController::ReferredFriends(), 0);
}
