#pragma once
#include "game/Game.h"

// The structure of the mission file.
struct DictItem {
  std::string key;
  float value = 0;
};
FIELDS(DictItem, key, value)

struct NpcAIConfigRaw {
  int NpcIndex = 0;
  std::optional<std::vector<DictItem>> AISettings;
};
FIELDS(NpcAIConfigRaw, NpcIndex, AISettings)

struct MissionRawData {
  std::string Type, TitleText, Description, Light, People, CostType;
  int MissionNumber = 0, CostValue = 0;
  std::vector<int> NpcCarIds;
  std::vector<NpcAIConfigRaw> NpcAIConfigs;
  std::vector<DictItem> Conditions, Rewards, Requires, Recommends, OneTimeRewards;
};
FIELDS(MissionRawData, Type, TitleText, Description, Light, People, CostType, MissionNumber, CostValue, NpcCarIds,
       NpcAIConfigs, Conditions, Rewards, Requires, Recommends, OneTimeRewards)

struct MissionMarkerRawInfo {
  int ZoneId = 0;  // 0 = no zone; N = zone N − 1
  std::string MissionMarker;
  int UnlocksAt = 0;
  std::vector<MissionRawData> Missions;
};
FIELDS(MissionMarkerRawInfo, ZoneId, MissionMarker, UnlocksAt, Missions)

struct MissionZoneInfo {
  std::vector<MissionMarkerRawInfo> ZoneData;
};
FIELDS(MissionZoneInfo, ZoneData)
struct MissionDataInfo {
  std::vector<MissionZoneInfo> MissionData;
};
FIELDS(MissionDataInfo, MissionData)
