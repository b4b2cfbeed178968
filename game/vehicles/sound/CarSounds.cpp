#include "game/vehicles/sound/CarSounds.h"

#include "game/vehicles/kit/VKX_WheelCollider.h"

REGISTER(CarSounds)

SoundSource* CarSounds::Source(const char* name, const char* clip, float near, float far) {
  SoundSource* source = (new SceneObject(name, object))->Add<SoundSource>();
  if (clip) source->clip = SoundClip::Load(clip);
  source->near = near, source->far = far;
  source->loop = clip != nullptr, source->volume = 0;
  return source;
}

void CarSounds::OnCreate() {
  car = Get<VKX_CarControllerV3>();
  skid = Source("Skid Sound AudioSource", "tyre_squeal", 5, 90);
  skidClip = "tyre_squeal";
  gear = Source("Gear Shifting AudioSource", nullptr, 1, 20);
  wind = Source("Wind Sound AudioSource", "wind", 1, 10);
  reverse = Source("Reverse Sound AudioSource", "reverse", 1, 10);
  brake = Source("Brake Sound AudioSource", "brake", 1, 10);
  crash = Source("Crash Sound AudioSource", nullptr, 1, 60);
  turbo = Source("Turbo Sound AudioSource", "turbo", 0.5f, 12);
  blow = Source("NOS Blow", nullptr, 1, 10);
  nitro = Source("NOS Sound AudioSource", "nitro", 5, 40);
}

void CarSounds::Follow(const Ref<SoundSource>& source, float volume) {
  if (!source) return;
  source->volume = volume;
  if (volume > 0.01f && !source->Playing()) source->Play();
  if (volume <= 0.01f && source->Playing()) source->Stop();
}

void CarSounds::Any(const Ref<SoundSource>& source, const char* clips, int count, float volume) {
  if (!source) return;
  source->clip = SoundClip::Load(fmt::format("{}_{}", clips, Random::Range(1, count + 1)));
  source->volume = volume;
  source->Play();
}

void CarSounds::Crash() { Any(crash, "crash", 3, VKX_Settings::Instance().maxCrashSoundVolume); }
void CarSounds::BlowOff() { Any(blow, "blow_off", 2, 0.7f); }
void CarSounds::StartEngine() {
  if (!gear) return;
  gear->clip = SoundClip::Load("engine_start");
  gear->volume = 0.6f;
  gear->Play();
}
void CarSounds::StopSkid() { Follow(skid, 0); }

void CarSounds::Tyres() {
  float slip = 0;
  const VKX_WheelCollider* worst = nullptr;
  for (const Ref<VKX_WheelCollider>& wheel : car->allWheelColliders)
    if (wheel && wheel->totalSlip > wheel->startSlipValue && wheel->totalSlip > slip)
      slip = wheel->totalSlip, worst = wheel.Get();
  if (worst) {
    const Ref<Collider>& ground = worst->GroundHit().collider;
    const std::string& clip = VKX_GroundMaterials::Instance().Of(ground ? ground->material : "").groundSound;
    if (clip != skidClip) skid->Stop(), skid->clip = SoundClip::Load(skidClip = clip);
  }
  const float wanted = worst && std::abs(car->speed) > 4 ? Clamp01(slip) : 0;
  const float volume = Lerp(skid->volume, wanted, 0.3f);
  skid->pitch = 0.9f + 0.2f * Clamp01(slip - 0.3f);
  Follow(skid, volume < 0.05f && wanted == 0 ? 0 : volume);
}

void CarSounds::Engine() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  if (std::exchange(lastGear, car->currentGear) != car->currentGear && car->currentGear > 0)
    Any(gear, "gear", 2, settings.maxGearShiftingSoundVolume);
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
  if (engine) engine->rpm = car->engineRPM, engine->throttle = car->_gasInput(), engine->running = car->engineRunning;
  if (Time::now < nextUpdate) return;
  if (!engine) engine = object->GetInChildren<EngineSound>();
  nextUpdate = Time::now + SOUND_UPDATE_INTERVAL;
  Tyres();
  Engine();
}
