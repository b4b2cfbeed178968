#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/shared/core/Singleton.h"

// The missions of a zone that have the same type of marker, in the order in which they are played.
struct MissionMarkerInfo {
  int zoneId = -1;
  MissionMarkerType missionMarker = MissionMarkerType::Boss;
  int unlocksAt = 0;  // number of boss races in the zone that must be won first
  std::vector<std::shared_ptr<MissionData>> missions;
};
using ZoneMissions = OrderedMap<MissionMarkerType, MissionMarkerInfo>;

// Provides all missions. They are read once from the game's data.
class MissionDataManager : public Singleton<MissionDataManager> {
 public:
  static constexpr int MaxZoneCount = 6;
  static constexpr int RingZone = 3;      // behind the great wall; the next zone can only be reached through this one
  std::vector<ZoneMissions> missionData;  // by zone
  ZoneMissions globalMissionData;         // missions that belong to no zone; functions take −1 as their zone

  void LoadData();
  void Read(const std::string& text);  // `text`: all missions, as in the game's data
  const ZoneMissions& GetMissionData(int zoneId) const {
    return zoneId == -1 ? globalMissionData : missionData.at(size_t(zoneId));
  }
  std::shared_ptr<MissionData> GetMissionData(int zoneIndex, MissionMarkerType markerType, int stageIndex) const;
  std::vector<std::shared_ptr<MissionData>> GetMissionsByType(MissionMarkerType markerType, int zoneId) const;
  int GetTotalZoneCount() const { return int(missionData.size()); }
  int MaxZone() const { return GetTotalZoneCount(); }
  int GetMissionMarkerUnlockAtBossLevel(int zoneIndex, MissionMarkerType markerType) const;
  int GetMaxMissionCount(int zoneIndex, MissionMarkerType markerType) const;
  static bool IsRepeatable(MissionMarkerType type) {
    return type == MissionMarkerType::Grind || type == MissionMarkerType::FreeRoam || type == MissionMarkerType::Event;
  }

  void OnCreate() override;
  MEMBERS(MissionDataManager, Component)

 private:
  const MissionMarkerInfo* Group(int zone, MissionMarkerType type) const;
};
