#include "game/driving/city/sounds/PlaceSound.h"

#include "engine/draw/Camera.h"
#include "engine/draw/View.h"
#include "game/driving/player/ThisDrive.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(PlaceSound)
REGISTER(Spectators)

namespace {

// The share that is still heard beside the player's engine: nobody hears birds at full speed.
float BesideEngine() {
  constexpr float fast = 120, left = 0.35f;  // km/h; share
  const VKX_CarControllerV3* car = ThisDrive().currentCar.Get();
  return car ? Lerp(1, left, Clamp01(std::abs(car->speed) / fast)) : 1;
}

}  // namespace

void PlaceSound::OnUpdate() {
  constexpr float quickness = 0.8f;  // share of its loudness per second
  if (!source) source = Get<SoundSource>();
  if (!source) return;
  const Camera* ear = Camera::Main();
  const bool near = ear && glm::distance(ear->transform->WorldPosition(), transform->WorldPosition()) < reach;
  const bool rightTime = View::environment.lamps ? night : day;
  level = MoveTowards(level, near && rightTime ? Mood() : 0, quickness * Time::delta);
  source->volume = level > 0 ? loudest * level * BesideEngine() : 0;  // most of a city's places are far away
  if (level > 0 != source->Playing()) level > 0 ? source->Play() : source->Stop();
}

float Spectators::Mood() {
  constexpr float calm = 0.35f, hears = 90, loudest = 20, racing = 30;          // metres, metres, km/h
  float excited = ThisDrive().gameState == GameState::MISSION_SUCCESS ? 1 : 0;  // he rolls out before them
  for (const VKX_CarControllerV3* car : FindAll<VKX_CarControllerV3>())
    if (car->speed > racing)
      excited = std::max(
          excited,
          1 - Clamp01((glm::distance(car->transform->WorldPosition(), transform->WorldPosition()) - loudest) / hears));
  View::excitement = MoveTowards(View::excitement, excited, Time::delta);
  return Lerp(calm, 1, excited);
}

void Spectators::OnDisable() { View::excitement = 0; }
