#pragma once
#include "engine/draw/Material.h"
#include "engine/sound/SoundSource.h"
#include "game/driving/missions/track/RaceGateVisualPolisher.h"

// The gate above the grid, with the countdown lights.
class StartingGate : public Component {
 public:
  std::vector<Ref<SceneObject>> signals;  // the lamps for "go", 1 and 3, in this order
  Ref<SoundSource> signalSound;

  void AttachOverhead(SceneObject* parts);  // attaches the banner and the lamps above the line
  void CountDown(int countNumber, Action<> OnGameStarts);
  void TurnOnSignal(int index);  // in `signals`; −1: all off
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
