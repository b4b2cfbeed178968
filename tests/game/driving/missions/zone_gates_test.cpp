#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/missions/map/MapZoneSwitch.h"
#include "game/driving/missions/zones/ZoneGates.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/ui/PopupMessage.h"
#include "services/Ads.h"
#include "tests/game/driving/gameplay/RaceFixture.h"

namespace {

// A drive through the open city, up to the gate of the first closed zone.
struct ZoneGatesTest : RaceFixture {
  static constexpr int closed = 1;
  // Metres from where the offer appears to the gate, as set by ZoneGate in tools/city/main.cpp
  static constexpr float toTheGate = 6;
  ZoneGateDisplay* gate = nullptr;

  void SetUp() override {
    RaceFixture::SetUp();
    Answers::Of("ads.show").never = true;  // the test reports the results itself
    QvGameManager* manager = (new SceneObject)->Add<QvGameManager>();
    manager->SetEnabled(false);  // skips the loading stages
    manager->stage = LoadingStage::EndOfStartup;
    GameAdManager::Instance()->WakeUp({});
    CopyObject(Template::Load("ui/canvas"));
    TemporaryZoneUnlocks::Instance();
    game = GameplayManager::Instance();
    app.Run(0.5f);
    StartMission(FreeRide());
    for (ZoneGateDisplay* one : FindAll<ZoneGateDisplay>())
      if (!gate && one->displayedZone == closed) gate = one;
    ASSERT_TRUE(gate);
  }

  PopupMessage& Question() { return *CanvasManager::Instance()->popupMessage; }
  bool Asked() { return Question().object->Active(); }
  SceneObject& Veil() { return *Find<MapZoneSwitch>(Inactive::Include)->zoneOverlays[closed]; }  // on the map
  SceneObject& Offer() { return *gate->object->GetInChildren<ZoneUnlockTrigger>(Inactive::Include)->object; }
  // Puts the car `before` metres in front of the gate, heading for it at `speed` km/h.
  void PlaceCar(float before, float speed) {
    const quat heading = Offer().transform->WorldRotation() * FromEuler({0, 180, 0});
    const vec3 position = Offer().transform->WorldPosition();
    Player()->transform->SetWorldPose(position + heading * vec3(0, 0.5f, toTheGate - before), heading);
    Player()->rigid->SetVelocity(heading * vec3(0, 0, speed / 3.6f));
  }
  float MetresPastGate() { return -(Offer().transform->FromWorld(Player()->transform->WorldPosition()).z + toTheGate); }
};

const AdFacts ad{"unit", "network", "creative", "dsp", "", "REWARDED", 0.5};

TEST_F(ZoneGatesTest, OfferAnAdToAPlayerWhoStops) {
  ASSERT_TRUE(gate->object->Active());
  EXPECT_TRUE(Veil().ActiveSelf()) << "the map covers the closed zone";
  player->userData->currentZoneId = closed;  // shows another page of the map, which opens no zone
  EXPECT_FALSE(player->IsFreeRoamZoneAvailable(closed));
  game->currentMissionData->mType = MissionType::PickUp;
  gate->WatchAdForUnlock();
  EXPECT_FALSE(Asked()) << "nothing is offered during a mission";
  game->currentMissionData->mType = MissionType::FreeRoam;
  PlaceCar(20, 60);
  app.Run(0.5f);
  EXPECT_FALSE(Asked()) << "nothing is offered to a player who drives past";

  PlaceCar(6, 0);
  app.Run(1);
  ASSERT_TRUE(Asked());
  EXPECT_NE(Question().descriptionText->Words().find("zone 2"), std::string::npos);
  Question().yesButton->Press();
  app.Step();
  Ads::showFailed.Raise(AdKind::Rewarded, ad.unit, {});
  app.Run(7);
  EXPECT_FALSE(gate->rewardedUnlockPending);
  EXPECT_FALSE(player->IsFreeRoamZoneAvailable(closed));

  Question().okButton->Press();  // the message that no ad can be shown
  PlaceCar(40, 0);
  app.Run(0.5f);
  EXPECT_FALSE(Asked());
  PlaceCar(6, 0);
  app.Run(1);
  EXPECT_TRUE(Asked()) << "the offer appears at every visit";
}

TEST_F(ZoneGatesTest, AnAdOpensAZoneForOneDrive) {
  PlaceCar(6, 0);
  app.Run(1);
  ASSERT_TRUE(Asked());
  Question().yesButton->Press();
  app.Step();
  Ads::rewarded.Raise(AdKind::Rewarded, ad);
  Ads::closed.Raise(AdKind::Rewarded, ad);
  app.Run(1);
  EXPECT_TRUE(player->IsFreeRoamZoneAvailable(closed));
  EXPECT_FALSE(gate->object->Active() || Veil().ActiveSelf());
  PlaceCar(10, 60);
  app.Run(2);
  EXPECT_GT(MetresPastGate(), 5) << "the car has to get through the open gate";

  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::GarageLoaded);
  EXPECT_FALSE(player->IsFreeRoamZoneAvailable(closed));
  EXPECT_TRUE(gate->object->Active() && Veil().ActiveSelf());
  const Ref<SceneObject>& wall = Find<ZoneGates>()->zoneWalls[closed];
  constexpr int ring = 3, shore = 4;
  TemporaryZoneUnlocks::Instance()->UnlockZone(shore, false);
  EXPECT_TRUE(player->IsFreeRoamZoneAvailable(shore));
  EXPECT_TRUE(player->IsFreeRoamZoneAvailable(ring)) << "the zone on the way there is open, too";
  EXPECT_TRUE(wall->Active()) << "the wall stays visible when another zone is open";
  PlaceCar(10, 60);
  app.Run(2);
  EXPECT_LT(MetresPastGate(), 0) << "the gate is closed again";
}

TEST_F(ZoneGatesTest, SubscribersCanDriveEverywhere) {
  const SceneObject& wall = *Find<ZoneGates>()->zoneWalls[closed];
  ASSERT_TRUE(gate->object->Active() && wall.Active());
  QvGameManager::Instance()->isVipPremium = true;
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::PlayerDataChanged);
  EXPECT_FALSE(gate->object->Active() || wall.Active());
}

}  // namespace
