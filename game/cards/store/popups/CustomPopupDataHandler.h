#pragma once
#include <optional>

#include "game/Game.h"

// A popup that content adds: when it is shown, and to whom.
struct CustomPopupInfo {
  bool enabled = false;
  std::string prefabName;              // the popup's template
  std::string playerPrefKey;           // part of the name of the preference that counts how often it was shown
  bool popupAfterSeason = false;       // may follow the popup about a new season
  bool allowQueuedPopups = false;      // other popups may follow this one
  bool timeRestricted = false;         // only shown from `startTime` to `endTime`
  int64_t startTime = 0, endTime = 0;  // UTC ticks
  int minTrophies = 0, maxTrophies = 0;
  int activeEventType = 0;          // above 0: only for players who have entered an event of this type
  std::string activeEventUniqueID;  // the same for a single event; empty: any
  std::string unlessEntered;        // id of an event: only for players who have never entered it
  int maxTimesShown = 1;            // below 0: no limit
  bool skipAndroid = false;         // if set, the popup is never shown: all versions of this game count as Android
  bool oncePerSession = false;

  bool IsActive() const;  // whether the time restriction allows it now
  std::string GetPlayerPrefKey() const { return "CustomPopup" + playerPrefKey; }
};
FIELDS(CustomPopupInfo, enabled, prefabName, playerPrefKey, popupAfterSeason, allowQueuedPopups, timeRestricted,
       startTime, endTime, minTrophies, maxTrophies, activeEventType, activeEventUniqueID, unlessEntered, maxTimesShown,
       skipAndroid, oncePerSession)

struct CustomPopupInfos {
  std::vector<CustomPopupInfo> customPopupInfos;  // the first one that fits is shown
};
FIELDS(CustomPopupInfos, customPopupInfos)

// Provides the popups that come with the content.
class CustomPopupDataHandler {
 public:
  using CustomPopupInfo = ::CustomPopupInfo;
  using CustomPopupInfos = ::CustomPopupInfos;

  static CustomPopupDataHandler& Instance();  // loaded on first use
  CustomPopupInfo GetPopupToShow() const;     // its `enabled` is false if there is none

 private:
  std::optional<CustomPopupInfos> popupCatalog;
};
