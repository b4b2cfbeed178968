#pragma once
#include "engine/draw/Sprites.h"
#include "engine/physics/Collider.h"
#include "engine/physics/ConstantForce.h"
#include "engine/sound/SoundSource.h"
#include "game/Game.h"

// An object that goes flying when the player's car hits it. It spins in the air, shrinks until it is gone, and
// reappears some seconds later.
class ThisGoesFlyingWhenHit : public Component {
 public:
  // If content doesn't set these, they are taken from the same object.
  Ref<RigidBody> rb;
  Ref<BoxCollider> triggerCollider;
  Ref<ConstantForce> constantForce;

  float explosiveForce = 0.5f;  // newton seconds in the direction of the car, plus a third of that upwards
  bool SetKinematicOnReset = false;
  float resetTime = 5;  // seconds until it is back
  bool overrideMass = true;
  float overrideMassNum = 0.01f;
  Ref<SoundSource> hitSound;

  void Reset();

  void OnStart() override;
  void OnDisable() override;
  void OnTriggerEnter(Collider& other) override;
  MEMBERS(ThisGoesFlyingWhenHit, Component, rb, triggerCollider, constantForce, explosiveForce, SetKinematicOnReset,
          resetTime, overrideMass, overrideMassNum, hitSound, Reset)

 private:
  void SetGravity(bool on);
  Routine CalmDown();
  Routine Shrink();

  vec3 defaultPosition{0}, defaultRotation{0}, defaultScale{1};
  vec3 torque{0};
  std::vector<Ref<ParticleSystem>> collisionParticles;
  bool started = false;
  bool flying = false;  // a car has several colliders, but only the first contact counts
};
