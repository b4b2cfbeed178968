#include "engine/platform/Files.h"
#include "engine/platform/Input.h"
#include "engine/platform/SystemDialog.h"
#include "game/online/auth/AuthController.h"
#include "game/save/QvPrefs.h"
#include "game/save/cloud/CloudFiles.h"
#include "game/save/cloud/HybridSaveBackend.h"
#include "game/screens/SettingsMenu.h"
#include "game/ui/AndroidBackButtonHandler.h"
#include "services/Answers.h"
#include "tests/StepUntil.h"
#include "tests/game/save/PlayerFixture.h"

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
    SaveFileManager::TableOfContents.clear();
    SaveFileManager::UseBackend(std::make_unique<HybridSaveBackend>());
    StepUntil(app, [] { return SaveFileManager::LoadedStatus() <= LoadStatus::LoadFailed; });
    (new SceneObject)->Add<AndroidBackButtonHandler>();
    menu = CopyObject(Template::Load("ui/settings"))->Get<SettingsMenu>();
    app.Step();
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
  // Answers both questions with yes, and gives the title of the dialog that follows.
  std::string DeleteAccount() {
    menu->DeleteAccountPressed();
    for (int i = 0; i < 2; ++i) SystemDialog::Answer(1);
    StepUntil(app, [] { return SystemDialog::Current(); });
    return SystemDialog::Current() ? SystemDialog::Current()->title : "";
  }
};

TEST_F(AccountFixture, ADeletionThatFailsLeavesEverythingAsItWas) {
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

TEST_F(AccountFixture, ADeletionLeavesNothing) {
  Play(1);
  ASSERT_TRUE(CloudHas(1));
  const std::string node = cloud::GetReference("Quests");
  EXPECT_EQ(DeleteAccount(), "Account deleted successfully");
  const auto read = cloud::Db().Read(node);
  StepUntil(app, [&] { return read.Done(); });
  EXPECT_TRUE(read.Value().is_null());
  EXPECT_FALSE(Accounts::Current());
  EXPECT_TRUE(SaveFileManager::IsWiped());
}

TEST_F(AccountFixture, TheBackKeyLeavesTheMenuAloneBelowAQuestionAndWhileAServiceWorks) {
  CopyObject(Template::Load("ui/system_dialog"));
  app.Step();
  const Ref<SettingsMenu> open = menu;
  const auto back = [&] {
    for (const bool down : {false, true, false}) {
      Input::SetKey("Escape", down);
      app.Step();
    }
  };
  menu->SignOutAndRestartPressed();
  back();
  EXPECT_FALSE(SystemDialog::Current()) << "it means no";
  ASSERT_TRUE(open);

  QvPrefs::SetBool("PreloadSignInGoogle", true);
  Answers::Of("accounts.delete") = {.delay = 0.5f, .failure = "out of order"};
  menu->SignOutAndRestartPressed();
  SystemDialog::Answer(1);
  back();
  ASSERT_TRUE(open) << "or nobody would hear of the end";
  ASSERT_TRUE(StepUntil(app, [] { return SystemDialog::Current(); }));
  EXPECT_EQ(SystemDialog::Current()->title, "Failed to delete account");
  EXPECT_FALSE(Accounts::Current()) << "signed out all the same";
  EXPECT_FALSE(QvPrefs::GetBool("PreloadSignInGoogle"));
}

}  // namespace
