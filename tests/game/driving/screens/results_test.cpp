#include "engine/draw/Quads.h"
#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"
#include "engine/play/ScreenFaults.h"
#include "game/driving/player/FirstSteps.h"
#include "game/driving/screens/BossCard.h"
#include "game/driving/screens/results/PopupMissionEnd.h"
#include "game/driving/screens/results/RewardsPanel.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "tests/game/driving/missions/Catalogue.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

std::vector<SharedMission> OneOfEachType() {
  std::map<std::pair<MissionType, bool>, SharedMission> found;
  for (const ZoneMissions& zone : FillCatalogue().missionData)
    for (const auto& [marker, group] : zone)
      for (const SharedMission& mission : group.missions) found.try_emplace({mission->mType, IsBoss(marker)}, mission);
  std::vector<SharedMission> missions;
  for (const auto& [type, mission] : found) missions.push_back(mission);
  return missions;
}

}  // namespace

TEST_F(PlayerFixture, TipsReturnAfterALossInTheTutorial) {
  PopupMissionFail& popup = *Canvas::Show(Template::Load("ui/failure"))->Get<PopupMissionFail>();
  const MissionEnd lost{
      .mission = std::make_shared<MissionData>(), .reason = GameEndReason::OpponentWon, .gap = 14.62f};
  popup.SetTutorialData(lost);
  EXPECT_TRUE(popup.tutorialReason->Words().starts_with("1st place was 14.6 seconds away.\n"));
  EXPECT_FALSE(popup.tipText->ActiveSelf());
  EXPECT_FALSE(popup.panel->GetOrAdd<Group>()->interactable)
      << "buttons are disabled until the player has seen the result";
  app.Run(1.1f);
  EXPECT_TRUE(popup.panel->GetOrAdd<Group>()->interactable);
  popup.SetData(lost);
  EXPECT_TRUE(popup.tipText->ActiveSelf());
}

TEST(BossCard, HasDifferentLastWordsForEveryBossOfAZone) {
  for (const ZoneMissions& zone : FillCatalogue().missionData) {
    std::set<std::string> said;
    for (const auto& [marker, group] : zone)
      for (const SharedMission& mission : group.missions)
        if (IsBoss(marker)) EXPECT_TRUE(said.insert(BossCard::LastWords(*mission)).second) << mission->titleText;
  }
}

TEST_F(PlayerFixture, ResultScreensFitEveryLanguageAndDevice) {
  player->userData->playerTutorialLevel = FirstSteps::Done;
  player->GrantFreeCar({0});
  const std::vector<SharedMission> missions = OneOfEachType();
  const auto look = [&](const char* window, GameEndReason reason, const std::string& where, bool firstSteps = false) {
    SceneObject* shown = Canvas::Show(Template::Load(window));
    Rect::Of(shown)->SetStretch(true);
    shown->SetActive(true);
    PopupMissionEnd& popup = *shown->Get<PopupMissionEnd>();
    app.Run(2.6f, 0.1f);  // until it has opened
    for (const SharedMission& mission : missions) {
      const MissionEnd end{.mission = mission,
                           .reason = reason,
                           .timeSpent = 128.31f,
                           .speed = 131.27f,
                           .passengers = 1,
                           .floor = 5,
                           .distance = 5,
                           .place = 4,
                           .gap = 14.62f};
      firstSteps ? As<PopupMissionFail>(&popup)->SetTutorialData(end) : popup.SetData(end);
      if (popup.end.Won()) {
        shown->GetInChildren<RewardsPanel>()->SetRewards(mission->rewards);  // the full amounts, without counting up
        EXPECT_EQ(popup.positionPanel->ActiveSelf(),
                  mission->mType == MissionType::Race || mission->mType == MissionType::FreeRoam)
            << "only races have a place, including online races in free roaming";
      }
      IsBoss(mission->markerType) ? app.Run(1.2f, 0.1f) : app.Step();  // until the boss card is shown
      Canvas::DrawAll();
      Quads::Clear();
      for (const std::string& fault : ScreenFaults())
        ADD_FAILURE() << where << ", " << mission->titleText << ", " << NameOf(reason) << ": " << fault;
    }
    Destroy(shown->Root());
    app.Step();
  };
  for (const LocalizedLanguage& language : std::vector(LocalizationManager::Instance()->Languages())) {
    LocalizationManager::Instance()->SetLocalizedLanguage(language);
    for (const char* device : {"phone", "small_phone", "tablet"})
      for (const ScreenOrientation held : {ScreenOrientation::LandscapeLeft, ScreenOrientation::Portrait}) {
        Screen::ShowDevice(device, held);
        app.Step();
        const std::string where = language.languageName + ", " + device + (Screen::IsPortrait() ? " in portrait" : "");
        look("ui/success", GameEndReason::Success, where);
        look("ui/failure", GameEndReason::OpponentWon, where);
        look("ui/failure", GameEndReason::WrongRoute, where);
        look("ui/failure", GameEndReason::OpponentWon, where, true);
      }
  }
}
