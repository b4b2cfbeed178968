#pragma once
#include "engine/draw/Material.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/missions/track/RaceGateVisualPolisher.h"

// The gate over the grid, whose lamps count down.
class StartingGate : public Component {
 public:
  std::vector<Ref<SceneObject>> signals;  // the lamps: go, one, three
  Ref<SoundSource> signalSound;

  void Hang(SceneObject* parts);  // banner and lamps, which stand above its line from now on
  void CountDown(int countNumber, Action<> OnGameStarts);
  void TurnOnSignal(int index);  // −1: all off
  void Reset() { TurnOnSignal(-1); }

  void OnCreate() override;
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(StartingGate, Component, signals, signalSound)

 private:
  void EnsurePolished();
  Routine CountDownTimer(int number, Action<> OnGameStarts);
  std::shared_ptr<RaceGateVisualPolisher::StartGateHandle> _visualHandle;
};
