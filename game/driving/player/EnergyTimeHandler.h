#pragma once
#include "engine/base/DateTime.h"
#include "game/Game.h"

namespace Qv::Energy {

// Refills the player's gas, which the code calls energy: one unit every PlayerInfo::refillTime seconds until the tank
// is full, even while the game is closed. For this it saves when the refill of the current unit started.
class EnergyTimeHandler : public Component {
 public:
  static constexpr const char* CURRENT_TIME = "EnergyExhaustTime";
  static inline Ref<EnergyTimeHandler> Instance;

  DateTime nextAvailableEnergyTime;
  bool isTimerRunning = false;

  void CheckForEnergyFill();
  void OnEnergyExhausted();   // the gas was set to less than a full tank
  void OnMaxEnergyReached();  // the gas was set to a full tank or more

  void OnCreate() override;
  void OnStart() override;
  MEMBERS(EnergyTimeHandler, Component)

 private:
  void StartEnergyChecker();
  Routine RefillOverTime();
  static std::optional<DateTime> RefillStart();
  static void SetCurrentTime(std::optional<DateTime> start);  // what RefillStart() returns
  RoutineHandle timer;
};

}  // namespace Qv::Energy
