#include "game/driving/vehicles/sound/CarSounds.h"

#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_WheelCollider.h"
#include "game/shared/core/audio/AudioListenerSettings.h"

REGISTER(CarSounds)

namespace {

constexpr float softestHit = 1.5f;     // m/s
constexpr float nitroPitch = 0.12f;    // fraction by which nitro raises the pitch of the engine
constexpr float pitchRiseRate = 1.2f;  // change of `pitchRise` per second
constexpr float loudestAt = 220;       // km/h, for wind and brakes
constexpr float turboVolume = 0.3f;    // at full pressure
constexpr float blowOffPressure = 25;  // a drop from above this blows the turbo off; see maxTurboBoost

}  // namespace

SoundSource* CarSounds::Source(const char* name, const std::string& clip, float near, float far) {
  SoundSource* source = (new SceneObject(name, object))->Add<SoundSource>();
  if (!clip.empty()) source->clip = SoundClip::Load(clip);
  source->near = near;
  source->far = far;
  source->falloff = AudioListenerSettings::CustomRolloffCurve();
  source->loop = !clip.empty();
  source->volume = 0;
  return source;
}

void CarSounds::OnCreate() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  car = Get<VKX_CarControllerV3>();
  skid = Source("Skid Sound AudioSource", "tyre_squeal", 5, 90);
  gear = Source("Gear Shifting AudioSource", "", 1, 20);
  wind = Source("Wind Sound AudioSource", settings.windClip, 1, 10);
  reverse = Source("Reverse Sound AudioSource", settings.reversingClip, 1, 10);
  brake = Source("Brake Sound AudioSource", settings.brakeClip, 1, 10);
  crash = Source("Crash Sound AudioSource", "", 1, 60);
  knock = Source("Knock Sound AudioSource", "", 1, 40);
  scrape = Source("Rubbing Sound AudioSource", settings.wallClip, 2, 50);
  turbo = Source("Turbo Sound AudioSource", settings.turboClip, 0.5f, 12);
  turbo->highPass = 10000;
  turbo->resonance = 10;
  blow = Source("NOS Blow", "", 1, 10);
  nitro = Source("NOS Sound AudioSource", settings.NOSClip, 5, 40);
  for (const auto* clips : {&settings.crashClips, &settings.knockClips, &settings.gearShiftingClips,
                            &settings.blowoutClip, &settings.exhaustFlameClips})
    for (const std::string& clip : *clips) preloaded.push_back(SoundClip::Load(clip));
  for (const std::string& clip : {settings.carClip, settings.NOSLitClip}) preloaded.push_back(SoundClip::Load(clip));
  for (const GroundMaterialFrictions& ground : VKX_GroundMaterials::Instance().frictions)
    if (!ground.groundSound.empty()) preloaded.push_back(SoundClip::Load(ground.groundSound));
}

void CarSounds::Follow(const Ref<SoundSource>& source, float volume) {
  if (!source) return;
  source->volume = volume;
  if (volume > 0.01f && !source->Playing()) source->Play();
  if (volume <= 0.01f && source->Playing()) source->Stop();
}

void CarSounds::Follow(const Ref<SoundSource>& source, float volume, const std::string& clip) {
  if (source && source->clip->path != clip) {
    source->Stop();
    source->clip = SoundClip::Load(clip);
  }
  Follow(source, volume);
}

void CarSounds::PlayRandom(const Ref<SoundSource>& source, const std::vector<std::string>& clips, float volume) {
  if (!source || clips.empty()) return;
  source->clip = SoundClip::Load(Random::OneOf(clips));
  source->volume = volume;
  source->Play();
}

void CarSounds::Crash() {
  PlayRandom(crash, VKX_Settings::Instance().crashClips, VKX_Settings::Instance().maxCrashSoundVolume);
}
void CarSounds::Land(float fallSpeed) {
  constexpr float loudest = 10;  // m/s
  if (knock) knock->pitch = 0.7f;
  PlayRandom(knock, VKX_Settings::Instance().knockClips,
             VKX_Settings::Instance().maxCrashSoundVolume * Clamp01(fallSpeed / loudest));
}
void CarSounds::BlowOff() { PlayRandom(blow, VKX_Settings::Instance().blowoutClip, 0.7f); }
void CarSounds::RaiseEnginePitch() {
  pitchRise = 1;
  BlowOff();
}
void CarSounds::StartEngine() {
  if (!gear) return;
  gear->clip = SoundClip::Load("engine_start");
  gear->volume = 0.6f;
  gear->Play();
}

void CarSounds::UpdateTyres() {
  float slip = 0;
  const VKX_WheelCollider* worst = nullptr;  // the wheel that slips most
  for (const Ref<VKX_WheelCollider>& wheel : car->allWheelColliders)
    if (wheel && wheel->totalSlip > wheel->startSlipValue && wheel->totalSlip > slip) {
      slip = wheel->totalSlip;
      worst = wheel.Get();
    }
  std::string clip = skid->clip->path;
  if (worst) {
    const Ref<Collider>& ground = worst->GroundHit().collider;
    const std::string& sound = VKX_GroundMaterials::Instance().Of(ground ? ground->material : "").groundSound;
    if (!sound.empty()) clip = sound;
  }
  // The slip that is heard at least while the wheels spin, and while the tail is out.
  constexpr float spinning = 0.8f, sliding = 0.6f;
  const auto& rear = car->RearLeftWheelCollider;
  const bool wheelspin = rear && rear->wheelspin;
  const float tailSlip = rear && rear->tailOut > 0 ? sliding : 0;
  slip = std::max(slip, wheelspin ? spinning : tailSlip);
  const float wanted = wheelspin || std::abs(car->speed) > 4 ? Clamp01(slip) : 0;
  const float volume = Lerp(skid->volume, wanted, 0.3f);
  skid->pitch = 0.9f + 0.2f * Clamp01(slip - 0.3f);
  Follow(skid, volume < 0.05f && wanted == 0 ? 0 : volume, clip);
}

void CarSounds::UpdateDrivingSounds() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  if (car->currentGear != lastGear && car->currentGear > 0)
    PlayRandom(gear, settings.gearShiftingClips, settings.maxGearShiftingSoundVolume);
  lastGear = car->currentGear;
  const float fraction = Clamp01(std::abs(car->speed) / loudestAt);
  Follow(wind, (car->IsNitroPushing() ? 1 : fraction * fraction) * settings.maxWindSoundVolume);
  if (wind) wind->pitch = 0.75f + 0.7f * fraction;
  Follow(brake, car->speed > 10 ? car->_brakeInput() * fraction * settings.maxBrakeSoundVolume * 2 : 0);
  Follow(reverse, car->direction == -1 && car->speed > 1 ? Clamp01(car->speed / 40) * 0.4f : 0);
  if (reverse) reverse->pitch = 0.6f + Clamp01(car->speed / 40);
  if (!car->useTurbo) return;
  const float lastPressure = std::exchange(pressure, car->turboBoost);
  if (lastPressure >= blowOffPressure && pressure < lastPressure - 1 && blow && !blow->Playing()) BlowOff();
  const float volume = pressure / VKX_CarControllerV3::maxTurboBoost * turboVolume;
  Follow(turbo, Lerp(turbo->volume, volume, Clamp01(5 * SOUND_UPDATE_INTERVAL)));
}

// A bang at ignition, a roar that rises as the tank empties, and a last crack behind the car.
void CarSounds::UpdateNitro() {
  const VKX_Settings& settings = VKX_Settings::Instance();
  const bool burns = car->IsNitroBurning() && car->Enabled();  // a stopped car burns the rest silently
  if (burns && !wasBurning) PlayRandom(crash, {settings.NOSLitClip}, 1);
  if (!burns && wasBurning) PlayRandom(crash, settings.exhaustFlameClips, 0.7f);
  wasBurning = burns;
  if (nitro) nitro->pitch = Lerp(1.35f, 0.85f, car->NoS / 100);
  Follow(nitro, burns ? 0.8f : 0);
}

// On the grid, drivers rev their engines until the start signal. Other players in the city are driving already.
float CarSounds::RevsOnGrid() const {
  constexpr double beat = 1;      // seconds
  constexpr double apart = 0.37;  // seconds between the cars
  constexpr float rises = 0.45f;  // fraction of a beat in which the revs rise
  constexpr float falls = 5;      // how quickly they fall afterwards: exponential decay per beat
  if (car->canControl || !car->isMine.value_or(true) || ThisDrive().gameState != GameState::GAME_BEGIN) return 0;
  const float beatFraction = float(std::fmod(Time::now + apart * car->carId, beat) / beat);
  return beatFraction < rises ? std::sin(beatFraction / rises * glm::half_pi<float>())
                              : std::exp(falls * (rises - beatFraction));
}

void CarSounds::UpdateEngine() {
  if (!car->Enabled()) {  // after StopCar(), which leaves the revs as they were
    engine->rpm = Lerp(engine->rpm, car->minEngineRPM, Clamp01(3 * Time::delta));
    engine->throttle = 0;
    return;
  }
  const bool launching = car->IsLaunching() && car->canControl && car->gasInput > 0.5f;
  if (launching && pitchRise == 0) BlowOff();  // once, at the start
  if (launching) pitchRise = 1;
  pitchRise = MoveTowards(pitchRise, wasBurning ? 1 : 0, pitchRiseRate * Time::delta);
  const float revs = RevsOnGrid();
  engine->rpm = std::max(car->engineRPM * (1 + nitroPitch * pitchRise), 0.85f * revs * car->maxEngineRPM);
  engine->throttle = std::max(car->_gasInput(), revs);
  engine->running = car->engineRunning;
}

bool CarSounds::IsAudible(const Collision& collision) const {
  if (!car || car->isGarageCar || !collision.count) return false;
  // A hit from above or below is a landing, which has its own sound.
  if (std::abs(glm::dot(car->transform->Up(), collision.contacts[0].normal)) > 0.7f) return false;
  const RigidBody* body = collision.other->Body();
  const VKX_CarControllerV3* other = body ? body->Get<VKX_CarControllerV3>() : nullptr;
  return !other || other->externalController || !car->externalController;
}

void CarSounds::RecordContact(const Collision& collision) {
  const vec3 normal = collision.contacts[0].normal, way = collision.relativeVelocity;
  scrapeSpeed = glm::length(way - normal * glm::dot(way, normal));
  scrapesCar = collision.other->Body() && collision.other->Body()->Get<VKX_CarControllerV3>();
  lastContact = Time::now;
}

void CarSounds::OnCollisionEnter(Collision& collision) {
  if (!IsAudible(collision)) return;
  RecordContact(collision);
  const float hit = std::abs(glm::dot(collision.relativeVelocity, collision.contacts[0].normal));
  if (hit < softestHit || hit >= car->minimumCollisionForce) return;  // harder ones are crashes
  const VKX_Settings& settings = VKX_Settings::Instance();
  const float fraction = hit / car->minimumCollisionForce;
  knock->pitch = 1.15f - 0.3f * fraction;
  PlayRandom(knock, settings.knockClips, settings.maxCrashSoundVolume * (0.15f + 0.65f * fraction));
}

void CarSounds::OnCollisionStay(Collision& collision) {
  if (IsAudible(collision)) RecordContact(collision);
}

void CarSounds::UpdateScraping() {
  constexpr float loudest = 25;        // m/s
  constexpr float remembered = 0.12f;  // seconds for which a contact counts
  const VKX_Settings& settings = VKX_Settings::Instance();
  const bool touches = Time::now - lastContact < remembered && scrapeSpeed >= softestHit;
  std::string clip = scrape->clip->path;
  const float fraction = Clamp01(scrapeSpeed / loudest), wanted = touches ? 0.2f + 0.6f * fraction : 0;
  scrape->pitch = 0.8f + 0.4f * fraction;
  const float volume = Lerp(scrape->volume, wanted, 0.5f);
  if (touches) clip = scrapesCar ? settings.carClip : settings.wallClip;
  Follow(scrape, volume < 0.03f ? 0 : volume, clip);
}

void CarSounds::OnUpdate() {
  if (!car || car->isGarageCar) return;
  if (engine) UpdateEngine();
  if (Time::now < nextUpdate) return;
  if (!engine) {
    engine = object->GetInChildren<EngineSound>();
    if (engine) engine->falloff = AudioListenerSettings::CustomRolloffCurve();
  }
  nextUpdate = Time::now + SOUND_UPDATE_INTERVAL;
  UpdateTyres();
  UpdateDrivingSounds();
  UpdateNitro();
  UpdateScraping();
}
