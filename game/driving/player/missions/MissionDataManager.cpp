#include "game/driving/player/missions/MissionDataManager.h"

#include "game/driving/player/missions/MissionRawData.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(MissionDataManager)

void MissionDataManager::OnCreate() {
  Singleton::OnCreate();
  Guard("[MissionDataManager]", [this] { LoadData(); });
}

void MissionDataManager::LoadData() {
  if (!AssetManager::Available()) return LogError("AssetManager is not initialized");
  const TextAsset text = AssetManager::Instance()->LoadMissionDataInfo();
  Read(text ? *text : "{}");
}

void MissionDataManager::Read(const std::string& text) {
  missionData.clear();
  globalMissionData.clear();
  MissionDataInfo info;
  FromText(text, "missions", info);
  for (const MissionZoneInfo& zone : info.MissionData) {
    ZoneMissions zoneMissions;
    for (const MissionMarkerRawInfo& raw : zone.ZoneData) {
      const auto marker = Parse<MissionMarkerType>(raw.MissionMarker);
      if (!marker) LogError("Wrong mission marker type found in the mission data = {}", raw.MissionMarker);
      MissionMarkerInfo group{raw.ZoneId - 1, marker.value_or(MissionMarkerType::Boss), raw.UnlocksAt, {}};
      // Zones are looked up by their index in missionData.
      if (raw.ZoneId && group.zoneId != GetTotalZoneCount())
        LogError("[MissionDataManager] zone {} stands where zone {} belongs", raw.ZoneId, GetTotalZoneCount() + 1);
      for (const MissionRawData& rawMission : raw.Missions) {
        const auto mission = std::make_shared<MissionData>(rawMission);
        mission->zoneId = group.zoneId;
        mission->markerType = group.missionMarker;
        group.missions.push_back(mission);
        // Missions are looked up by index, but completed ones are counted by number, so the two must match.
        if (mission->MissionNumber != int(group.missions.size()))
          LogError("[MissionDataManager] {} {} of zone {} stands in place {}", raw.MissionMarker,
                   mission->MissionNumber, raw.ZoneId, group.missions.size());
      }
      ZoneMissions& table = raw.ZoneId ? zoneMissions : globalMissionData;
      if (!table.emplace(group.missionMarker, group).second)
        throw std::runtime_error("twice in one zone: " + raw.MissionMarker);
    }
    if (!zoneMissions.empty()) missionData.push_back(std::move(zoneMissions));
  }
}

const MissionMarkerInfo* MissionDataManager::Group(int zone, MissionMarkerType type) const {
  if (zone < -1 || zone >= GetTotalZoneCount()) return nullptr;
  return Lookup(GetMissionData(zone), type);
}

std::shared_ptr<MissionData> MissionDataManager::GetMissionData(int zone, MissionMarkerType type, int index) const {
  const MissionMarkerInfo* group = Group(zone, type);
  return group && index >= 0 && index < int(group->missions.size()) ? group->missions[index] : nullptr;
}

std::vector<std::shared_ptr<MissionData>> MissionDataManager::GetMissionsByType(MissionMarkerType type,
                                                                                int zone) const {
  const MissionMarkerInfo* group = Group(zone, type);
  return group ? group->missions : std::vector<std::shared_ptr<MissionData>>();
}

int MissionDataManager::GetMissionMarkerUnlockAtBossLevel(int zone, MissionMarkerType type) const {
  const MissionMarkerInfo* group = Group(zone, type);
  return group ? group->unlocksAt : 0;
}

int MissionDataManager::GetMaxMissionCount(int zone, MissionMarkerType type) const {
  const MissionMarkerInfo* group = Group(zone, type);
  return group ? int(group->missions.size()) : 0;
}
