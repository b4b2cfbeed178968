#pragma once
#include "engine/sound/EngineSound.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

// Plays the sounds of a car: tyres, gears, turbo, nitro, wind, brakes, hits and scraping. Also sets the speed and
// throttle of its engine sound. Hits that are too soft to leave a dent are heard too.
class CarSounds : public Component {
 public:
  static constexpr float SOUND_UPDATE_INTERVAL = 0.05f;  // seconds; a longer interval makes volumes change more slowly

  Ref<VKX_CarControllerV3> car;

  void Crash();                // plays a random crash sound
  void Land(float fallSpeed);  // m/s
  void BlowOff();
  void RaiseEnginePitch();  // while the car is pushed forward; also blows the turbo off
  void StartEngine();

  void OnCreate() override;
  void OnUpdate() override;
  void OnCollisionEnter(Collision& collision) override;
  void OnCollisionStay(Collision& collision) override;
  MEMBERS(CarSounds, Component)

 private:
  SoundSource* Source(const char* name, const std::string& clip, float near, float far);  // loops if it has a clip
  void UpdateTyres();
  void UpdateDrivingSounds();
  void UpdateNitro();
  void UpdateScraping();
  void UpdateEngine();
  float RevsOnGrid() const;                          // 0 to 1
  bool IsAudible(const Collision& collision) const;  // when the player hits a rival, only the player's car is heard
  void RecordContact(const Collision& collision);
  // Sets the volume, and starts or stops the source as needed. The second function also changes the clip.
  static void Follow(const Ref<SoundSource>& source, float volume);
  static void Follow(const Ref<SoundSource>& source, float volume, const std::string& clip);
  // Plays a random clip. OnCreate() loads all of them in advance.
  static void PlayRandom(const Ref<SoundSource>& source, const std::vector<std::string>& clips, float volume);

  Ref<EngineSound> engine;
  Ref<SoundSource> skid, gear, wind, reverse, brake, crash, knock, scrape, turbo, blow, nitro;
  std::vector<std::shared_ptr<SoundClip>> preloaded;  // so that a crash doesn't wait for the disk
  int lastGear = 0;
  bool wasBurning = false;  // in the last update
  float pitchRise = 0;      // 0 to 1: how far nitro or a push raises the pitch of the engine
  float pressure = 0;       // of the turbo, in the last update
  float scrapeSpeed = 0;    // m/s at which the car scrapes along something
  bool scrapesCar = false;  // the car scrapes along another car, not along a wall
  double lastContact = -1, nextUpdate = 0;
};
