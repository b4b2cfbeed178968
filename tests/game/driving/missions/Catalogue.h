#pragma once
#include "engine/platform/Files.h"
#include "game/driving/player/missions/MissionDataManager.h"
#include "game/driving/player/missions/MissionRawData.h"

// All missions of the game, for tests that load no bundles.
inline void FillCatalogue() {
  MissionDataInfo all;
  FromJson(Files::ReadJson("content/bundles/gamedata/MissionData.json"), "missions", all);
  std::vector<ZoneMissions> zones;
  for (const MissionZoneInfo& zone : all.MissionData) {
    ZoneMissions groups;
    for (const MissionMarkerRawInfo& raw : zone.ZoneData) {
      if (raw.ZoneId == 0) continue;  // events
      MissionMarkerInfo group{raw.ZoneId - 1, Parse<MissionMarkerType>(raw.MissionMarker).value(), raw.UnlocksAt, {}};
      for (const MissionRawData& each : raw.Missions) {
        group.missions.push_back(std::make_shared<MissionData>(each));
        group.missions.back()->zoneId = group.zoneId;
        group.missions.back()->markerType = group.missionMarker;
      }
      groups.emplace(group.missionMarker, group);
    }
    if (!groups.empty()) zones.push_back(std::move(groups));
  }
  MissionDataManager::Instance()->missionData = std::move(zones);
}
