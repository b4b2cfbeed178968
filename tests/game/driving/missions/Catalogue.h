#pragma once
#include "engine/assets/Content.h"
#include "game/driving/player/missions/MissionDataManager.h"

// Loads all missions of the game, for tests without bundles.
inline MissionDataManager& FillCatalogue() {
  MissionDataManager& catalogue = *MissionDataManager::Instance();
  catalogue.Read(Content::ReadOrThrow("bundles/gamedata/MissionData.json"));
  return catalogue;
}

// Returns the missions of a zone, in the order of the game's data. Zones count from 0; events belong to zone −1.
inline std::vector<std::shared_ptr<MissionData>> MissionsOf(int zone) {
  std::vector<std::shared_ptr<MissionData>> missions;
  for (const auto& [marker, group] : FillCatalogue().GetMissionData(zone))
    missions.insert(missions.end(), group.missions.begin(), group.missions.end());
  return missions;
}
