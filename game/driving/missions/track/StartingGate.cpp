#include "game/driving/missions/track/StartingGate.h"

#include "game/driving/gameplay/GameplayManager.h"

REGISTER(StartingGate)

using Phase = RaceGateVisualPolisher::SignalPhase;
constexpr int goSignal = 0, signal1 = 1, signal3 = 2;  // indices in `signals`

void StartingGate::EnsurePolished() {
  if (!_visualHandle)
    _visualHandle = RaceGateVisualPolisher::PolishStartGate(this);
  else
    RaceGateVisualPolisher::EnsureStartGroundStripe(this, _visualHandle);
}

void StartingGate::AttachOverhead(SceneObject* parts) {
  if (!parts) return;
  parts->SetParent(object, false);
  _visualHandle = RaceGateVisualPolisher::PolishStartGate(this);
}

void StartingGate::OnCreate() { EnsurePolished(); }
void StartingGate::OnEnable() { EnsurePolished(); }
void StartingGate::OnStart() { Reset(); }

void StartingGate::TurnOnSignal(int index) {
  EnsurePolished();
  for (size_t i = 0; i < signals.size(); ++i)
    if (signals[i]) signals[i]->SetActive(int(i) == index);
  constexpr Phase phases[] = {Phase::Go, Phase::Count1, Phase::Count3};  // in the order of `signals`
  RaceGateVisualPolisher::SetStartGatePhase(_visualHandle, index >= 0 && index < 3 ? phases[index] : Phase::Idle);
}

void StartingGate::CountDown(int countNumber, Action<> OnGameStarts) {
  EnsurePolished();
  Run(CountDownTimer(countNumber, std::move(OnGameStarts)));
}

Routine StartingGate::CountDownTimer(int number, Action<> OnGameStarts) {
  GameplayManager::Instance()->UpdateMissionObjective();
  for (; number >= 1; --number) {
    if (number == 3) {
      TurnOnSignal(signal3);
      if (signalSound) signalSound->Play();
    } else if (number == 2) {
      RaceGateVisualPolisher::SetStartGatePhase(_visualHandle, Phase::Count2);
    } else if (number == 1) {
      TurnOnSignal(signal1);
    }
    co_await Seconds(1);
  }
  TurnOnSignal(goSignal);
  OnGameStarts();
}
