#pragma once
#include "game/driving/gameplay/MissionDriver.h"
#include "game/driving/missions/TargetGenerator.h"
#include "game/driving/missions/TemporaryZoneUnlocks.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "tests/game/driving/gameplay/MissionPlayer.h"

// A player who takes passengers to their destinations.
struct TaxiDriver : MissionPlayer {
  void StartUp() {
    MissionPlayer::StartUp();
    TargetGenerator& targets = *TargetGenerator::Instance();
    targets.pickupPrefabs = {Template::Load("passengers/luggage")};
    targets.dropoffPrefabs = {Template::Load("passengers/dropoff")};
  }

  void BeginRide(MissionType type, int passengers) {
    auto mission = Mission(0, {{ConditionType::Passengers, float(passengers)}, {ConditionType::Time, 200}});
    mission->mType = type;
    mission->npcCarIds.clear();
    mission->conditions.erase(ConditionType::TrackId);
    game = GameplayManager::Instance();
    app.Run(1);  // the game starts in the garage, with another car
    StartMission(mission);
  }

  // Opens the zones up to this one, counted from 0. Walls close off the others.
  void OpenUntil(int zone) {
    TemporaryZoneUnlocks::Instance();  // tells the walls which zones are open
    MissionDataManager::Instance()->missionData.assign(MissionDataManager::MaxZoneCount, {});
    player->userData->currentZoneId = zone;
  }

  void DriveOn(MissionDriver& driver) {
    game->gameTime = 60;
    const PaceDriver::Pedals wish = driver.Drive(Time::fixedStep);
    (driver.MustWait() ? PaceDriver::Pedals() : wish).Press(*Player());
    app.Step();
  }
};
