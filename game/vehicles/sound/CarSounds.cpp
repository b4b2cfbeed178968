#include "game/vehicles/sound/CarSounds.h"

#include "game/vehicles/kit/VKX_WheelCollider.h"

REGISTER(CarSounds)

SoundSource* CarSounds::Source(const char* name, const std::string& clip, float near, float far) {
  SoundSource* source = (new SceneObject(name, object))->Add<SoundSource>();
  if (!clip.empty()) source->clip = SoundClip::Load(clip);
  source->near = near;
  source->far = far;
  source->loop = !clip.empty();
  source->volume = 0;
  return source;
}

void CarSounds::OnCreate() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  car = Get<VKX_CarControllerV3>();
  skidClip = "tyre_squeal";
  skid = Source("Skid Sound AudioSource", skidClip, 5, 90);
  gear = Source("Gear Shifting AudioSource", "", 1, 20);
  wind = Source("Wind Sound AudioSource", settings.windClip, 1, 10);
  reverse = Source("Reverse Sound AudioSource", settings.reversingClip, 1, 10);
  brake = Source("Brake Sound AudioSource", settings.brakeClip, 1, 10);
  crash = Source("Crash Sound AudioSource", "", 1, 60);
  turbo = Source("Turbo Sound AudioSource", settings.turboClip, 0.5f, 12);
  turbo->highPass = 10000;
  turbo->resonance = 10;
  blow = Source("NOS Blow", "", 1, 10);
  nitro = Source("NOS Sound AudioSource", settings.NOSClip, 5, 40);
  for (const auto* clips : {&settings.crashClips, &settings.gearShiftingClips, &settings.blowoutClip})
    for (const std::string& clip : *clips) ready.push_back(SoundClip::Load(clip));
  for (const GroundMaterialFrictions& ground : VKX_GroundMaterials::Instance().frictions)
    if (!ground.groundSound.empty()) ready.push_back(SoundClip::Load(ground.groundSound));
}

void CarSounds::Follow(const Ref<SoundSource>& source, float volume) {
  if (!source) return;
  source->volume = volume;
  if (volume > 0.01f && !source->Playing()) source->Play();
  if (volume <= 0.01f && source->Playing()) source->Stop();
}

void CarSounds::Any(const Ref<SoundSource>& source, const std::vector<std::string>& clips, float volume) {
  if (!source || clips.empty()) return;
  source->clip = SoundClip::Load(clips[size_t(Random::Range(0, int(clips.size())))]);
  source->volume = volume;
  source->Play();
}

void CarSounds::Crash() {
  Any(crash, VKX_Settings::Instance().crashClips, VKX_Settings::Instance().maxCrashSoundVolume);
}
void CarSounds::BlowOff() { Any(blow, VKX_Settings::Instance().blowoutClip, 0.7f); }
void CarSounds::StartEngine() {
  if (!gear) return;
  gear->clip = SoundClip::Load("engine_start");
  gear->volume = 0.6f;
  gear->Play();
}

void CarSounds::Tyres() {
  float slip = 0;
  const VKX_WheelCollider* worst = nullptr;
  for (const Ref<VKX_WheelCollider>& wheel : car->allWheelColliders)
    if (wheel && wheel->totalSlip > wheel->startSlipValue && wheel->totalSlip > slip) {
      slip = wheel->totalSlip;
      worst = wheel.Get();
    }
  if (worst) {
    const Ref<Collider>& ground = worst->GroundHit().collider;
    const std::string& clip = VKX_GroundMaterials::Instance().Of(ground ? ground->material : "").groundSound;
    if (clip != skidClip) {
      skid->Stop();
      skid->clip = SoundClip::Load(skidClip = clip);
    }
  }
  const float wanted = worst && std::abs(car->speed) > 4 ? Clamp01(slip) : 0;
  const float volume = Lerp(skid->volume, wanted, 0.3f);
  skid->pitch = 0.9f + 0.2f * Clamp01(slip - 0.3f);
  Follow(skid, volume < 0.05f && wanted == 0 ? 0 : volume);
}

void CarSounds::Engine() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  if (std::exchange(lastGear, car->currentGear) != car->currentGear && car->currentGear > 0)
    Any(gear, settings.gearShiftingClips, settings.maxGearShiftingSoundVolume);
  const float share = Clamp01(std::abs(car->speed) / 220);
  Follow(wind, share * settings.maxWindSoundVolume);
  Follow(brake, car->speed > 10 ? car->_brakeInput() * share * settings.maxBrakeSoundVolume * 2 : 0);
  Follow(reverse, car->direction == -1 && car->speed > 1 ? Clamp01(car->speed / 40) * 0.4f : 0);
  if (reverse) reverse->pitch = 0.6f + Clamp01(car->speed / 40);
  Follow(nitro, car->boostInput > 1.02f ? 0.8f : 0);
  if (!car->useTurbo) return;
  if (car->turboBoost >= 25 && turbo && car->turboBoost < turbo->volume * 30 && blow && !blow->Playing()) BlowOff();
  Follow(turbo, Lerp(turbo->volume, car->turboBoost / 30 * 0.3f, Clamp01(5 * SOUND_UPDATE_INTERVAL)));
}

void CarSounds::OnUpdate() {
  if (!car || car->isGarageCar) return;
  if (engine) {
    engine->rpm = car->engineRPM;
    engine->throttle = car->_gasInput();
    engine->running = car->engineRunning;
  }
  if (Time::now < nextUpdate) return;
  if (!engine) engine = object->GetInChildren<EngineSound>();
  nextUpdate = Time::now + SOUND_UPDATE_INTERVAL;
  Tyres();
  Engine();
}
