#include "game/driving/player/EnergyTimeHandler.h"

#include "engine/base/Format.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(Qv::Energy::EnergyTimeHandler)

namespace Qv::Energy {

std::optional<DateTime> EnergyTimeHandler::TimerStart() {
  const auto packed = ParseInteger(QvPrefs::GetString(CURRENT_TIME));
  return packed ? std::optional(DateTime::FromPacked(*packed)) : std::nullopt;
}
void EnergyTimeHandler::SetCurrentTime(std::optional<DateTime> began) {
  QvPrefs::SetString(CURRENT_TIME, began ? std::to_string(began->Packed()) : "");
}

void EnergyTimeHandler::OnCreate() {
  if (Instance && Instance != this) return Destroy(object);
  Instance = this;
}

void EnergyTimeHandler::OnStart() {
  if (PlayerInfo::Available())
    PlayerInfo::Instance()->AddUserDataInitializedCallback({this, &EnergyTimeHandler::CheckForEnergyFill});
}

void EnergyTimeHandler::CheckForEnergyFill() {
  PlayerInfo& player = *PlayerInfo::Instance();
  std::optional<DateTime> began = TimerStart();
  const DateTime now = GameClock::UtcNow();
  if (began && *began > now) {  // the clock was ahead at that time
    began = now;
    SetCurrentTime(began);
  }
  if (began) {
    const double elapsed = std::ceil((now - *began).TotalSeconds());
    constexpr double most = 1e6;  // more than any tank holds, but still fits an int if the clock has jumped by years
    const int units = int(std::clamp(elapsed / double(player.refillTime), 0., most));
    if (units > 0) {
      SetCurrentTime(began->AddSeconds(double(player.refillTime) * units));
      player.AddEnergy(units, false);
    }
  }
  if (player.Energy() < PlayerInfo::maxEnergy)
    OnEnergyExhausted();
  else
    SetCurrentTime(std::nullopt);
}

void EnergyTimeHandler::OnEnergyExhausted() {
  if (!TimerStart()) SetCurrentTime(GameClock::UtcNow());
  StartEnergyChecker();
}

void EnergyTimeHandler::OnMaxEnergyReached() {
  if (!std::exchange(isTimerRunning, false)) return;
  running.Stop();
  SetCurrentTime(std::nullopt);
}

// Only call this while TimerStart() has a value.
void EnergyTimeHandler::StartEnergyChecker() {
  nextAvailableEnergyTime = TimerStart()->AddSeconds(double(PlayerInfo::Instance()->refillTime));
  if (std::exchange(isTimerRunning, true)) return;
  running = Run(UpdateTimeLeftForEnergyUpgrade());
}

Routine EnergyTimeHandler::UpdateTimeLeftForEnergyUpgrade() {
  for (; isTimerRunning; co_await RealSeconds(1)) {  // also while a race is paused
    PlayerInfo& player = *PlayerInfo::Instance();
    const TimeSpan left = nextAvailableEnergyTime - GameClock::UtcNow();
    if (left > TimeSpan::Seconds(double(player.refillTime))) {  // the clock was ahead until now
      CheckForEnergyFill();
      continue;
    }
    player.refillTimer = (left.ticks < 0 ? TimeSpan() : left).Text("mm\\:ss");
    if (left.ticks > 0) continue;
    nextAvailableEnergyTime = nextAvailableEnergyTime.AddSeconds(double(player.refillTime));
    SetCurrentTime(nextAvailableEnergyTime.AddSeconds(-double(player.refillTime)));
    player.SetEnergy(player.Energy() + 1);  // a full tank stops the timer
  }
}

}  // namespace Qv::Energy
