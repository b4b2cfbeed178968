#pragma once
#include "game/driving/player/CarSaveData.h"
#include "game/driving/player/GameProgressData.h"
#include "game/driving/player/Saved.h"

// The player's save file "CarSave": every member reads and writes one of its keys. The game uses it through PlayerInfo,
// which adds rules and events.
class PlayerData {
 public:
  static constexpr int fullTank = 10;              // gas
  static constexpr int firstLevelExperience = 25;  // a season starts with this much, which is level 1

  // Currencies. SyncFiles.cpp lists the keys of those that are money. Energy is gas, which also refills while nobody
  // plays, so PlayHistory.h doesn't count it as progress.
  Saved<int> coin{"coin", Saving::Now}, diamond{"diamond", Saving::Now}, energy{"energy", Saving::Now, fullTank},
      eventAttempts{"eventAttempts", Saving::Now}, bronzeKey{"bronzeKey", Saving::Now},
      silverKey{"silverKey", Saving::Now}, goldKey{"goldKey", Saving::Now},
      racePassExperience{"racePassExperience", Saving::Now, firstLevelExperience};

  // Belongings
  SavedObject<std::vector<CarSaveData>> ownedCars{"ownedCars", Saving::Now};
  SavedObject<std::vector<std::string>> ownedSkins{"ownedSkins", Saving::Now};
  SavedObject<OrderedMap<int, std::string>> selectedSkinsById{"selectedSkinsById"};  // car id, skin
  SavedObject<std::vector<CarBonusPart>> unusedBonusParts{"unusedBonusParts", Saving::Now};
  SavedObject<std::vector<int>> currentDisplayCarIds{"currentDisplayCarIds", Saving::Now};  // −1 = empty slot
  SavedObject<std::vector<int>> claimedRacePassItems{"claimedRacePassItems", Saving::Now};
  Saved<int> racePassSeason{"racePassSeason", Saving::Now};  // of racePassExperience and claimedRacePassItems
  SavedObject<PurchasedIAPData> purchasedIAPData{"purchasedIAPData"};
  SavedObject<std::vector<std::string>> grantedOrders{"grantedOrders", Saving::Now};  // ids of the latest orders
  Saved<int> currentCarId{"currentCarId"};

  // Progress
  Saved<int> playerTutorialLevel{"playerTutorialLevel"}, playerTutorialBossLevel{"playerTutorialBossLevel"},
      playerLevel{"playerLevel"}, playerZoneCompleteLevel{"playerZoneCompleteLevel"}, currentZoneId{"currentZoneId"},
      lastPlayedMissionNumber{"lastPlayedMissionNumber"},
      lastPlayedZoneIdClip{"lastPlayedZoneIdClip", Saving::Later, -1},
      currentEventMissionNumber{"currentEventMissionNumber"};
  Saved<MissionMarkerType> lastPlayedMissionMarkerType{"lastPlayedMissionMarkerType"};
  Saved<bool> playerTutorialCoinGranted{"playerTutorialCoinGranted"},
      completedCurrentEventMission{"completedCurrentEventMission"},
      attemptedCurrentEventMission{"attemptedCurrentEventMission"};
  SavedObject<GameProgressData> gameProgress{"gameProgress"};
  SavedObject<OrderedMap<int, std::vector<bool>>> freeRoamObjectives{"freeRoamObjectives"};  // by id of the set

  // Settings and the rest
  Saved<std::string> nickname{"nickname"};
  Saved<int> controlSetting{"controlSetting"};
  Saved<bool> freeGasGiven{"freeGasGiven"}, isZone2UnlockOfferShown{"isZone2UnlockOfferShown"};
  SavedObject<OrderedMap<int, std::string>> ScheduledNotifications{"ScheduledNotifications"};

  int RacePassExperience() const { return std::max(racePassExperience.Get(), firstLevelExperience); }

  // Graphics quality, 0 to 2. SavedGraphicSetting() returns −1 until the player has chosen one. Until then,
  // GraphicSetting() returns the quality that suits the device.
  int SavedGraphicSetting();
  int GraphicSetting();
  void SetGraphicSetting(int value);

 private:
  Saved<int> graphicSetting{"graphicSetting", Saving::Later, -1};
};
