#pragma once
#include "game/cards/record/events/SpecialEventInfo.h"
#include "game/shared/core/Singleton.h"
#include "game/shared/startup/bundles/DataAssets.h"

struct EventRewardCatalog {
  int eventId = 0;  // an EventID
  std::vector<EventRewardInfo> rewards;
};
FIELDS(EventRewardCatalog, eventId, rewards)

// Keeps all special events with their rewards. They are loaded on first use.
class SpecialEventsDataHandler {
 public:
  using SpecialEventInfo = ::SpecialEventInfo;
  using SpecialEventRosterIds = ::SpecialEventRosterIds;
  struct SpecialEventsInfo {
    std::vector<::SpecialEventInfo> specialEventInfos;
  };
  struct EventRewardCatalogArray {
    std::vector<EventRewardCatalog> eventRewardCatalogs;
  };
  struct EventAndRewards {
    ::SpecialEventInfo info;
    std::vector<EventRewardInfo> rewards;
  };

  static SpecialEventsDataHandler* Instance();
  static TextAsset LoadLocalEventData();
  static TextAsset LoadLocalRewardData();

  const OrderedMap<int, EventAndRewards>& SpecialEventData() const { return specialEventData; }  // by eventGraphicIndex
  const ::SpecialEventInfo* GetEventInfo(int eventGraphicIndex) const;
  const std::vector<EventRewardInfo>* GetRewards(int eventGraphicIndex) const;

 private:
  SpecialEventsDataHandler() = default;
  void Load();
  void UpdateChestArenas();
  int64_t loadedAt = 0;  // ticks
  OrderedMap<int, EventAndRewards> specialEventData;
};
FIELDS(SpecialEventsDataHandler::SpecialEventsInfo, specialEventInfos)
FIELDS(SpecialEventsDataHandler::EventRewardCatalogArray, eventRewardCatalogs)
