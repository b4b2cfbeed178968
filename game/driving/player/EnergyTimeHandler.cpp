#include "game/driving/player/EnergyTimeHandler.h"

#include "engine/base/Format.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(Qv::Energy::EnergyTimeHandler)

namespace Qv::Energy {

std::optional<DateTime> EnergyTimeHandler::RefillStart() {
  const auto packed = ParseInteger(QvPrefs::GetString(CURRENT_TIME));
  return packed ? std::optional(DateTime::FromPacked(*packed)) : std::nullopt;
}
void EnergyTimeHandler::SetCurrentTime(std::optional<DateTime> start) {
  QvPrefs::SetString(CURRENT_TIME, start ? std::to_string(start->Packed()) : "");
}

void EnergyTimeHandler::OnCreate() {
  if (Instance && Instance != this) return Destroy(object);
  Instance = this;
}

void EnergyTimeHandler::OnStart() {
  if (PlayerInfo::Available())
    PlayerInfo::Instance()->AddUserDataInitializedCallback({this, &EnergyTimeHandler::CheckForEnergyFill});
}

// Refills all units that are due, since the game may have been closed for some time. After that, RefillOverTime()
// refills one unit at a time.
void EnergyTimeHandler::CheckForEnergyFill() {
  PlayerInfo& player = *PlayerInfo::Instance();
  std::optional<DateTime> start = RefillStart();
  const DateTime now = GameClock::UtcNow();
  if (start && *start > now) {  // the clock has been set back since
    start = now;
    SetCurrentTime(start);
  }
  if (start) {
    const double elapsed = std::ceil((now - *start).TotalSeconds());
    constexpr double maxUnits = 1e6;  // more than any tank holds, but fits an int even if the clock has jumped by years
    const int units = int(std::clamp(elapsed / double(player.refillTime), 0., maxUnits));
    if (units > 0) {
      SetCurrentTime(start->AddSeconds(double(player.refillTime) * units));
      player.AddEnergy(units, /*reward*/ false);
    }
  }
  if (player.Energy() < PlayerInfo::maxEnergy)
    OnEnergyExhausted();
  else
    SetCurrentTime(std::nullopt);
}

void EnergyTimeHandler::OnEnergyExhausted() {
  if (!RefillStart()) SetCurrentTime(GameClock::UtcNow());
  StartEnergyChecker();
}

void EnergyTimeHandler::OnMaxEnergyReached() {
  if (!isTimerRunning) return;
  isTimerRunning = false;
  timer.Stop();
  SetCurrentTime(std::nullopt);
}

// Only call this while RefillStart() has a value.
void EnergyTimeHandler::StartEnergyChecker() {
  nextAvailableEnergyTime = RefillStart()->AddSeconds(double(PlayerInfo::Instance()->refillTime));
  if (isTimerRunning) return;
  isTimerRunning = true;
  timer = Run(RefillOverTime());
}

Routine EnergyTimeHandler::RefillOverTime() {
  for (; isTimerRunning; co_await RealSeconds(1)) {  // in real time, so also while a race is paused
    PlayerInfo& player = *PlayerInfo::Instance();
    const TimeSpan left = nextAvailableEnergyTime - GameClock::UtcNow();
    if (left > TimeSpan::Seconds(double(player.refillTime))) {  // the clock has been set back
      CheckForEnergyFill();
      continue;
    }
    player.refillTimer = (left.ticks < 0 ? TimeSpan() : left).Text("mm\\:ss");
    if (left.ticks > 0) continue;
    SetCurrentTime(nextAvailableEnergyTime);
    player.SetEnergy(player.Energy() + 1);  // starts the timer for the next unit, or stops it if the tank is full
  }
}

}  // namespace Qv::Energy
