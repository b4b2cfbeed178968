#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/player/missions/MissionDataManager.h"

// The progress in one zone: by MissionMarkerType, the number of completed missions and the time of the last attempt.
struct ZoneProgressData {
  std::vector<int> missionProgress = std::vector<int>(missionMarkerTypes);
  std::vector<DateTime> missionLastAttemptTime = std::vector<DateTime>(missionMarkerTypes);
  OrderedMap<std::string, int> consecutiveFailCount;  // by marker type and mission number: "Boss_12"
};
FIELDS(ZoneProgressData, missionProgress, missionLastAttemptTime, consecutiveFailCount)

// The player's progress in the missions of all zones.
struct GameProgressData {
  std::vector<ZoneProgressData> zoneProgress = std::vector<ZoneProgressData>(MissionDataManager::MaxZoneCount);
  ZoneProgressData globalProgress;  // zone −1

  static DateTime GetNowTime();
  // Adds zones and marker types that are new in this version. Returns whether there were any.
  bool CheckAndAppendZoneProogress();
  // `missionId` is the number of a MissionMarkerType.
  int GetMissionProgress(int zoneId, int missionId) const;
  DateTime GetMissionLastAttemptedTimestamp(int zoneId, int missionId) const;
  void MissionComplete(int zoneId, int missionId);
  void SetMissionAttemptedTimestamp(int zoneId, int missionId);
  void ResetMissionProgress(int zoneId, int missionId);

  // Losses in a row, after which PitySystem makes a boss race easier
  static std::string GetPityKey(MissionMarkerType markerType, int missionNumber);
  int GetConsecutiveFailCount(int zoneId, MissionMarkerType markerType, int missionNumber) const;
  void IncrementFailCount(int zoneId, MissionMarkerType markerType, int missionNumber);
  void ResetFailCount(int zoneId, MissionMarkerType markerType, int missionNumber);

 private:
  const ZoneProgressData* Zone(int zoneId) const;  // null if there is no such zone
  ZoneProgressData* Zone(int zoneId) { return const_cast<ZoneProgressData*>(std::as_const(*this).Zone(zoneId)); }
};
FIELDS(GameProgressData, zoneProgress, globalProgress)
