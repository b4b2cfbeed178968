#include "engine/interface/Button.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/OpenAddress.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/shared/online/auth/AuthController.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/save/cloud/CloudFiles.h"
#include "game/shared/save/cloud/HybridSaveBackend.h"
#include "game/shared/save/files/StashedSaves.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"
#include "services/Answers.h"
#include "services/Settings.h"
#include "tests/StepUntil.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

using StandardModules::SaveSystem::SaveMode;
using StandardModules::SaveSystem::Backends::HybridSaveBackend;
namespace cloud = StandardModules::SaveSystem::Backends::cloud;

// A guest who plays with a cloud save, and opens the settings.
struct AccountFixture : PlayerFixture {
  SettingsMenu* menu = nullptr;

  void SetUp() override {
    PlayerFixture::SetUp();
    SaveFileManager::Config = {"https://saves.rovanta.test", SaveMode::Hybrid};
    Accounts::SignInAnonymously();
    app.Run(0.1f);
    AuthController::State = AuthState::SignedIn;
    Start();
    (new SceneObject)->Add<AndroidBackButtonHandler>();
    menu = CopyObject(Template::Load("ui/settings"))->Get<SettingsMenu>();
    app.Step();
  }
  void Start() {
    SaveFileManager::TableOfContents.clear();
    SaveFileManager::UseBackend(std::make_unique<HybridSaveBackend>());
    StepUntil(app,
              [] { return IsOneOf(SaveFileManager::LoadedStatus(), {LoadStatus::Loaded, LoadStatus::LoadFailed}); });
  }
  bool CloudHas(int level) {
    return StepUntil(
        app,
        [&] {
          SaveFileManager::FinishSaving();
          const auto read = cloud::Db().Read(cloud::GetReference("Quests"));
          StepUntil(app, [&] { return read.Done(); });
          return read.Value().is_object() && read.Value()["level"]["value"] == level;
        },
        10);
  }
  void Play(int level) {
    SaveFileManager::GetSaveFile("Quests").Set("level", level, true);
    app.Step();
    SaveFileManager::FinishSaving();
  }
  static int Level() { return SaveFileManager::GetSaveFile("Quests").Get<int>("level"); }
  // Presses a button of the menu and answers its questions: 0 is the left button, 1 the right one. Returns the title of
  // the dialog that follows.
  std::string Press(void (SettingsMenu::*button)(), const std::vector<size_t>& answers) {
    (menu->*button)();
    for (const size_t answer : answers) {
      StepUntil(app, [] { return SystemDialog::Current(); });
      SystemDialog::Answer(answer);
    }
    StepUntil(app, [] { return SystemDialog::Current(); });
    return SystemDialog::Current() ? SystemDialog::Current()->title : "";
  }
  std::string DeleteAccount() { return Press(&SettingsMenu::DeleteAccountPressed, {1, 1}); }
};

TEST_F(AccountFixture, AFailedDeletionChangesNothing) {
  Play(1);
  ASSERT_TRUE(CloudHas(1));
  int level = 1;
  for (const char* service : {"database.delete", "accounts.delete"}) {
    SCOPED_TRACE(service);
    Answers::Of(service).failure = "out of order";
    EXPECT_EQ(DeleteAccount(), "Failed to delete account");
    SystemDialog::Answer(0);
    Answers::Of(service).failure = "";
    EXPECT_TRUE(CloudHas(level)) << "a copy that was removed is written again";
    Play(++level);
    EXPECT_TRUE(CloudHas(level)) << "saving goes on";
    EXPECT_TRUE(Accounts::Current());
  }
}

TEST_F(AccountFixture, DeletingTheAccountLeavesNoData) {
  Play(1);
  ASSERT_TRUE(CloudHas(1));
  const std::string node = cloud::GetReference("Quests");
  bool nameIsFree = false;
  SettingsMenu::releaseName = [&] {
    nameIsFree = true;
    return Task<>::Begin();  // never answered
  };
  EXPECT_EQ(DeleteAccount(), "Account deleted successfully");
  EXPECT_TRUE(nameIsFree);
  const auto read = cloud::Db().Read(node);
  StepUntil(app, [&] { return read.Done(); });
  EXPECT_TRUE(read.Value().is_null());
  EXPECT_FALSE(Accounts::Current());
  EXPECT_TRUE(SaveFileManager::IsWiped());
}

// The ways to sign in, with the provider that the account then has.
const struct {
  const char* name;
  void (SettingsMenu::*button)();
  std::string_view provider;
} ways[] = {{"Google", &SettingsMenu::SignInWithGooglePressed, Accounts::google},
            {"Apple", &SettingsMenu::SignInWithApplePressed, Accounts::apple}};

TEST_F(AccountFixture, SigningInNeedsAConnection) {
  for (const auto& way : ways) {
    SCOPED_TRACE(way.name);
    Accounts::SignOut();
    Device::EditProfile().connectivity = Connectivity::None;
    EXPECT_EQ(Press(way.button, {1}), "Sign in failed");
    EXPECT_FALSE(Accounts::Current());
    SystemDialog::Answer(0);
    Device::EditProfile().connectivity = Connectivity::Wifi;
  }
}

TEST_F(AccountFixture, SigningInAsksBeforeReplacingTheGame) {
  bool trucksLeftHere = false;
  for (const auto& way : ways) {
    SCOPED_TRACE(way.name);
    Play(3);
    const std::string guest = AuthController::UserId();
    EXPECT_EQ(Press(way.button, {1}), "You're signed in");
    SystemDialog::Answer(0);
    EXPECT_EQ(AuthController::UserId(), guest) << "the player's own game continues";
    ASSERT_TRUE(CloudHas(3));

    for (const auto& file : Files::List(Files::DataFolder())) Files::Delete(file);  // a new phone
    Accounts::SignOut();
    Accounts::SignInAnonymously();
    ASSERT_TRUE(StepUntil(app, [&] { return AuthController::IsSignedIn() && AuthController::UserId() != guest; }));
    Start();
    Play(1);
    AuthController::State = AuthState::NotInitialized;  // as it stays after a slow start
    EXPECT_EQ(Press(way.button, {1}), "This account already has a saved game");
    AuthController::State = AuthState::SignedIn;
    EXPECT_EQ(SystemDialog::Current()->message.find("keep your trucks") == std::string::npos, trucksLeftHere);
    SystemDialog::Answer(0);
    EXPECT_NE(AuthController::UserId(), guest);
    Play(2);
    ASSERT_TRUE(CloudHas(2)) << "after declining, the local game continues";
    EXPECT_EQ(Press(way.button, {1, 1}), "You're signed in");
    EXPECT_EQ(AuthController::UserId(), guest);
    SaveFileManager::ResumeSaving();  // the next run
    Start();
    EXPECT_EQ(Level(), 3);
    SystemDialog::Answer(0);
    StashedSaves::Put("Ava");
    trucksLeftHere = true;
  }
}

TEST_F(AccountFixture, SigningOutWaitsForTheCloudAndDeletesNothing) {
  EXPECT_EQ(Press(&SettingsMenu::SignInWithGooglePressed, {1}), "You're signed in");
  SystemDialog::Answer(0);
  const Account mine = *Accounts::Current();
  Answers::Of("database") = {.failure = "out of order"};
  Play(4);
  EXPECT_EQ(Press(&SettingsMenu::SignOutAndRestartPressed, {1}), "You're still signed in");
  SystemDialog::Answer(0);
  EXPECT_TRUE(Accounts::Current());
  Answers::Of("database") = {};
  EXPECT_EQ(Press(&SettingsMenu::SignOutAndRestartPressed, {1}), "You're signed out");
  EXPECT_FALSE(Accounts::Current());
  const auto again = Accounts::SignIn({std::string(Accounts::google), "player@rovanta.test", "", "", ""});
  ASSERT_TRUE(StepUntil(app, [&] { return again.Done(); }));
  EXPECT_EQ(again.Value().id, mine.id);
  EXPECT_TRUE(CloudHas(4));
}

TEST_F(AccountFixture, OnlyTheOwnerCanDeleteAnAccount) {
  EXPECT_EQ(Press(&SettingsMenu::SignInWithApplePressed, {1}), "You're signed in");
  SystemDialog::Answer(0);
  const std::string id = AuthController::UserId();
  Settings::Set("accounts.player", "another@rovanta.test");
  EXPECT_EQ(Press(&SettingsMenu::DeleteAccountPressed, {1, 1, 1}), "Failed to delete account");
  SystemDialog::Answer(0);
  EXPECT_EQ(AuthController::UserId(), id) << "the other account must not replace the current one";
  Settings::Set("accounts.player", "player@rovanta.test");
  EXPECT_EQ(Press(&SettingsMenu::DeleteAccountPressed, {1, 1, 1}), "Account deleted successfully");
  EXPECT_FALSE(Accounts::Current());
}

TEST_F(AccountFixture, TheBackKeyDoesNotCloseTheMenuWhileItWaits) {
  CopyObject(Template::Load("ui/system_dialog"));
  app.Step();
  const Ref<SettingsMenu> open = menu;
  const auto tap = [&](const char* key) {
    for (const bool down : {false, true, false}) {
      Input::SetKey(key, down);
      app.Step();
    }
  };
  const auto back = [&] { tap("Escape"); };
  menu->DeleteAccountPressed();
  tap("Return");
  EXPECT_FALSE(SystemDialog::Current()) << "Return must not delete the account";
  menu->SignOutAndRestartPressed();
  back();
  EXPECT_FALSE(SystemDialog::Current()) << "the back key means no";
  ASSERT_TRUE(open);

  QvPrefs::SetBool(AuthController::googleKey, true);
  Answers::Of("accounts.delete") = {.delay = 0.5f, .failure = "out of order"};
  menu->SignOutAndRestartPressed();
  SystemDialog::Answer(1);
  back();
  ASSERT_TRUE(open) << "the menu stays open to report the result";
  ASSERT_TRUE(StepUntil(app, [] { return SystemDialog::Current(); }));
  EXPECT_EQ(SystemDialog::Current()->title, "Failed to delete account");
  EXPECT_FALSE(Accounts::Current()) << "the player is signed out all the same";
  EXPECT_FALSE(QvPrefs::GetBool(AuthController::googleKey));
}

TEST_F(AccountFixture, LinksOpenTheRightPages) {
  const std::string site = "https://rovanta.test/";
  Settings::Set("support.community", site + "chat");
  Settings::Set("support.privacyPolicy", site + "privacy");
  Settings::Set("support.termsOfUse", site + "terms");
  (new SceneObject)->Add<QvGameManager>();
  const struct {
    const char *label, *asks;
    std::string opens;
  } cases[] = {{"RATE US", "Rate Us", QvGameManager::Instance()->GetGameRatingLink()},
               {"CONTACT US", "We appreciate your feedback", "mailto:support@rovanta.test"},
               {"DISCORD", "Discord", site + "chat"},
               {"PRIVACY POLICY", "Privacy Policy", site + "privacy"},
               {"TERMS OF USE", "Terms of Use", site + "terms"}};
  const auto buttons = menu->object->AllInChildren<Button>(Inactive::Include);
  for (const auto& c : cases) {
    SCOPED_TRACE(c.label);
    const auto button = std::ranges::find_if(buttons, [&](const Button* one) { return one->label == c.label; });
    ASSERT_NE(button, buttons.end());
    (*button)->Press();
    ASSERT_TRUE(SystemDialog::Current());
    EXPECT_EQ(SystemDialog::Current()->title, c.asks);
    SystemDialog::Answer(1);
    EXPECT_EQ(LastOpened().back(), c.opens);
  }
}

}  // namespace
