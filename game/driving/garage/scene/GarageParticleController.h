#pragma once
#include "game/driving/player/cars/CarData.h"

// Smoke around a car that changes its skin, and sparks under the rarer ones.
class GarageParticleController : public Component {
 public:
  Ref<SceneObject> skinChangeParticle, epicSkinParticle, legendarySkinParticle;  // originals
  Ref<SceneObject> skinChangeParticleInstance, rarityParticleInstance;

  void AddFogParticle();
  void StartRarityParticle(Quality skinQuality);
  void StopRarityParticle();
  vec3 GetCarLocalScale() const;  // width, height and length of the car in focus; zero without one
  MEMBERS(GarageParticleController, Component, skinChangeParticle, epicSkinParticle, legendarySkinParticle)

 private:
  struct Subject {
    SceneObject* car = nullptr;
    vec3 size{0};
  };
  std::optional<Subject> Focused() const;
};
