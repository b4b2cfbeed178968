#pragma once
#include <optional>

#include "game/Game.h"

// A popup that content adds: when it is shown, and to whom.
struct CustomPopupInfo {
  bool enabled = false;
  std::string prefabName, playerPrefKey;  // its template, and what its showings are counted under
  bool popupAfterSeason = false, allowQueuedPopups = false, timeRestricted = false;
  int64_t startTime = 0, endTime = 0;  // UTC ticks
  int minTrophies = 0, maxTrophies = 0;
  int activeEventType = 0;  // 1 and more: only for players who have entered such an event
  std::string activeEventUniqueID;
  int maxTimesShown = 1;  // less than 0: any
  bool skipAndroid = false, oncePerSession = false;

  bool IsActive() const;
  std::string GetPlayerPrefKey() const { return "CustomPopup" + playerPrefKey; }
};
FIELDS(CustomPopupInfo, enabled, prefabName, playerPrefKey, popupAfterSeason, allowQueuedPopups, timeRestricted,
       startTime, endTime, minTrophies, maxTrophies, activeEventType, activeEventUniqueID, maxTimesShown, skipAndroid,
       oncePerSession)

struct CustomPopupInfos {
  std::vector<CustomPopupInfo> customPopupInfos;  // the first one that fits is shown
};
FIELDS(CustomPopupInfos, customPopupInfos)

// Knows the popups that come with the content.
class CustomPopupDataHandler {
 public:
  using CustomPopupInfo = ::CustomPopupInfo;
  using CustomPopupInfos = ::CustomPopupInfos;

  static CustomPopupDataHandler& Instance();  // reads them when first asked
  CustomPopupInfo GetPopupToShow() const;     // not enabled: none

 private:
  std::optional<CustomPopupInfos> popupCatalog;
};
