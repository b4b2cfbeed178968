#include "engine/base/Crypto.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/SystemDialog.h"
#include "game/save/QvPrefs.h"
#include "game/save/SaveGrabber.h"
#include "game/startup/QvGameManager.h"
#include "game/ui/RatePromptGate.h"
#include "game/ui/RatingPanel.h"
#include "services/Settings.h"
#include "tests/game/save/PlayerFixture.h"

namespace {

struct Support : PlayerFixture {
  QvGameManager* manager = nullptr;
  void SetUp() override {
    manager = (new SceneObject("Manager"))->Add<QvGameManager>();
    PlayerFixture::SetUp();
  }
};

TEST_F(Support, GetsAMailWithTheSavedFiles) {
  SaveFileManager::SaveNow();
  app.Step();
  SaveFileManager::FinishSaving();
  manager->OpenContactEmail("Rovanta & friends", "support@rovanta.test");
  manager->OpenContactEmail("Rovanta & friends", "support@rovanta.test");
  const std::vector<std::string> mail = LastOpened();
  const auto after = [&](const char* option) { return *(std::find(mail.begin(), mail.end(), option) + 1); };
  EXPECT_EQ(after("--subject"), "Rovanta & friends");
  EXPECT_TRUE(after("--body").starts_with("\n\n________\n\nPlease Do Not Modify This\n\nApp Version: 1.0\n\n"));
  EXPECT_EQ(Files::List(Files::CacheFolder()).size(), 1u) << "the first export is still there";

  std::string text = Files::Read(after("--attach")).value_or("");
  for (char& c : text) c = char(c ^ Settings::Get("save.exportXor", 0));
  const Json sent = ParseJson(text);
  EXPECT_EQ(FromBase64(sent["filesData"]["$pdata$;meta"].get<std::string>()),
            Files::Read(Files::DataFolder() / "meta"));
}

TEST_F(Support, AsksBeforeItLeavesTheGame) {
  manager->OpenPrivacy();
  ASSERT_TRUE(SystemDialog::Current());
  EXPECT_EQ(SystemDialog::Current()->title, "Privacy Policy");
  SystemDialog::Answer(0);
  EXPECT_TRUE(LastOpened().empty());
  manager->ShowTermsOfUse("http://elsewhere.test/terms");
  SystemDialog::Answer(1);
  EXPECT_EQ(LastOpened().back(), "https://elsewhere.test/terms");
  manager->OpenInWebView("https://rovanta.test", "Title", "Message", "Yes", "");
  EXPECT_FALSE(SystemDialog::Current());
}

TEST_F(Support, WhoMayChangeHisConsentGetsTheForm) {
  Settings::Set("consent.required", true);
  Consent::Update(0, {});
  app.Run(0.1f);
  manager->OpenPrivacy();
  ASSERT_TRUE(SystemDialog::Current());
  EXPECT_EQ(SystemDialog::Current()->title, "Your data");
}

TEST_F(Support, LinksLeadToTheStoreOfTheGame) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"com.huawei.appmarket", "https://huawei.rovanta.test/app?id=com.rovanta.game",
       "https://huawei.rovanta.test/app?id=com.rovanta.game"},
      {"com.apple.appstore", "https://apple.rovanta.test/com.rovanta.game/id1000000001",
       "https://apple.rovanta.test/com.rovanta.game/id1000000001?action=write-review"},
      {"from a stick", "https://google.rovanta.test/app?id=com.rovanta.game",
       "https://google.rovanta.test/app?id=com.rovanta.game"}};
  for (const auto& [installer, page, review] : cases) {
    Device::Change().installer = installer;
    EXPECT_EQ(manager->GetUpdateGameLink(), page);
    EXPECT_EQ(manager->GetGameRatingLink(), review);
  }
  manager->gameRatingLink = "https://rovanta.test/rate";
  EXPECT_EQ(manager->GetGameRatingLink(), "https://rovanta.test/rate");
}

TEST_F(Support, OnlyWhoLikesTheGameIsSentToTheStore) {
  const auto panel = [] { return Find<RatingPanel>(); };
  manager->ShowRatePopup();
  manager->ShowRatePopup();
  app.Step();
  ASSERT_EQ(FindAll<RatingPanel>().size(), 1u);
  EXPECT_FALSE(panel()->acceptButton->interactable);
  panel()->Choose(3);
  panel()->Accept();
  EXPECT_TRUE(panel()->feedbackPage->Active());
  panel()->SkipFeedback();
  app.Step();
  EXPECT_FALSE(RatePromptGate::Check(5)) << "too soon";
  EXPECT_EQ(RatePromptGate::RatePopupCount(), 0);

  RatePromptGate::SetNextRateTicks(0);
  ASSERT_TRUE(RatePromptGate::Check(5));
  manager->ShowRatePopup();
  app.Step();
  panel()->Choose(4);
  panel()->Accept();
  app.Step();
  EXPECT_FALSE(panel());
  EXPECT_EQ(RatePromptGate::RatePopupCount(), 1);
  manager->ShowRatePopup();
  manager->ShowRatePopup();
  EXPECT_FALSE(panel());
  RatePromptGate::SetNextRateTicks(0);
  EXPECT_FALSE(RatePromptGate::Check(5)) << "three times is enough";
}

TEST_F(Support, WhoGivesManyStarsMayWriteInTheStore) {
  manager->ShowRatePopup();
  app.Step();
  RatingPanel& panel = *Find<RatingPanel>();
  for (const int stars : {3, 5}) {
    panel.Choose(stars);
    EXPECT_EQ(panel.storeButton->Active(), stars == 5) << stars;
  }
  panel.ShowStore();
  EXPECT_TRUE(panel.storePage->Active());
  panel.OpenStore();
  app.Step();
  EXPECT_EQ(LastOpened().back(), manager->GetGameRatingLink());
  EXPECT_TRUE(QvPrefs::GetBool("isAppRated"));
  EXPECT_FALSE(Find<RatingPanel>());
}

}  // namespace
