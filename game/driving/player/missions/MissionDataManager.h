#pragma once
#include "game/driving/player/missions/MissionData.h"
#include "game/shared/core/Singleton.h"

// A zone's missions with one type of marker, in the order in which they are played.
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
  static constexpr int MaxZoneCount = 6;  // limit for save data and the car shop
  static constexpr int RingZone = 3;      // behind the great wall; the next zone can only be reached through this one
  std::vector<ZoneMissions> missionData;  // by zone
  ZoneMissions globalMissionData;         // missions that belong to no zone; functions take −1 as their zone

  void LoadData();
  void Read(const std::string& text);  // see MissionRawData.h
  const ZoneMissions& GetMissionData(int zone) const {
    return zone == -1 ? globalMissionData : missionData.at(size_t(zone));
  }
  std::shared_ptr<MissionData> GetMissionData(int zone, MissionMarkerType markerType, int stageIndex) const;
  std::vector<std::shared_ptr<MissionData>> GetMissionsByType(MissionMarkerType markerType, int zone) const;
  int GetTotalZoneCount() const { return int(missionData.size()); }
  int MaxZone() const { return GetTotalZoneCount(); }  // the last zone, counted from 1
  int GetMissionMarkerUnlockAtBossLevel(int zone, MissionMarkerType markerType) const;
  int GetMaxMissionCount(int zone, MissionMarkerType markerType) const;
  static bool IsRepeatable(MissionMarkerType type) {
    return type == MissionMarkerType::Grind || type == MissionMarkerType::FreeRoam || type == MissionMarkerType::Event;
  }

  void OnCreate() override;
  MEMBERS(MissionDataManager, Component)

 private:
  const MissionMarkerInfo* Group(int zone, MissionMarkerType type) const;
};
