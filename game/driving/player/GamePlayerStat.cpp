#include "game/driving/player/GamePlayerStat.h"

#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/player/cars/SkinDb.h"

namespace Assets::Scripts {

namespace {

std::string CarAndStars() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  return fmt::format("{}_{}", player.CurrentCarId(), player.GetCurrentCarLevel());
}

}  // namespace

PlayerStat::PlayerStat(StandardModule::EventValues values) : StandardModule::PlayerStat(std::move(values)) {
  if (!PlayerInfo::Available()) {
    LogError("player info is not available!");
    return;
  }
  // The names of these fields don't match their content: this is what each of them holds in this game.
  // PlayerInfo::AddGeneralInfoToEvent() fills them again for Report(), so change both.
  const PlayerInfo& player = *PlayerInfo::Instance();
  currentBalance = player.Coin();
  grantBalance = player.Energy();
  score = player.Diamond();
  moves = player.CurrentZoneId();
  if (game_mode.empty()) game_mode = CarAndStars();
  if (const SharedMission& mission = ThisDrive().currentMissionData) {
    price = float(mission->markerType);
    currentLevel = mission->MissionNumber;
  } else if (player.userData) {
    price = float(player.userData->lastPlayedMissionMarkerType.Get());
    currentLevel = player.userData->lastPlayedMissionNumber;
  }
}

PlayerStat PlayerStat::Report(const std::string& name, StandardModule::EventValues texts, bool isOnlineRace) {
  PlayerStat stat(std::move(texts));
  if (const PlayerInfo* player = PlayerInfo::IfAvailable()) player->AddGeneralInfoToEvent(stat, isOnlineRace);
  stat.SendEvent(name);
  return stat;
}

std::string PlayerStat::CarAndSkin() {
  const Skins::SkinDb* skins = Skins::SkinDb::Instance();
  const auto* selected = skins ? skins->GetSelectedSkinByCarID(PlayerInfo::Instance()->CurrentCarId()) : nullptr;
  return fmt::format("{}_{}", CarAndStars(), selected ? selected->guid : "");
}

// In this game, `price` contains a MissionMarkerType, so it is reported as a whole number.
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
