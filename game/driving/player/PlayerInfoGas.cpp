#include "game/driving/player/EnergyTimeHandler.h"
#include "game/driving/player/PlayerData.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/ads/GameAdManager.h"
#include "game/shared/startup/NotificationsManager.h"

using Qv::Energy::EnergyTimeHandler;

bool PlayerInfo::UnlimitedGas() { return ThisRun().unlimitedEnergy; }

void PlayerInfo::SetEnergy(int value) {
  if (!userData) return;
  const int old = Energy();
  userData->energy = value;
  if (value != old) OnGasValueChanged.Raise(value - old, value);
  if (EnergyTimeHandler* timer = EnergyTimeHandler::Instance.Get()) {
    if (value < maxEnergy)
      timer->OnEnergyExhausted();
    else
      timer->OnMaxEnergyReached();
  }
  if (value > old) OnMoneyGained.Raise("Energy");
}

void PlayerInfo::AddEnergy(int amount, bool reward) {
  if (reward) OnUserGasRefilled.Raise(amount - Energy(), amount);
  const int room = maxEnergy - Energy();  // negative if a reward has overfilled the tank
  SetEnergy(Energy() + std::max(0, std::min(amount, room)));
  ScheduleNotification(maxEnergy - Energy());
}

void PlayerInfo::ConsumeEnergy(int amount) {
  if (!IsTutorialShown()) return;
  if (UnlimitedGas()) return OnGasValueChanged.Raise(-amount, Energy());  // so that quests count the gas anyway
  if (userData && Energy() >= amount) {
    SetEnergy(Energy() - amount);
    ScheduleNotification(maxEnergy - Energy());
  }
  GameAdManager* ads = GameAdManager::IfAvailable();
  if (ads && Energy() <= lowEnergy && amount > 0) ads->loadAvailableRewardedVideos();
}

void PlayerInfo::ScheduleNotification(int energyToRefill) {
  NotificationsManager* messages = NotificationsManager::OfGame();
  if (!messages) return;
  messages->CancelNotification(NOTIFICATION_ID_ENERGY);
  if (energyToRefill <= 0) return;
  messages->ScheduleNotification(double(refillTime) * energyToRefill, "Rovanta",
                                 "Your tank has refilled! Hop in the driver seat and complete your missions!",
                                 NOTIFICATION_ID_ENERGY);
}
