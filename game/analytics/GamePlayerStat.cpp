#include "game/analytics/PlayerStat.h"
#include "game/gameplay/GameplayManager.h"
#include "game/save/player/PlayerData.h"
#include "game/save/player/PlayerInfo.h"

namespace Assets::Scripts {

PlayerStat::PlayerStat() : StandardModule::PlayerStat(true) {
  if (!PlayerInfo::Available()) {
    LogError("player info is not available!");
    return;
  }
  const PlayerInfo& player = *PlayerInfo::Instance();
  currentBalance = player.Coin();
  grantBalance = player.Energy();
  score = player.Diamond();
  moves = player.CurrentZoneId();
  game_mode = fmt::format("{}_{}", player.CurrentCarId(), player.GetCurrentCarLevel());
  const MissionData* mission =
      GameplayManager::Available() ? GameplayManager::Instance()->currentMissionData.get() : nullptr;
  if (mission) {
    price = float(mission->markerType);
    currentLevel = mission->MissionNumber;
  } else if (player.userData) {
    price = float(player.userData->lastPlayedMissionMarkerType.Get());
    currentLevel = player.userData->lastPlayedMissionNumber;
  }
}

Json PlayerStat::getFBParams(const std::string& deviceId) const {
  Json parameters = StandardModule::PlayerStat::getFBParams(deviceId);
  parameters["price"] = int(price);
  return parameters;
}
Json PlayerStat::getDictionary() const {
  Json parameters = StandardModule::PlayerStat::getDictionary();
  parameters["price"] = int(price);
  return parameters;
}

}  // namespace Assets::Scripts
