#include "engine/platform/Notifications.h"
#include "game/gameplay/GameplayManager.h"
#include "game/save/QvPrefs.h"
#include "game/save/player/EnergyTimeHandler.h"
#include "game/save/player/PlayerInfo.h"
#include "game/startup/QvGameManager.h"

using Qv::Energy::EnergyTimeHandler;

void PlayerInfo::SetEnergy(int value) {
  if (!userData) return;
  const int old = Energy();
  userData->energy = value;
  if (value != old) OnGasValueChanged.Raise(value - old, value);
  if (EnergyTimeHandler* timer = EnergyTimeHandler::Instance.Get())
    value < maxEnergy ? timer->OnEnergyExhausted() : timer->OnMaxEnergyReached();
  if (value > old) Celebrate("Energy");
}

void PlayerInfo::AddEnergy(int amount, bool reward) {
  if (reward) OnUserGasRefilled.Raise(amount - Energy(), amount);
  SetEnergy(std::max(Energy(), std::min(Energy() + amount, maxEnergy)));  // a reward may have filled it beyond the brim
}

void PlayerInfo::ConsumeEnergy(int amount) {
  if (!GameplayManager::IsTutorialShown()) return;
  if (QvGameManager::Available() && QvGameManager::Instance()->unlimitedEnergy) return;
  if (userData && Energy() >= amount) {
    SetEnergy(Energy() - amount);
    ScheduleNotification(maxEnergy - Energy());
  }
  if (Energy() <= 3 && amount > 0) NotBuilt("GameAdManager::loadAvailableRewardedVideos");
}

void PlayerInfo::ScheduleNotification(int energyToRefill) {
  constexpr const char* idKey = "notification:Energy";
  if (const int last = QvPrefs::GetInt(idKey, -1); last >= 0) Notifications::Cancel(last);
  if (energyToRefill <= 0) return;
  Notification full;
  full.title = "Rovanta";
  full.text = "Your tank has refilled! Hop in the driver seat and complete your missions!";
  full.time = DateTime::UtcNow().AddSeconds(double(refillTime) * energyToRefill);
  full.data = NOTIFICATION_ID_ENERGY;
  QvPrefs::SetInt(idKey, Notifications::Schedule(full));
}
