#include <gtest/gtest.h>

#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/platform/SystemDialog.h"
#include "engine/scene/App.h"
#include "game/cards/menus/settings/PlayerProfileForm.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/online/SocialService.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/player/UserData.h"
#include "game/door/GameDoor.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/ui/Fader.h"
#include "services/Settings.h"
#include "tests/StepUntil.h"

using StandardModules::Utils::QvFiles::FileSerializer;

// From the garage into Feast Lane for the first time, and back.
TEST(Door, TheCardGameSuggestsTheNameAndTheGarageIsKept) {
  TestApp app;
  const std::pair<std::string, bool (*)()> files[] = {
      {FileSerializer::GetFilePath(Constants::FileType::Save), &UserData::FinishedLoading},
      {FileSerializer::GetFilePath(Constants::FileType::Inventory), &Inventory::FinishedLoading}};
  for (const auto& [file, loaded] : files)
    std::filesystem::create_symlink(file, file);  // a link to itself can't be opened
  App::Start();
  const auto inGarage = [] { return ScreenQueue::IsFree(); };
  ASSERT_TRUE(StepUntil(app, inGarage, 120));
  PlayerInfo::Instance()->userData->nickname = std::string("Ava");
  PlayerInfo::Instance()->AddCurrency(ResourceType::Coin, 1234);
  const int coins = PlayerInfo::Instance()->Coin();

  ASSERT_TRUE(Screen::ShowDevice("phone", ScreenOrientation::Portrait));
  app.Step();
  EXPECT_TRUE(Screen::IsPortrait());
  for (const auto& [file, loaded] : files) {
    Find<GameDoor>()->ToFeastLane();
    ASSERT_TRUE(SystemDialog::Current()) << "nobody enters without " << file;
    SystemDialog::Answer(0);
    EXPECT_FALSE(Fader::Covering());
    std::filesystem::remove(file);
    ASSERT_TRUE(StepUntil(app, loaded));
  }
  Find<GameDoor>()->ToFeastLane();
  EXPECT_TRUE(StepUntil(app, [] { return Fader::Covering() && Fader::Covering()->cover->alpha == 1; }));
  auto* form = Canvas::Show(Template::Load("ui/cards/player_profile_form"))->GetInChildren<PlayerProfileForm>();
  EXPECT_EQ(form->setUsernameInputField->Words(), "Ava");
  EXPECT_TRUE(StepUntil(app, [] { return !Screen::IsPortrait(); })) << "the card game is shown in landscape";

  (new SceneObject)->Add<GameDoor>()->ToGarage();
  ASSERT_TRUE(StepUntil(app, inGarage, 60));
  EXPECT_EQ(PlayerInfo::Instance()->Coin(), coins);
  EXPECT_EQ(PlayerInfo::Instance()->Nickname(), "Ava");
  EXPECT_TRUE(StepUntil(app, [] { return Screen::IsPortrait(); }));
}

TEST(Door, TheNameInFeastLaneCanBeGivenUpFromTheGarage) {
  services::Settings::Set("social.database", "names-of-a-test");
  TestApp app;
  App::Start();
  ASSERT_TRUE(StepUntil(app, [] { return ScreenQueue::IsFree() && UserData::FinishedLoading(); }, 120));
  const auto holder = [&] {
    const auto read = SocialService::Data().Read(SocialController::PathOfName("Ava"));
    EXPECT_TRUE(StepUntil(app, [&] { return read.Done(); }));
    return read.Value();
  };
  UserData::Instance->SetNickname("Ava");
  SocialController::ClaimName("Ava", {});
  EXPECT_EQ(holder(), UserData::Instance->PhotonUserID());
  SettingsMenu::releaseName();
  EXPECT_TRUE(holder().is_null());
}
