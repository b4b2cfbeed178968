#pragma once
#include "engine/sound/EngineSound.h"
#include "game/vehicles/kit/VKX_CarControllerV3.h"

// What can be heard of a car besides its engine: tyres, gears, turbo, nitro, wind, brakes, and what it runs into.
class CarSounds : public Component {
 public:
  static constexpr float SOUND_UPDATE_INTERVAL = 0.05f;

  Ref<VKX_CarControllerV3> car;

  void Crash();  // with any of the crash sounds
  void BlowOff();
  void StartEngine();

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(CarSounds, Component)

 private:
  SoundSource* Source(const char* name, const std::string& clip, float near, float far);  // with a clip it loops
  void Tyres();
  void Engine();
  void Follow(const Ref<SoundSource>& source, float volume);  // starts and stops it as it is heard or not
  static void Any(const Ref<SoundSource>& source, const std::vector<std::string>& clips, float volume);

  Ref<EngineSound> engine;
  Ref<SoundSource> skid, gear, wind, reverse, brake, crash, turbo, blow, nitro;
  std::vector<std::shared_ptr<SoundClip>> ready;  // a crash must not wait for the disk
  std::string skidClip;
  int lastGear = 0;
  double nextUpdate = 0;
};
