#pragma once
#include "game/driving/player/cars/CarData.h"

// Shows smoke around a car when its skin changes, and sparks under cars with epic or legendary skins.
class GarageParticleController : public Component {
 public:
  Ref<SceneObject> skinChangeParticle, epicSkinParticle, legendarySkinParticle;  // copied for each effect
  Ref<SceneObject> skinChangeParticleInstance, rarityParticleInstance;

  void AddFogParticle();
  void StartRarityParticle(Quality skinQuality);
  void StopRarityParticle();
  vec3 GetCarLocalScale() const;  // width, height and length of the focused car in metres; zero if there is none
  MEMBERS(GarageParticleController, Component, skinChangeParticle, epicSkinParticle, legendarySkinParticle)

 private:
  struct Subject {
    SceneObject* car = nullptr;
    vec3 size{0};
  };
  std::optional<Subject> Focused() const;
};
