#pragma once
#include "game/shared/analytics/PlayerStat.h"

namespace Assets::Scripts {

// An analytics event that already contains the player's balances, car and mission.
class PlayerStat : public StandardModule::PlayerStat {
 public:
  enum class MissionEndState { Success, Fail, Restart, Quit };
  explicit PlayerStat(StandardModule::EventValues values = {});

  // Sends an event with texts from the caller, and numbers and `boss_info` from the player's current state. Returns the
  // event, so that it can also be sent under another name.
  static PlayerStat Report(const std::string& name, StandardModule::EventValues texts, bool isOnlineRace = false);
  static std::string CarAndSkin();  // "12_5_GUID": the current car with its stars and skin

 protected:
  std::shared_ptr<StandardModule::PlayerStat> Clone() const override { return std::make_shared<PlayerStat>(*this); }
  Json getFBParams(const std::string& deviceId) const override;
  Json getDictionary() const override;
};

}  // namespace Assets::Scripts
