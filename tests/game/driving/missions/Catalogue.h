#pragma once
#include "engine/assets/Content.h"
#include "game/driving/player/missions/MissionDataManager.h"

// All missions of the game, for tests that load no bundles.
inline MissionDataManager& FillCatalogue() {
  MissionDataManager& catalogue = *MissionDataManager::Instance();
  catalogue.Read(Content::Need("bundles/gamedata/MissionData.json"));
  return catalogue;
}

// Those of a zone, from 0, in the order of the game's data. Events belong to zone −1.
inline std::vector<std::shared_ptr<MissionData>> MissionsOf(int zone) {
  std::vector<std::shared_ptr<MissionData>> missions;
  for (const auto& [marker, group] : FillCatalogue().GetMissionData(zone))
    missions.insert(missions.end(), group.missions.begin(), group.missions.end());
  return missions;
}
