#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/player/missions/MissionDataManager.h"

// How far the player is in one zone: by kind of mission, how many are done and when one was last begun.
struct ZoneProgressData {
  std::vector<int> missionProgress = std::vector<int>(missionMarkerTypes);
  std::vector<DateTime> missionLastAttemptTime = std::vector<DateTime>(missionMarkerTypes);
  OrderedMap<std::string, int> consecutiveFailCount;  // "Boss_12"
};
FIELDS(ZoneProgressData, missionProgress, missionLastAttemptTime, consecutiveFailCount)

struct GameProgressData {
  std::vector<ZoneProgressData> zoneProgress = std::vector<ZoneProgressData>(MissionDataManager::MaxZoneCount);
  ZoneProgressData globalProgress;  // zone −1

  static DateTime GetNowTime();
  bool CheckAndAppendZoneProogress();  // zones and kinds of missions that came with a newer game; true: there were some
  // `missionId` is a kind of mission, the number of its MissionMarkerType.
  int GetMissionProgress(int zoneId, int missionId) const;
  DateTime GetMissionLastAttemptedTimestamp(int zoneId, int missionId) const;
  void MissionComplete(int zoneId, int missionId);
  void SetMissionAttemptedTimestamp(int zoneId, int missionId);
  void ResetMissionProgress(int zoneId, int missionId);

  static std::string GetPityKey(MissionMarkerType markerType, int missionNumber);
  int GetConsecutiveFailCount(int zoneId, MissionMarkerType markerType, int missionNumber) const;
  void IncrementFailCount(int zoneId, MissionMarkerType markerType, int missionNumber);
  void ResetFailCount(int zoneId, MissionMarkerType markerType, int missionNumber);

 private:
  const ZoneProgressData* Zone(int zoneId) const;  // none when there is no such zone
  ZoneProgressData* Zone(int zoneId) { return const_cast<ZoneProgressData*>(std::as_const(*this).Zone(zoneId)); }
};
FIELDS(GameProgressData, zoneProgress, globalProgress)
