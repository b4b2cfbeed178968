/*
 * Registers StartingGate; its methods hand their names to NotBuilt, and the Action passed to
 * CountDown isn't called here.
 */
#include "game/missions/track/StartingGate.h"

REGISTER(StartingGate)
void StartingGate::CountDown(int, Action<>) { NotBuilt("StartingGate::CountDown"); }
void StartingGate::TurnOnSignal(int) { NotBuilt("StartingGate::TurnOnSignal"); }
void StartingGate::OnCreate() { NotBuilt("StartingGate::OnCreate"); }
void StartingGate::OnEnable() { NotBuilt("StartingGate::OnEnable"); }
void StartingGate::OnStart() { NotBuilt("StartingGate::OnStart"); }
void StartingGate::EnsurePolished() { NotBuilt("StartingGate::EnsurePolished"); }
Routine StartingGate::CountDownTimer(int, Action<>) {
  NotBuilt("StartingGate::CountDownTimer");
  // This makes the function a coroutine. Without it nothing would produce the Routine that is
  // returned.
  co_return;
}
