// Whatever leads out of the game: mail to support, web pages and the store, and the dialogs that ask first.
#include "engine/base/Crypto.h"
#include "engine/base/Gzip.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/SystemDialog.h"
#include "game/shared/core/SupportLog.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/RatingPanel.h"
#include "game/shared/startup/SystemDialogView.h"
#include "game/shared/ui/RatePromptGate.h"
#include "game/shared/ui/SettingsButton.h"
#include "services/Analytics.h"
#include "services/Settings.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct Support : PlayerFixture {
  QvGameManager* manager = nullptr;
  void SetUp() override {
    manager = (new SceneObject("Manager"))->Add<QvGameManager>();
    PlayerFixture::SetUp();
  }
  static std::string OfMail(const char* option) {
    const std::vector<std::string>& mail = LastOpened();
    return *(std::find(mail.begin(), mail.end(), option) + 1);
  }
  static Json Sent() {  // what is attached, as support reads it
    std::string text = Files::Read(OfMail("--attach")).value_or("");
    for (char& c : text) c = char(c ^ Settings::Get("save.exportXor", 0));
    return ParseJson(text);
  }
  static std::string SentLog() {
    return Gunzip(FromBase64(Sent()["logs"]["data"].get<std::string>()).value_or("")).value_or("");
  }
};

TEST_F(Support, ReceivesAMailWithTheSavedFiles) {
  SaveFileManager::SaveNow();
  app.Step();
  SaveFileManager::FinishSaving();
  manager->OpenContactEmail("Rovanta & friends", "support@rovanta.test");
  manager->OpenContactEmail("Rovanta & friends", "support@rovanta.test");
  EXPECT_EQ(OfMail("--subject"), "Rovanta & friends");
  EXPECT_EQ(LastOpened().back(), "mailto:support@rovanta.test")
      << "the address has to stay readable, because it is shown if no mail program opens";
  EXPECT_TRUE(OfMail("--body").starts_with("\n\n________\n\nPlease Do Not Modify This\n\nApp Version: 1.0\n\n"));
  const auto isExport = [](const auto& file) { return file.filename().string().starts_with("sessionInfo"); };
  EXPECT_EQ(std::ranges::count_if(Files::List(Files::CacheFolder()), isExport), 1)
      << "the earlier export has to be deleted";

  EXPECT_EQ(FromBase64(Sent()["filesData"]["$pdata$;meta"].get<std::string>()),
            Files::Read(Files::DataFolder() / "meta"));
  EXPECT_TRUE(Sent()["filesData"].contains("$pdata$;CarSave")) << "files that are new in this run are included";
}

// Others may be able to read a support mail on its way.
TEST_F(Support, LogsAreSentWithoutSecrets) {
  SupportLogCapture::Install();
  const std::string token = "AbCdEf0123456789", run(300, 'Q');
  const std::pair<std::string, std::string> lines[] = {
      {"Authorization: Bearer " + token, "Authorization: [REDACTED]"},
      {"sent with bearer " + token + " today", "sent with bearer [REDACTED] today"},
      {"session eyJhbGciOi.eyJzdWIi." + token + " ended", "session [REDACTED] ended"},
      {"GET https://a.test/x?id=7&access_token=" + token + "&b=2",
       "GET https://a.test/x?id=7&access_token=[REDACTED]&b=2"},
      {"maps AIza" + token + token + " ready", "maps [REDACTED] ready"},
      {"paid by sk_live_" + token, "paid by [REDACTED]"},
      {"pushes to device-12:APA91" + token + token + ".", "pushes to [REDACTED]."},
      {R"({"name":"Ava","password":"ab\")" + token + R"( cd","level":3})",
       R"({"name":"Ava","password":"[REDACTED]","level":3})"},
      {R"(sent "{\"apiKey\":\"a\\\"b)" + token + R"(\",\"level\":3}")",
       R"(sent "{\"apiKey\":\"[REDACTED]\",\"level\":3}")"},
      {"client_secret = '" + token + " x', level 3", "client_secret = '[REDACTED]', level 3"},
      {"picture " + run + "== read", "picture [REDACTED] (302 chars) read"}};
  for (const auto& [line, expected] : lines) {
    Log("{}", line);
    EXPECT_EQ(SupportLogRedaction::Redact(line), expected);
  }
  for (int i = 0; i < 50; ++i) LogWarning("the same");
  Log("{}", std::string(5000, '-'));
  Log("{}", std::string(1978, '-') + " AIza" + token + token);  // at the end of the part that is kept
  manager->OpenContactEmail("Rovanta", "support@rovanta.test");

  const std::string log = SentLog();
  for (const std::string& secret : {token, run}) EXPECT_EQ(log.find(secret), std::string::npos);
  for (const auto& [line, expected] : lines)
    EXPECT_NE(log.find("[info] " + expected + "\n"), std::string::npos) << expected;
  EXPECT_NE(log.find("[warn] the same ×50\n"), std::string::npos);
  EXPECT_NE(log.find("-… [3000 chars cut]\n"), std::string::npos);
  const std::string sent = Sent().dump();
  const std::function<void(const Json&)> expectNone = [&](const Json& setting) {
    if (setting.is_string() && setting.get<std::string>().size() > 8)
      EXPECT_EQ((sent + log).find(setting.get<std::string>()), std::string::npos) << setting;
    if (setting.is_structured())
      for (const Json& inner : setting) expectNone(inner);
  };
  expectNone(ParseJson(*Files::Read("content/settings/settings.json")).at("save"));
}

TEST_F(Support, LongLogsKeepTheirErrorsAndTheirStart) {
  SupportLogCapture::Install();
  Log("[Startup] begins");
  LogError("something broke");
  for (int i = 0; i < 10'000; ++i) {
    std::string noise;
    while (noise.size() < 1000) noise += fmt::format("{:x} ", Random::Range(0, 1 << 30));
    Log("{}", noise);
  }
  manager->OpenContactEmail("Rovanta", "support@rovanta.test");
  const std::string log = SentLog();
  EXPECT_NE(log.find("[Startup] begins"), std::string::npos);
  EXPECT_NE(log.find("[error] something broke\n    "), std::string::npos) << "errors include their stack trace";
  EXPECT_GT(Sent()["logs"]["droppedLines"], 7000);
  EXPECT_LT(Sent().dump().size(), 10'000'000u);

  // If there is little room, the oldest lines are dropped first.
  const auto section = SupportLogCapture::BuildSection(50'000);
  ASSERT_TRUE(section && section->truncated);
  EXPECT_LT(section->data.size(), 50'000u);
  const std::string shorter = Gunzip(*FromBase64(section->data)).value_or("");
  EXPECT_TRUE(shorter.starts_with("… "));
  EXPECT_NE(shorter.find("something broke"), std::string::npos);
  // The minimum is 1024 bytes of compressed log, as Base64, and 1024 for the other fields.
  EXPECT_TRUE(SupportLogCapture::BuildSection(2390));
  EXPECT_FALSE(SupportLogCapture::BuildSection(2389));
}

TEST_F(Support, AsksBeforeOpeningAWebPage) {
  SettingsButton& button = *(new SceneObject)->Add<SettingsButton>();
  for (const bool ofPanel : {false, true}) {
    ofPanel ? button.PrivacyPolicy() : manager->OpenPrivacy();
    ASSERT_TRUE(SystemDialog::Current());
    EXPECT_NE(SystemDialog::Current()->message.find(Files::DataFolder().string()), std::string::npos)
        << "without a web address, the built-in text is shown";
    SystemDialog::Answer(0);
  }
  Settings::Set("support.privacyPolicy", "https://rovanta.test/privacy");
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

TEST_F(Support, QuestionsAreAskedOneAfterTheOther) {
  const SystemDialogView& view = *CopyObject(Template::Load("ui/system_dialog"))->Get<SystemDialogView>();
  app.Step();
  EXPECT_FALSE(view.panel->Active());
  std::string answers;
  const auto answer = [&](const char* name) { return Action<>([&answers, name] { answers += name; }); };
  SystemDialog::Show("One", "Really?", {.text = "No", .action = answer("no "), .next = true},
                     {.text = "Yes", .action = answer("yes "), .costs = true});
  SystemDialog::Show("Two", "It is done.", {"Fine", answer("fine ")});
  const struct {
    const char *title, *message;
    std::vector<std::string> labels;
  } asked[] = {{"One", "Really?", {"No", "Yes"}}, {"Two", "It is done.", {"Fine"}}};
  for (const auto& question : asked) {
    app.Step();
    EXPECT_TRUE(view.panel->Active());
    EXPECT_EQ(view.title->Words(), question.title);
    EXPECT_EQ(view.message->Words(), question.message);
    std::vector<std::string> labels;
    for (const auto& button : view.buttons)
      if (button->Active()) labels.push_back(button->label);
    EXPECT_EQ(labels, question.labels);
    EXPECT_EQ(view.buttons[0]->look, "next") << "Return presses the first button";
    if (labels.size() == 2) EXPECT_TRUE(view.buttons[1]->look == "normal" && view.buttons[1]->costs);
    view.buttons[labels.size() - 1]->Press();
  }
  EXPECT_FALSE(view.panel->Active());
  EXPECT_EQ(answers, "yes fine ");
  for (const LocalizedLanguage& language : std::vector(LocalizationManager::Instance()->Languages()))
    if (language.languageCode == "DE") LocalizationManager::Instance()->SetLocalizedLanguage(language);
  SystemDialog::Show("Two", "Buy it? You won't be charged.", {"Fine", {}});
  app.Step();
  EXPECT_EQ(view.message->Words(), "Kaufen? Es kostet kein echtes Geld.");
}

// The second question reuses the window of the first.
TEST_F(Support, ADoublePressAnswersOnlyTheFirstQuestion) {
  const SystemDialogView& view = *CopyObject(Template::Load("ui/system_dialog"))->Get<SystemDialogView>();
  const auto byMouse = [&](bool down) {
    const vec2 yes = view.buttons[1]->GetRect().Middle();
    Input::SetPointer(0, view.object->Get<Canvas>()->ToPixels(yes), down);
  };
  const auto byKey = [](bool down) { Input::SetKey("Return", down); };
  for (const std::function<void(bool)>& press : {std::function<void(bool)>(byMouse), {byKey}}) {
    std::string answers;
    SystemDialog::Show("Delete it?", "", {"No", {}}, {"Yes", [&] {
                                                        answers += "yes ";
                                                        SystemDialog::Show("Are you sure?", "", {"No", {}},
                                                                           {"Yes", [&] { answers += "sure "; }});
                                                      }});
    app.Run(0.5f);
    for (const bool down : {true, false, true, false}) {
      press(down);
      app.Step();
    }
    EXPECT_EQ(answers, "yes ");
    SystemDialog::Answer(0);
  }
}

// The player's fingers are on the pedals, so a key pressed at that moment is no answer.
TEST_F(Support, ASuddenQuestionIgnoresInputForASecond) {
  const SystemDialogView& view = *CopyObject(Template::Load("ui/system_dialog"))->Get<SystemDialogView>();
  app.Step();
  manager->stage = LoadingStage::EndOfStartup;
  for (int time = 1; time <= 2; ++time) {
    int bought = 0;
    SystemDialog::Show("Sale", "Buy it?", {"No", {}}, {"Yes", [&] { ++bought; }});
    app.Step();
    EXPECT_EQ(Time::scale, 0) << "the race has to be paused";
    view.buttons[1]->Press();
    EXPECT_EQ(bought, 0) << time;
    app.Run(1.1f);
    view.buttons[1]->Press();
    EXPECT_EQ(bought, 1) << time;
    EXPECT_EQ(Time::scale, 1);
  }
}

TEST_F(Support, PrivacyOpensTheConsentFormWhereRequired) {
  Settings::Set("consent.required", true);
  Consent::Update(0, {});
  app.Run(0.1f);
  manager->OpenPrivacy();
  ASSERT_TRUE(SystemDialog::Current());
  EXPECT_EQ(SystemDialog::Current()->title, "Your data");
  SystemDialog::Answer(0);
  app.Step();
  services::Analytics::Log("afterwards");
  const std::string kept = Files::Read(Files::DataFolder() / "analytics.log").value_or("");
  EXPECT_EQ(kept.find("afterwards"), std::string::npos) << "a withdrawn consent counts at once";
}

TEST_F(Support, TheAnswerToTheConsentFormIsStored) {
  for (const int yes : {1, 0, 1}) {
    Consent::ShowPrivacyOptions();
    SystemDialog::Answer(size_t(yes));
    EXPECT_EQ(Consent::Value("IABTCF_PurposeConsents"), std::string(11, yes ? '1' : '0'));
  }
}

TEST_F(Support, LinksOpenTheStoreThatTheGameCameFrom) {
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"com.huawei.appmarket", "https://huawei.rovanta.test/app?id=com.rovanta.game",
       "https://huawei.rovanta.test/app?id=com.rovanta.game"},
      {"com.apple.appstore", "https://apple.rovanta.test/com.rovanta.game/id1000000001",
       "https://apple.rovanta.test/com.rovanta.game/id1000000001?action=write-review"},
      {"from a stick", "https://google.rovanta.test/app?id=com.rovanta.game",
       "https://google.rovanta.test/app?id=com.rovanta.game"}};
  for (const auto& [installer, page, review] : cases) {
    Device::EditProfile().installer = installer;
    EXPECT_EQ(manager->GetUpdateGameLink(), page);
    EXPECT_EQ(manager->GetGameRatingLink(), review);
  }
  manager->gameRatingLink = "https://rovanta.test/rate";
  EXPECT_EQ(manager->GetGameRatingLink(), "https://rovanta.test/rate");
}

TEST_F(Support, OnlyGoodRatingsLeadToTheStore) {
  const auto panel = [] { return Find<RatingPanel>(); };
  manager->ShowRatePopup();
  manager->ShowRatePopup();
  app.Step();
  ASSERT_EQ(FindAll<RatingPanel>().size(), 1u);
  EXPECT_FALSE(panel()->acceptButton->interactable);
  for (const int count : {5, 3}) {
    panel()->Choose(count);
    for (int i = 0; i < 5; ++i)
      EXPECT_EQ(Colour(panel()->stars[i]->colour), Theme::ColourNamed(i < count ? "star" : "faint")) << i;
  }
  panel()->Accept();
  EXPECT_TRUE(panel()->feedbackPage->Active());
  for (const auto leave : {&RatingPanel::SkipFeedback, &RatingPanel::Later, &RatingPanel::Close}) {
    (panel()->*leave)();
    app.Step();
    EXPECT_FALSE(RatePromptGate::Check(5)) << "too soon";
    EXPECT_EQ(RatePromptGate::RatePopupCount(), 0);
    RatePromptGate::SetNextRateTicks(0);
    manager->ShowRatePopup();
    app.Step();
    ASSERT_TRUE(panel()) << "the prompt appears again on another day";
  }
  panel()->Close();
  app.Step();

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
  EXPECT_FALSE(RatePromptGate::Check(5)) << "the player is asked three times at most";
}

TEST_F(Support, FiveStarsOfferAReviewInTheStore) {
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
  EXPECT_FALSE(RatePromptGate::RateEnabled()) << "the player isn't asked again";
  EXPECT_FALSE(Find<RatingPanel>());
}

}  // namespace
