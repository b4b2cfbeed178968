#pragma once
#include "game/driving/player/PlayerData.h"

// The single save file of older versions. PlayerData has keys of the same names, but capitalises
// scheduledNotifications. The content of freeRoamObjectives isn't migrated. Keys that are missing here were added
// later.
struct LegacyPlayerData {
  int playerTutorialLevel = 0, playerTutorialBossLevel = 0;
  bool playerTutorialCoinGranted = false;
  int playerLevel = 0, energy = PlayerData::fullTank, coin = 0, diamond = 0, eventAttempts = 0;
  int playerZoneCompleteLevel = 0, lastPlayedMissionNumber = 0;
  MissionMarkerType lastPlayedMissionMarkerType = MissionMarkerType::Boss;
  int currentZoneId = 0, currentCarId = -1, lastPlayedZoneIdClip = -1;
  int silverKey = 0, goldKey = 0, graphicSetting = -1, currentEventMissionNumber = 0;
  bool completedCurrentEventMission = false, attemptedCurrentEventMission = false;
  OrderedMap<int, std::string> selectedSkinsById;
  std::vector<std::string> ownedSkins;
  std::vector<CarSaveData> ownedCars;
  std::vector<int> claimedRacePassItems;
  GameProgressData gameProgress;
  OrderedMap<int, std::vector<bool>> freeRoamObjectives;
  OrderedMap<int, std::string> scheduledNotifications;
  std::string nickname = "Guest";
  bool freeGasGiven = false;
  PurchasedIAPData purchasedIAPData;
  bool isZone2UnlockOfferShown = false;
};
FIELDS(LegacyPlayerData, playerTutorialLevel, playerTutorialBossLevel, playerTutorialCoinGranted, playerLevel, energy,
       coin, diamond, eventAttempts, playerZoneCompleteLevel, lastPlayedMissionNumber, lastPlayedMissionMarkerType,
       currentZoneId, currentCarId, lastPlayedZoneIdClip, silverKey, goldKey, graphicSetting, currentEventMissionNumber,
       completedCurrentEventMission, attemptedCurrentEventMission, selectedSkinsById, ownedSkins, ownedCars,
       claimedRacePassItems, gameProgress, freeRoamObjectives, scheduledNotifications, nickname, freeGasGiven,
       purchasedIAPData, isZone2UnlockOfferShown)
