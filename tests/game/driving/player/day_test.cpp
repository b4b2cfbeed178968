#include "engine/assets/Resources.h"
#include "engine/platform/Notifications.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/LiveRaceRewardsSystem.h"
#include "game/driving/player/FirstSteps.h"
#include "game/shared/shop/Purchaser.h"
#include "game/shared/startup/NotificationsManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "tests/game/driving/player/PlayerFixture.h"

namespace {

// From one evening to the next, the game is played, left open in the background, closed and opened again.
struct ADay : PlayerFixture {
  Ref<SceneObject> scene;
  std::shared_ptr<MissionData> event = std::make_shared<MissionData>();

  void SetUp() override {
    PlayerFixture::SetUp();
    Time::SetFakeUtc(DateTime(2026, 6, 1, 20, 0, 0).Ticks());
    player->userData->playerTutorialLevel = FirstSteps::Done;
    MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
    event->zoneId = 0;
    event->markerType = MissionMarkerType::Event;
    event->MissionNumber = 1;
    event->cost = {ResourceType::EventAttempt, 1};
    event->conditions[ConditionType::RefreshTime] = 24;
    MissionDataManager::Instance()->missionData[0][MissionMarkerType::Event] = {
        0, MissionMarkerType::Event, 0, {event}};
    Open();
  }
  void Open() {
    scene = new SceneObject;
    scene->Add<NotificationsManager>();
    scene->Add<QvGameManager>();
    scene->Add<Qv::Energy::EnergyTimeHandler>();
    scene->Add<LiveRaceRewardsSystem>();
    scene->Add<Purchaser>()->iapItems = ReadCatalogue(Resources::Text("Data/IapData").value());
    app.Step();
  }
  void Close() {
    Destroy(scene.Get());
    Restart();
  }
  void PlayFor(float minutes) { app.Run(minutes * 60, 1); }
  void Away(double minutes) { Time::AdvanceFakeClock(minutes * 60); }
  void Drive(int missions) { player->SpendResource({ResourceType::Gas, missions}); }
  void WinLiveRaces(int races) {
    for (int i = 0; i < races; ++i) GameplayManager::OnLiveRaceComplete.Raise(true);
  }
  int Wins() { return LiveRaceRewardsSystem::Instance()->GetNumLiveRacesCompleted(); }
  static DateTime Clock() { return QvGameManager::GetUtcNow(); }
};

TEST_F(ADay, BringsGasRewardsAndOffersWhenTheyAreDue) {
  Drive(6);
  EXPECT_EQ(player->Energy(), 4);
  PlayFor(11);
  EXPECT_EQ(player->Energy(), 6) << "a unit every five minutes";
  Away(10);  // the window is hidden, so no frames run
  PlayFor(0.5f);
  EXPECT_EQ(player->Energy(), 8) << "gas that was due in the meantime arrives at once";
  PlayFor(30);
  EXPECT_EQ(player->Energy(), 10);
  EXPECT_EQ(player->RefillTimer(), "0:00");

  WinLiveRaces(3);
  EXPECT_EQ(player->Coin(), 3 * 1900);
  EXPECT_EQ(player->BronzeKey(), 30) << "the third win pays keys";
  EXPECT_EQ(player->GetMissionPlayableInfo(*event), MissionPlayableReason::FreePlayable);
  player->PlayMission(event, MissionPlayableReason::FreePlayable);
  player->RefundMissionStart();
  EXPECT_EQ(player->GetMissionPlayableInfo(*event), MissionPlayableReason::FreePlayable)
      << "a mission that couldn't start costs no attempt";
  player->PlayMission(event, MissionPlayableReason::FreePlayable);
  EXPECT_EQ(player->GetMissionPlayableInfo(*event), MissionPlayableReason::NotEnoughEventAttempts);
  EXPECT_EQ(player->GetNextMissionFreeTime(), DateTime(2026, 6, 2));
  player->MissionComplete(0, *event);
  EXPECT_TRUE(player->IsMissionRewardsOnCooldown()) << "the event pays its rewards once a day";

  const std::string first = player->SaleSkuToShow();
  EXPECT_EQ(first, "rovanta.package.03.zone1.199");
  player->OfferPurchased(first, 1000, 0);
  EXPECT_EQ(player->SaleSkuToShow(), "") << "there is one offer for each zone";

  PlayFor(120);
  Drive(4);
  Close();
  Away(7);
  Open();
  EXPECT_EQ(player->Energy(), 7) << "gas also refills while the game is closed";
  EXPECT_EQ(Wins(), 3) << "still the same day";
  EXPECT_EQ(player->SaleSkuToShow(), "");
  PlayFor(4);
  EXPECT_EQ(player->Energy(), 8) << "the minutes before the game was closed count, too";

  PlayFor(70);
  ASSERT_EQ(Clock().Date(), DateTime(2026, 6, 2));
  WinLiveRaces(1);
  EXPECT_EQ(Wins(), 1) << "the first win of the new day";
  WinLiveRaces(2);
  EXPECT_EQ(player->BronzeKey(), 60);
  WinLiveRaces(12);
  EXPECT_EQ(player->BronzeKey(), 160) << "the eighth win pays keys";
  EXPECT_EQ(player->SilverKey(), 10) << "the fifteenth win pays keys";
  player->SetCurrentEventMissionNumber(2);  // the mission screen offers the day's event
  EXPECT_FALSE(player->IsMissionRewardsOnCooldown());
  EXPECT_EQ(player->GetMissionPlayableInfo(*event), MissionPlayableReason::FreePlayable);

  Drive(10);
  ASSERT_EQ(Notifications::Scheduled().size(), 1u) << "a notification is scheduled for the full tank";
  EXPECT_EQ(Notifications::Scheduled()[0].time, Clock().AddMinutes(50));
  Close();
  Away(20 * 60);
  Open();
  EXPECT_EQ(player->Energy(), 10);
  EXPECT_EQ(Clock().Date(), DateTime(2026, 6, 2));
  EXPECT_EQ(Wins(), 15);
  Away(4 * 60);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::GarageLoaded);
  EXPECT_EQ(Wins(), 0) << "the garage notices the new day";
  player->userData->currentZoneId = 1;
  EXPECT_EQ(player->SaleSkuToShow(), "rovanta.package.03.zone2.299") << "a new zone, a new offer";
}

}  // namespace
