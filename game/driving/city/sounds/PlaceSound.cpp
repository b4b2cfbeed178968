#include "game/driving/city/sounds/PlaceSound.h"

#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(PlaceSound)
REGISTER(Spectators)

namespace {

// Ducks ambient sounds while the player drives fast: nobody hears birds at full speed.
float DuckingFactor() {
  constexpr float duckedSpeed = 120, duckedVolume = 0.35f;  // km/h; fraction of the volume at that speed
  const VKX_CarControllerV3* car = ThisDrive().currentCar.Get();
  return car ? Lerp(1, duckedVolume, Clamp01(std::abs(car->speed) / duckedSpeed)) : 1;
}

}  // namespace

void PlaceSound::OnUpdate() {
  constexpr float fadeRate = 0.8f;  // change of `level` per second
  if (!source) source = Get<SoundSource>();
  if (!source) return;
  const Camera* listener = Camera::Main();
  const bool near = listener && glm::distance(listener->transform->WorldPosition(), transform->WorldPosition()) < reach;
  const bool rightTime = View::environment.lamps ? night : day;
  level = MoveTowards(level, near && rightTime ? TargetVolume() : 0, fadeRate * Time::delta);
  const bool audible = level > 0;
  // Most sounds of the city are too far away to be heard, and don't need the factor.
  source->volume = audible ? loudest * level * DuckingFactor() : 0;
  if (audible && !source->Playing()) source->Play();
  if (!audible && source->Playing()) source->Stop();
}

// Also sets how fast the crowd jumps.
float Spectators::TargetVolume() {
  constexpr float calm = 0.35f;       // fraction of the volume without fast cars
  constexpr float closeBy = 20;       // metres within which the excitement is highest
  constexpr float fadeDistance = 90;  // metres over which it fades beyond that
  constexpr float minSpeed = 30;      // km/h; slower cars don't count
  // After a successful race, the player's car rolls to a stop in front of the crowd.
  float excitement = ThisDrive().gameState == GameState::MISSION_SUCCESS ? 1 : 0;
  for (const VKX_CarControllerV3* car : FindAll<VKX_CarControllerV3>()) {
    const float distance = glm::distance(car->transform->WorldPosition(), transform->WorldPosition());
    const float closeness = 1 - Clamp01((distance - closeBy) / fadeDistance);
    if (car->speed > minSpeed) excitement = std::max(excitement, closeness);
  }
  View::crowdExcitement = MoveTowards(View::crowdExcitement, excitement, Time::delta);
  return Lerp(calm, 1, excitement);
}

void Spectators::OnDisable() { View::crowdExcitement = 0; }
