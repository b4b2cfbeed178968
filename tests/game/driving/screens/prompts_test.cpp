#include "engine/platform/Input.h"
#include "engine/platform/SystemDialog.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/panels/UpgradeBadge.h"
#include "game/driving/garage/panels/UpgradesPanel.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/hud/DrivingHUDModernizer.h"
#include "game/driving/screens/hud/PopupAskGas.h"
#include "game/driving/screens/hud/RacePrompts.h"
#include "game/driving/screens/map/FreeRoamPopup.h"
#include "game/driving/screens/map/MissionInfoPanel.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/screens/map/MissionSpot.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/AndroidBackButtonHandler.h"
#include "tests/game/driving/missions/Catalogue.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

struct PromptFixture : PlayerFixture {
  CanvasManager* canvas = nullptr;
  void SetUp() override {
    PlayerFixture::SetUp();
    (new SceneObject)->Add<AndroidBackButtonHandler>();
    canvas = CopyObject(Template::Load("ui/canvas"))->Get<CanvasManager>();
    app.Step();
  }
  PopupMessage& Message() { return *canvas->popupMessage; }
};

TEST_F(PromptFixture, TimeResumesHoweverAPromptIsClosed) {
  RacePrompt& prompt = *canvas->popupAskRewind->Get<RacePrompt>();
  const struct {
    const char* how;
    std::function<void()> close;
  } cases[] = {
      {"its button", [&] { prompt.OnCloseButton(); }},
      {"the back key", [&] { prompt.OnAndroidBackButtonPressed(); }},
      {"deactivated with its screen", [&] { canvas->object->SetActive(false); }},
      {"bought, and the message read",
       [&] {
         player->SetDiamond(100);
         prompt.Purchase();
         EXPECT_EQ(Time::scale, 0) << "the game is paused while the message is open";
         Message().okButton->Press();
       }},
      {"bought, and another message in its place",
       [&] {
         prompt.Purchase();
         canvas->ShowOKMessagePopup("Somebody else has something to say.");
         EXPECT_EQ(Time::scale, 0);
         Message().OnAndroidBackButtonPressed();
       }},
      {"destroyed", [&] { Destroy(canvas->object); }},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.how);
    canvas->object->SetActive(true);
    canvas->ShowRewindPopup();
    EXPECT_EQ(Time::scale, 0);
    c.close();
    app.Step();
    EXPECT_EQ(Time::scale, 1);
  }
}

TEST_F(PromptFixture, SystemDialogsPauseTheGame) {
  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  manager->SetEnabled(false);  // skips the loading stages
  manager->stage = LoadingStage::EndOfStartup;
  canvas->object->SetActive(false);  // leaves only the car's pedals to press
  CopyObject(Template::Load("ui/system_dialog"));
  app.Step();
  for (const char* question : {"Buy it?", "And this?"}) SystemDialog::Show("Store", question, {"OK", {}});
  for (int unanswered = 2; unanswered > 0; --unanswered) {
    app.Run(2);
    EXPECT_EQ(Time::scale, 0) << unanswered;
    SystemDialog::Answer(0);
  }
  EXPECT_EQ(Time::scale, 1);
}

TEST_F(PromptFixture, TheBackKeyAnswersOneQuestionAtATime) {
  std::string answer;
  canvas->ShowNosPopup();
  canvas->AskYesNoPopup(
      "First?", "YES", [&] { answer = "yes"; }, "NO",
      [&] {
        answer = "no";
        canvas->AskCustomYesNoButton(
            "Second?", "YES", {}, "BUY", [&] { answer = "buy"; }, "NEITHER", [&] { answer = "neither"; }, {});
      });
  canvas->popupAskNos->SetActive(false);  // the lower window closes first
  for (const char* expected : {"no", "neither"}) {
    Input::SetKey("Escape", true);
    app.Step();
    EXPECT_FALSE(Input::Pressed("Escape")) << "buttons behind the question must not see the key";
    Input::SetKey("Escape", false);
    app.Step();
    EXPECT_EQ(answer, expected);
  }
  EXPECT_FALSE(AndroidBackButtonHandler::Instance()->HasActiveDialogs());

  answer.clear();
  for (const char* key : {"Escape", "Pad B"}) {
    canvas->WarnPopup("Hard. Go on?", "GARAGE", [&] { answer = "garage"; }, "GO ON", [&] { answer = "go on"; });
    app.Step();
    Input::SetKey(key, true);
    app.Step();
    Input::SetKey(key, false);
    app.Step();
    EXPECT_FALSE(Message().object->Active()) << key;
    EXPECT_EQ(answer, "") << key << " is no answer to a warning";
  }
}

TEST_F(PromptFixture, AMessageShowsNothingOfThePreviousOne) {
  using enum CanvasManager::Imagetype;
  for (const auto picture : {GuideA, None}) {
    canvas->AskYesNoImagePopup("Ready?", "YES", {}, "NO", {}, picture);
    EXPECT_EQ(Message().genericPopupImagePanel->object->Active(), picture != None);
    Message().noButton->Press();
  }
  canvas->AskCustomYesNoButton("Now?", "YES", {}, "NO", {}, "LATER", {}, {});
  EXPECT_TRUE(Message().customButton->object->Active());
  canvas->AskYesNoPopup("Really?", "YES", {}, "NO", {});
  EXPECT_FALSE(Message().customButton->object->Active());
  for (const bool finger : {true, false}) {
    canvas->ShowOKMessagePopup("Well then.", finger, "OK", {});
    EXPECT_EQ(Message().buttonFinger->Active(), finger);
    EXPECT_FALSE(Message().yesButton->object->Active());
    Message().okButton->Press();
  }
  std::string agreed;  // the second question comes before the first one is answered
  for (const char* question : {"Sell it?", "Race?"})
    canvas->AskYesNoPopup(question, "YES", [&, question] { agreed += question; }, "NO", {});
  Message().yesButton->Press();
  EXPECT_EQ(agreed, "Race?");
}

TEST_F(PromptFixture, BossesRefuseBeginnersInPerson) {
  MissionData mission;
  mission.titleText = "Granny Torque";
  canvas->ShowSelectOtherMission(mission);
  const Image& face = *canvas->refusingBoss->face;
  EXPECT_TRUE(face.object->Active());
  EXPECT_TRUE(face.picture->path.ends_with("/Granny Torque")) << face.picture->path;
}

TEST_F(PromptFixture, NoticesMakeWayForNewerOnesAndForQuestions) {
  GenericInfoManager& notices = *canvas->genericInfoManager;
  const auto shownNotice = [&] {
    app.Step();
    const GenericInfoMessage& box = *notices.genericTextMessage;
    return box.object->Active() ? box.infoText->Words() : "";
  };
  constexpr float whileShown = 3.6f;  // seconds
  for (const char* notice : {"first", "second"}) {
    canvas->ShowGenericText("", notice, true);
    EXPECT_EQ(shownNotice(), notice);
  }
  app.Run(whileShown);
  EXPECT_EQ(shownNotice(), "");

  canvas->ShowGenericText("Title", "clicked", true);
  EXPECT_EQ(shownNotice(), "clicked");
  const Rect& box = *Rect::Of(notices.genericTextMessage->object);
  for (const bool held : {true, false}) {
    Input::SetPointer(0, canvas->Get<Canvas>()->ToPixels(box.Middle()), held);
    app.Step();
  }
  EXPECT_EQ(shownNotice(), "");

  GameplayManager::Instance()->countdownStarted = true;
  GameplayManager::Instance()->gameState = GameState::GAME_PAUSE;  // as after a rewind
  canvas->ShowGenericText("", "from the countdown", true);
  EXPECT_EQ(shownNotice(), "") << "the next number would hide it for good";
  GameplayManager::Instance()->countdownStarted = false;
  EXPECT_EQ(shownNotice(), "from the countdown");
  app.Run(whileShown);

  canvas->ShowOKMessagePopup("Hello");
  for (const char* notice : {"later", "last"}) canvas->ShowGenericText("", notice, true);
  EXPECT_EQ(shownNotice(), "");
  Message().okButton->Press();
  for (const char* notice : {"later", "last", ""}) {
    EXPECT_EQ(shownNotice(), notice);
    app.Run(whileShown);
  }

  canvas->ShowGenericText("", "from the garage", true);
  EXPECT_EQ(shownNotice(), "from the garage");
  canvas->ShowAdRewardPopup(false);
  EXPECT_EQ(shownNotice(), "") << "a notice must not cover the title of the window";
  canvas->ShowGenericText("", "from the window", true);
  EXPECT_EQ(shownNotice(), "from the window");
}

TEST_F(PromptFixture, AClearedZoneIsAnnouncedOnce) {
  FillCatalogue();
  player->userData->playerTutorialLevel = FirstSteps::Done;
  GameplayManager::Instance()->currentMissionData =
      MissionDataManager::Instance()->GetMissionData(0, MissionMarkerType::Boss, 0);
  canvas->SwitchToMissionScreen(nullptr);
  EXPECT_FALSE(Message().object->Active());
  while (!player->IsZoneCleared(0))
    player->userData->gameProgress.Change(
        [](GameProgressData& progress) { progress.MissionComplete(0, int(MissionMarkerType::Boss)); });
  for (const bool first : {true, false}) {
    player->userData->currentZoneId = 0;
    canvas->SwitchToMissionScreen(nullptr);
    EXPECT_EQ(Message().object->Active(), first);
    EXPECT_EQ(canvas->missionScreenUI->nextZoneFinger->ActiveSelf(), first)
        << "the next zone is pointed out until it has been opened";
    if (!first) continue;
    EXPECT_TRUE(Message().descriptionText->Words().starts_with("<b>Zone 1 Complete!</b>"));
    Message().okButton->Press();
    EXPECT_EQ(player->CurrentZoneId(), 1);
    Message().object->SetActive(false);
  }
  player->userData->currentZoneId = 1;
  player->userData->lastPlayedZoneIdClip = 0;
  canvas->ShowReturnToPreviousZoneDialog();
  Message().OnAndroidBackButtonPressed();
  EXPECT_EQ(player->CurrentZoneId(), 1) << "the back key doesn't choose one of the two ways";
  EXPECT_EQ(player->LastPlayedZoneIdClip(), 0) << "the sale would begin now, and end unseen";
  player->userData->currentZoneId = 0;

  player->userData->completedCurrentEventMission = true;
  canvas->missionScreenUI->HighlightMissionMarker(MissionMarkerType::Boss);
  EXPECT_EQ(canvas->missionScreenUI->missionInfoPanel->progress->Words(), "3/3") << "only events are renewed tomorrow";
}

TEST_F(PromptFixture, UpgradesAreSuggestedOnceADay) {
  player->userData->playerTutorialLevel = FirstSteps::Done;
  player->userData->lastPlayedZoneIdClip = 0;
  player->GrantFreeCar({0});
  player->SetCoin(9000);
  GameplayManager::Instance()->gameState = GameState::IN_MISSION_SCREEN;
  canvas->SwitchToMissionScreen(nullptr);
  const auto expectAsked = [&](bool asked, const char* when) {
    for (UpgradeBadge* badge : FindAll<UpgradeBadge>()) badge->UpdateBadge();
    EXPECT_EQ(canvas->popupAskUpgrade->Active(), asked) << when;
    canvas->popupAskUpgrade->SetActive(false);
  };
  (new SceneObject("Upgrades"))->Add<UpgradesPanel>();
  app.Step();
  expectAsked(false, "the player has opened the upgrades today");
  QvPrefs::SetDate("upgradePromptDay", GameClock::UtcNow().Date().AddDays(-1));
  expectAsked(true, "a day later");
  QvPrefs::SetDate("upgradePromptDay", GameClock::UtcNow().Date().AddDays(-1));
  expectAsked(false, "the player has answered today");
}

TEST_F(PromptFixture, TheFirstRefillIsFreeAndOthersCostDiamonds) {
  player->SetEnergy(2);
  player->SetDiamond(60);
  canvas->ShowAdRewardPopup(true);
  EXPECT_FALSE(canvas->popupAskGas->object->Active());
  for (int i = 0; i < 2; ++i) Message().okButton->Press();
  EXPECT_EQ(player->Energy(), PlayerInfo::maxEnergy);
  EXPECT_EQ(player->Diamond(), 60);

  player->SetEnergy(2);
  canvas->ShowAdRewardPopup(false);
  EXPECT_FALSE(canvas->popupAskGas->showAdButton->Active());
  EXPECT_EQ(canvas->popupAskGas->refillCostText->Words(), "50");
  EXPECT_TRUE(canvas->popupAskGas->passOffer->Active());
  canvas->popupAskGas->PurchaseFullGas();
  EXPECT_EQ(player->Energy(), PlayerInfo::maxEnergy);
  EXPECT_EQ(player->Diamond(), 10);
  EXPECT_FALSE(canvas->popupAskGas->object->Active());

  (new SceneObject)->Add<QvGameManager>()->isVip = true;
  player->SetEnergy(2);
  player->SetDiamond(30);
  canvas->ShowAdRewardPopup(false);
  EXPECT_EQ(canvas->popupAskGas->refillCostText->Words(), "25");
  EXPECT_FALSE(canvas->popupAskGas->passOffer->Active());
  canvas->popupAskGas->PurchaseFullGas();
  EXPECT_EQ(player->Diamond(), 5) << "half the price for members";
}

TEST_F(PromptFixture, FreeRoamStartsOnlyWhenChosen) {
  auto& popup = *canvas->object->GetInChildren<UI::FreeRoamPopup>(Inactive::Include);
  int roams = 0, matches = 0;
  const auto open = [&] { popup.Open([&] { ++roams; }, [&] { ++matches; }); };
  open();
  EXPECT_TRUE(popup.object->Active());
  popup.OnAndroidBackButtonPressed();
  EXPECT_FALSE(popup.object->Active());
  EXPECT_EQ(roams + matches, 0);
  open();
  popup.playButtonText->Press();
  EXPECT_FALSE(popup.object->Active());
  open();
  popup.StartCustomMatch();
  EXPECT_EQ(roams, 1);
  EXPECT_EQ(matches, 1);

  QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
  for (const bool member : {false, true}) {
    manager->isVipPremium = member;
    open();
    EXPECT_EQ(popup.vipButton->Active(), !member) << "membership is offered to everybody else";
    EXPECT_EQ(popup.customMatchButton->Active(), member) << "members can open a private city";
  }
}

TEST(MissionMap, HasAnIconForEachMissionType) {
  TestApp app;
  const auto spots = Template::Load("ui/mission_map")->AllInChildren<MissionSpot>(Inactive::Include);
  EXPECT_FALSE(spots.empty());
  for (const MissionSpot* spot : spots)
    for (int kind = 0; !NameOf(MissionType(kind)).empty(); ++kind)
      EXPECT_TRUE(spot->gameModeSprites.contains(MissionType(kind)))
          << spot->object->name << " has no icon for " << NameOf(MissionType(kind));
}

TEST(DrivingOverlay, ShortensRoomNamesAndFindsDistricts) {
  const std::string dot = "<color=#38E89E>●</color>  ";
  EXPECT_EQ(DrivingHUDModernizer::FormatCompactRoomText("Room: R1 Players: 2/8 Bundle Version: 1.0.3", false),
            dot + "R1  •  2/8");
  EXPECT_EQ(DrivingHUDModernizer::FormatCompactRoomText("Lobby Bundle Version: 2", false), dot + "Lobby");
  EXPECT_EQ(DrivingHUDModernizer::FormatCompactRoomText("", true), "Searching...");
  const struct {
    vec3 position;
    std::string id;
  } cases[] = {{{100, 0, 1100}, "causeway"},
               {{100, 0, 1000}, "rizirod_w"},
               {{600, 0, 0}, "emeraldhills"},
               {{0, 0, 0}, "downtown"}};
  for (const auto& c : cases) EXPECT_EQ(DrivingHUDModernizer::ResolveDistrictAt(c.position).id, c.id);
}

}  // namespace
