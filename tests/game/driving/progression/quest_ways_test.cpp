#include <gtest/gtest.h>

#include "engine/scene/App.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/gameplay/LevelManager.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/progression/quests/QuestsScreen.h"
#include "game/driving/progression/racepass/QuestsRacePassScreen.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/driving/screens/GenericInfoManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/screens/SettingsMenu.h"
#include "game/driving/screens/hud/PopupAskGas.h"
#include "game/driving/screens/map/MissionScreen.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/ui/motion/UIParticleController.h"
#include "tests/StepUntil.h"

namespace {

// Returns the name of the screen that the player sees.
std::string Place() {
  const CanvasManager& canvas = *CanvasManager::Instance();
  if (Find<SettingsMenu>()) return "settings";
  if (canvas.popupAskGas->object->Active()) return "gas";
  if (canvas.newShopPopUp->object->Active()) return "crates";
  if (GameplayManager::IsIn(GameState::IN_MISSION_SCREEN))
    return fmt::format("map, {}", NameOf(canvas.missionScreenUI->currentMission->markerType));
  return fmt::format("garage, {}", NameOf(GarageCarViewState::CurrentView()));
}

// With the whole game running, the player presses GO next to quests that lead to different places.
TEST(QuestWays, TheGoButtonOpensTheRightScreen) {
  TestApp app;
  App::Start();
  const auto carIsShown = [] {
    return GarageCarPreviews::Available() && GarageCarPreviews::Instance()->GetCurrentFocusedCar();
  };
  ASSERT_TRUE(StepUntil(app, [&] { return ScreenQueue::IsFree() && carIsShown(); }, 120));
  PlayerInfo& player = *PlayerInfo::Instance();
  player.userData->freeGasGiven = true;
  player.SetEnergy(5);
  player.AddCurrency(ResourceType::BronzeKey, 1);
  player.AddCurrency(ResourceType::Coin, 100);
  app.Step();
  EXPECT_TRUE(Find<UIParticleController>()) << "rewards have to fly to their counter";

  using enum QuestType;
  const struct {
    QuestType kind;
    std::vector<MissionMarkerType> missions;  // mission types that count for the quest
    const char* place;
  } cases[] = {{LogIn, {}, "settings"},
               {RefillGasTank, {}, "gas"},
               {OpenCrates, {}, "crates"},
               {UpgradeCar, {}, "garage, Upgrade"},
               {ChangeSkin, {}, "garage, Customize"},
               {PurchaseSkins, {}, "garage, Customize"},
               {EarnCoins, {}, "map, Grind"},
               {CompleteEventLevels, {}, "map, Event"},
               {TravelDistance, {}, "map, FreeRoam"},
               {StartLevels, {MissionMarkerType::Story, MissionMarkerType::Grind}, "map, Story"},
               {CompleteLevels, {MissionMarkerType::Boss}, "map, Boss"}};
  auto& window = *Find<QuestsRacePassScreen>(Inactive::Include);
  const auto pressGo = [&](QuestType kind, const std::vector<MissionMarkerType>& missions, int zone) {
    window.ShowQuestsScreen();
    app.Run(0.5f, 0.05f);
    QuestListItem& quest = *window.questsScreen->_dailyQuestsListItems.front();
    quest.SetQuestInfo("", "", false, {}, {}, kind, missions, 0, 1);
    EXPECT_TRUE(quest.goButton->Active()) << NameOf(kind);
    player.userData->currentZoneId = zone;
    quest.OnGoPress();
    app.Run(1.5f, 0.05f);
  };
  constexpr int firstZone = 0, closedZone = 1;  // the player may have looked at a closed one on the map
  while (!player.IsZoneCleared(firstZone))
    player.userData->gameProgress.Change(
        [](GameProgressData& progress) { progress.MissionComplete(firstZone, int(MissionMarkerType::Boss)); });
  pressGo(EarnCoins, {}, firstZone);
  EXPECT_EQ(player.CurrentZoneId(), firstZone) << "the next zone is open, but the player has no car for it";
  player.ResetMissionProgress(firstZone, MissionMarkerType::Boss);
  GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE);
  app.Run(1, 0.05f);
  pressGo(CompleteEventLevels, {}, firstZone);
  const GenericInfoMessage& notice = *CanvasManager::Instance()->genericInfoManager->genericTextMessage;
  EXPECT_EQ(notice.titleText->Words(), "Special Event: Locked") << "the map hides it from players without stars";
  for (const char* part : {"Engine", "Brakes", "Body"}) player.UpgradeCarPart(0, part, true);
  GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE);
  app.Run(1, 0.05f);

  for (const auto& c : cases) {
    pressGo(c.kind, c.missions, closedZone);
    EXPECT_EQ(Place(), c.place) << NameOf(c.kind);
    if (GameplayManager::IsIn(GameState::IN_MISSION_SCREEN)) EXPECT_EQ(player.CurrentZoneId(), 0) << NameOf(c.kind);
    CanvasManager::Instance()->CloseDialogs();
    GameplayManager::Instance()->ChangeState(GameState::IN_GARAGE);
    app.Run(1, 0.05f);
  }

  player.AddReward(ResourceType::Car, 1);
  for (const char* part : {"Engine", "Turbo", "Brakes", "Body", "Wheels"})
    for (int star = 0; star < 5; ++star) player.UpgradeCarPart(1, part, true);
  GameplayManager::Instance()->ChangeState(GameState::IN_MISSION_SCREEN);
  LevelManager::Instance()->UnloadGarage();  // as after a race
  pressGo(UpgradeCar, {}, firstZone);
  EXPECT_TRUE(StepUntil(app, [] { return Place() == "garage, Upgrade"; }));
  EXPECT_EQ(player.CurrentCarId(), 0) << "the new car has all stars already";

  player.SetBronzeKey(0);
  CratesFTUE::SetHasCratesTutorialBeenShown(false);
  pressGo(OpenCrates, {}, closedZone);
  EXPECT_TRUE(Find<CratesFTUE>()->IsRunning()) << "before the first key the shop has no crates";
}

}  // namespace
