#include "engine/platform/Preferences.h"
#include "game/driving/shop/NoAdsPrompt.h"
#include "game/shared/analytics/CMPDataAccess.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/shop/ads/AdsTracking.h"
#include "game/shared/shop/ads/ApplovinMaxAdEventListener.h"
#include "game/shared/shop/ads/ApplovinMaxController.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "services/Settings.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

using Qv::ApplovinMax::ApplovinMaxAdEventListener;
using Qv::ApplovinMax::ApplovinMaxController;
using Result = AdCheckResult;

const AdFacts ad{"unit", "network", "creative", "dsp", "", "REWARDED", 0.5};

// A running game, and an ad network that shows nothing by itself. The tests raise its events.
struct Advertisements : PlayerFixture {
  QvGameManager* manager = nullptr;
  GameAdManager* ads = nullptr;

  void SetUp() override {
    PlayerFixture::SetUp();
    Answers::Of("ads.show").never = true;
    ads = GameAdManager::Instance();
  }
  void AddManager() {
    manager = (new SceneObject)->Add<QvGameManager>();
    manager->SetEnabled(false);  // skips the loading stages
    manager->stage = LoadingStage::EndOfStartup;
  }
  void Start() {
    AddManager();
    ads->WakeUp({});
    app.Run(0.2f);
  }
  Result Show(AdType kind) {
    return kind == AdType::Rewarded ? ads->showLoadedRewarded(0, nullptr) : ads->CanShowAds(kind, false);
  }
};

TEST_F(Advertisements, GiveAReasonWhenNoAdIsShown) {
  constexpr int cooldown = 60;
  const auto after = [](double seconds) { return [seconds] { Time::AdvanceFakeClock(seconds); }; };
  const auto unit = [](const char* id) { ApplovinMaxController::Instance().rewardedAdUnitID = id; };
  const struct {
    Result answer;
    AdType kind;
    std::function<void()> happens;
  } cases[] = {
      {Result::QvGameManagerNull, AdType::Banner, [] {}},
      {Result::RemoteConfigNotFetched, AdType::Banner,
       [&] {
         AddManager();
         manager->stage = LoadingStage::RemoteConfig;
       }},
      {Result::SDKInitNotCalled, AdType::Banner, [&] { manager->stage = LoadingStage::ConnectionCheck; }},
      {Result::SDKInitCalled, AdType::Banner, [&] { ads->WakeUp({}); }},
      {Result::SDKNotInit, AdType::Rewarded, [] {}},
      {Result::PlatformSpecificChecksNotMet, AdType::Banner,
       [&] {
         manager->showAdsLevel = manager->showAdsLevelBanners = 1;
         manager->timeBetweenInterstitials = 0;
         Answers::Of("ads.load").never = true;
         app.Run(0.2f);
       }},
      {Result::GameSpecificChecksNotMet, AdType::Interstitial, [] {}},
      {Result::NO_AD_LOADED, AdType::Rewarded, [] {}},
      {Result::NO_AD_UNIT_ID, AdType::Rewarded, [&] { unit(""); }},
      {Result::ShowAdsFalse, AdType::Interstitial, [&] { manager->showAds = false; }},
      {Result::ShowAds, AdType::Rewarded,
       [&] {
         manager->showAds = true;
         unit("unit");
         Answers::Of("ads.load").never = false;
         ads->loadAvailableRewardedVideos();
         app.Run(0.1f);
       }},
      {Result::CoolDownInEffect, AdType::Interstitial,
       [&] {
         manager->timeBetweenInterstitials = cooldown;
         ads->OnInterstitialDismissed();
         Time::AdvanceFakeClock(19);
       }},
      {Result::CoolDownInEffect40, AdType::Interstitial, after(1)},
      {Result::CoolDownInEffect30, AdType::Interstitial, after(10)},
      {Result::CoolDownInEffect20, AdType::Interstitial, after(10)},
      {Result::CoolDownInEffect15, AdType::Interstitial, after(5)},
      {Result::CoolDownInEffect10, AdType::Interstitial, after(5)},
      {Result::CoolDownInEffect5, AdType::Interstitial, after(5)},
      {Result::GameSpecificChecksNotMet, AdType::Interstitial, after(5)},
      {Result::ShowAds, AdType::Interstitial,
       [] { StandardModule::PlayerStat::Report("Level Complete", {.end_state = "success"}); }},
  };
  std::set<Result> seen;
  for (const auto& c : cases) {
    c.happens();
    EXPECT_EQ(Show(c.kind), c.answer) << NameOf(c.answer) << " expected";
    seen.insert(c.answer);
  }
  EXPECT_EQ(int(seen.size()), adCheckResultCount);
}

TEST_F(Advertisements, EachWonLevelCountsOnce) {
  const auto wins = [] { return QvPrefs::GetInt(QvGameAdManager::PREF_SM_WINCOUNT); };
  for (const char* end : {"success", "Mission FAILED"})
    StandardModule::PlayerStat::Report("Level Complete", {.end_state = end});
  StandardModule::PlayerStat::Report("View", {});
  EXPECT_EQ(wins(), 1);
  AddManager();
  manager->servicesReady = true;  // sends what was queued
  StandardModule::PlayerStat::Report("View", {});
  app.Run(0.5f);
  EXPECT_EQ(wins(), 1);
}

TEST_F(Advertisements, AppearBetweenMissionsUnlessThePlayerHasPaid) {
  AddManager();
  manager->showAdsLevel = 0;
  manager->timeBetweenInterstitials = 60;
  ads->WakeUp({});
  app.Run(0.2f);
  const auto adShownAfter = [this](double seconds) {
    Time::AdvanceFakeClock(seconds);
    ads->showLoadedInterstitials(0);
    if (!ads->IsFullScreenAdShowing()) return false;
    Ads::shown.Raise(AdKind::Interstitial, ad);
    EXPECT_EQ(Time::scale, 0);
    Ads::closed.Raise(AdKind::Interstitial, ad);
    EXPECT_EQ(Time::scale, 1) << "time resumes after the ad";
    app.Run(0.2f);  // until the next ad is loaded
    return true;
  };
  EXPECT_FALSE(adShownAfter(61)) << "the offer to remove ads has to come first";
  auto& offer = *CopyObject(Template::Load("ui/no_ads_prompt"))->Get<UI::NoAdsPrompt>();
  offer.DismissPressed();
  EXPECT_TRUE(adShownAfter(0));
  EXPECT_FALSE(adShownAfter(30));
  EXPECT_TRUE(adShownAfter(31)) << "the next ad after the cooldown";
  (new SceneObject)->Add<Purchaser>()->AddPurchasedItem(IAPItem({.productID = "coins", .price = 1}));
  EXPECT_FALSE(adShownAfter(61));
}

// A request for a rewarded ad, and the network's reports on it: R = rewarded, C = closed, F = failed to show, and a
// digit for that many seconds without a report.
struct RewardedRequest : Advertisements {
  int paid = 0, failed = 0;
  bool Ask() {
    return ads->ShowRewardedVideo([this] { ++paid; }, [this] { ++failed; });
  }
  void Report(char what) {
    switch (what) {
      case 'R':
        return Ads::rewarded.Raise(AdKind::Rewarded, ad);
      case 'C':
        return Ads::closed.Raise(AdKind::Rewarded, ad);
      case 'F':
        return Ads::showFailed.Raise(AdKind::Rewarded, ad.unit, {});
      default:
        app.Step(float(what - '0'));
        app.Step();
    }
  }
};

TEST_F(RewardedRequest, PaysForWatchedAdsInAnyOrderOfEvents) {
  Start();
  const struct {
    const char* reports;
    bool pays;
  } cases[] = {{"RC", true}, {"C2R", true}, {"C6", false}, {"C6R", false}, {"RF", true}, {"F", false}, {"CF", false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.reports);
    paid = failed = 0;
    ASSERT_TRUE(Ask());
    EXPECT_FALSE(Ask()) << "only one request at a time";
    EXPECT_EQ(std::exchange(failed, 0), 1);
    for (const char* report = c.reports; *report; ++report) Report(*report);
    EXPECT_EQ(paid, c.pays);
    EXPECT_EQ(failed, !c.pays);
    app.Run(0.1f);  // until the next ad is loaded
  }
}

TEST_F(RewardedRequest, EndsExactlyOnceInAnyOrderOfEvents) {
  Start();
  for (int round = 0; round < 10'000; ++round) {
    std::string story;
    int asked = 0;
    paid = failed = 0;
    for (int i = Random::Range(2, 9); i > 0; --i) {
      const char event = "ALNRCF26"[Random::Range(0, 8)];
      story += event;
      if (event == 'A') {
        ++asked;
        Ask();
      } else if (event == 'L' || event == 'N') {
        Answers::Of("ads.load").failure = event == 'N' ? "no fill" : "";
        ads->loadAvailableRewardedVideos();
      } else {
        Report(event);
      }
    }
    Answers::Of("ads.load").failure = "";
    Report('C');
    Report('6');
    ASSERT_EQ(paid + failed, asked) << story;
    ads->loadAvailableRewardedVideos();
    app.Step();
    app.Step();
    ASSERT_TRUE(Ask()) << "after " << story;
    Report('F');
  }
}

TEST_F(Advertisements, RetryWithGrowingDelaysAndReportRevenue) {
  AddManager();
  for (const auto& [fails, seconds] : {std::pair(1, 2.0), {2, 4.0}, {3, 4.0}})
    EXPECT_EQ(ApplovinMaxAdEventListener::GetRetryDelay(fails), seconds);
  std::vector<std::string> sent;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(manager, [&](StandardModule::PlayerStat& stat) {
    if (stat.eventName.starts_with("ltv") || stat.eventName == "Start Trial") sent.push_back(stat.eventName);
  });
  QvPrefs::SetFloat("applovinTotalLTV", 1.2f);
  QvPrefs::SetFloat("applovinTotalAdRevenue", 0.021f);
  ApplovinMaxAdEventListener& listener = *ApplovinMaxController::Instance().applovinMaxAdEventListener;
  for (int start = 0; start < 2; ++start) listener.OnSdkInitializedEvent();
  EXPECT_EQ(sent, (std::vector<std::string>{"Start Trial", "ltv_25", "ltv_50", "ltv_100"}));
  Ads::earned.Raise(AdKind::Rewarded, ad);
  app.Step();
  app.Step();
  EXPECT_FLOAT_EQ(QvPrefs::GetFloat("applovinTotalLTV"), 1.7f);
}

TEST_F(Advertisements, TheNextStartReportsTheLastSession) {
  AddManager();
  manager->sendADIssueTrackingEvent = true;
  std::vector<StandardModule::PlayerStat> reports;
  StandardModule::PlayerStat::OnSendPlayerStat.Add(manager, [&](StandardModule::PlayerStat& stat) {
    if (stat.eventName == "ad_fail_data") reports.push_back(stat);
  });
  AdsTracking& tracking = *AdsTracking::Instance();
  tracking.StartTimer();
  tracking.SendAdInfo();
  EXPECT_TRUE(reports.empty()) << "there was no earlier session";
  Time::AdvanceFakeClock(30);
  tracking.OnBannerAdLoadedEvent();
  Time::AdvanceFakeClock(65);
  tracking.OnBannerAdLoadedEvent();
  tracking.OnApplicationFocus(false);
  Time::AdvanceFakeClock(12);
  tracking.OnApplicationFocus(true);
  Time::AdvanceFakeClock(23);
  tracking.OnApplicationFocus(true);  // after an ad, whose beginning doesn't count as leaving the game
  tracking.OnBannerAdLoadedEvent();
  tracking.OnRewardedAfterCheckResult(Result::NO_AD_LOADED);
  Restart();
  tracking.info = {};
  tracking.init();
  tracking.SendAdInfo();
  ASSERT_EQ(reports.size(), 1u);
  EXPECT_EQ(reports[0].boss_info, "30_65_x12-35");
  EXPECT_EQ(reports[0].type, "B_3_0_I_0_0_R_0_0");
  const std::string once = fmt::format("_{}_1_", int(Result::NO_AD_LOADED));
  EXPECT_NE(reports[0].game_mode_2.find(once), std::string::npos) << reports[0].game_mode_2;

  // The reports are switched off during one start.
  manager->sendADIssueTrackingEvent = false;
  tracking.StartTimer();
  tracking.SendAdInfo();
  Time::AdvanceFakeClock(30);
  tracking.OnBannerAdLoadedEvent();
  manager->sendADIssueTrackingEvent = true;
  tracking.SendAdInfo();
  EXPECT_EQ(reports.back().boss_info, "30");

  EXPECT_EQ(AdsTracking::TimeDifferences({"x5", "x7"}, 0), "x5-_x7-");
  EXPECT_EQ(AdsTracking::TimeDifferences(std::vector<std::string>(60, "0"), 0).size(), 99u)
      << "the list is cut after a complete number";
}

TEST(ConsentValues, DistinguishARefusalFromNoAnswer) {
  TestApp app;
  using StandardModules::Analytics::CMPDataAccess;
  EXPECT_FALSE(CMPDataAccess::GetUserWasUMPed());
  EXPECT_EQ(CMPDataAccess::GetNumberOfConsentedNetworks(), 0);
  EXPECT_EQ(CMPDataAccess::GetPublisherCC(), "AA");
  for (const int answer : {0, 1}) {
    Preferences::SetInt("consent.answer", answer);
    EXPECT_TRUE(CMPDataAccess::GetUserWasUMPed());
    EXPECT_EQ(CMPDataAccess::GetNumberOfConsentedNetworks() > 0, answer == 1);
  }
}

}  // namespace
