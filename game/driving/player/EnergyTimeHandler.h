#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

namespace Qv::Energy {

// Gives back a unit of gas every PlayerInfo::refillTime seconds while the tank is not full, also for the time the game
// was closed. What it remembers is when the wait for the next unit began.
class EnergyTimeHandler : public Component {
 public:
  static constexpr const char* CURRENT_TIME = "EnergyExhaustTime";
  static inline Ref<EnergyTimeHandler> Instance;

  DateTime nextAvailableEnergyTime;
  bool isTimerRunning = false;

  void CheckForEnergyFill();
  void OnEnergyExhausted();   // gas was set below a full tank
  void OnMaxEnergyReached();  // to a full tank or beyond

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(EnergyTimeHandler, Component)

 private:
  void StartEnergyChecker();
  Routine UpdateTimeLeftForEnergyUpgrade();
  static std::optional<DateTime> Began();
  static void SetCurrentTime(std::optional<DateTime> began);
  RoutineHandle running;
};

}  // namespace Qv::Energy
