#pragma once
#include "engine/sound/EngineSound.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// What can be heard of a car besides its engine: tyres, gears, turbo, nitro, wind, brakes, and what it runs into or
// rubs along. Softer hits than those that leave a dent are heard too.
class CarSounds : public Component {
 public:
  static constexpr float SOUND_UPDATE_INTERVAL = 0.05f;  // seconds; with longer ones, loudness changes more slowly

  Ref<VKX_CarControllerV3> car;

  void Crash();            // with any of the crash sounds
  void Land(float falls);  // m/s
  void BlowOff();
  void Howl();  // the engine, as it throws the car forward
  void StartEngine();

  void OnCreate() override;
  void OnUpdate() override;
  void OnCollisionEnter(Collision& collision) override;
  void OnCollisionStay(Collision& collision) override;
  MEMBERS(CarSounds, Component)

 private:
  SoundSource* Source(const char* name, const std::string& clip, float near, float far);  // with a clip it loops
  void Tyres();
  void Engine();
  void Nitro();
  void Rubbing();
  void EngineNote();
  float RevsOnGrid() const;                      // 0 to 1
  bool Hears(const Collision& collision) const;  // when the player hits a rival, only the player's car is heard
  void Feel(const Collision& collision);
  static void Follow(const Ref<SoundSource>& source, float volume);  // starts and stops it as it is heard or not
  static void Follow(const Ref<SoundSource>& source, float volume,
                     const std::string& clip);  // and changes what it plays
  // Plays one of the clips. OnCreate() loads them all beforehand: see `ready`.
  static void Any(const Ref<SoundSource>& source, const std::vector<std::string>& clips, float volume);

  Ref<EngineSound> engine;
  Ref<SoundSource> skid, gear, wind, reverse, brake, crash, knock, rub, turbo, blow, nitro;
  std::vector<std::shared_ptr<SoundClip>> ready;  // a crash must not wait for the disk
  int lastGear = 0;
  bool burnt = false;    // nitro, when last looked
  float heat = 0;        // 0 to 1: how far nitro or a howl has lifted the engine's note
  float pressure = 0;    // of the turbo, when last looked
  float rubs = 0;        // m/s along what the car touches
  bool rubsCar = false;  // else something fixed
  double lastTouch = -1, nextUpdate = 0;
};
