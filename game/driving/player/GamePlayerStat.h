#pragma once
#include "game/shared/analytics/PlayerStat.h"

namespace Assets::Scripts {

// The same with the player's balances, car and mission already in it.
class PlayerStat : public StandardModule::PlayerStat {
 public:
  enum class MissionEndState { Success, Fail, Restart, Quit };
  explicit PlayerStat(StandardModule::EventValues values = {});

  // Most events of the game: texts from the caller, numbers and `boss_info` from the player's current state. The event
  // is returned for callers that also send it under a second name.
  static PlayerStat Report(const std::string& name, StandardModule::EventValues texts, bool isOnlineRace = false);
  static std::string CarAndSkin();  // "12_5_GUID": what he drives, with its stars and paint

 protected:
  std::shared_ptr<StandardModule::PlayerStat> Clone() const override { return std::make_shared<PlayerStat>(*this); }
  Json getFBParams(const std::string& deviceId) const override;
  Json getDictionary() const override;
};

}  // namespace Assets::Scripts
