#include "game/driving/missions/props/ThisGoesFlyingWhenHit.h"

#include "game/driving/player/ThisDrive.h"

REGISTER(ThisGoesFlyingWhenHit)

namespace {

constexpr float lift = 1 / 3.f;      // of the force away from the car
constexpr float calmingDown = 0.5f;  // seconds until it turns evenly
constexpr float shrinking = 2;       // seconds until it is gone
constexpr int particlesEach = 14;

}  // namespace

void ThisGoesFlyingWhenHit::OnStart() {
  if (!rb) rb = Get<RigidBody>();
  if (!triggerCollider) triggerCollider = Get<BoxCollider>();
  if (!constantForce) constantForce = Get<ConstantForce>();
  if (!hitSound) hitSound = Get<SoundSource>();
  for (ParticleSystem* particles : object->AllInChildren<ParticleSystem>()) collisionParticles.push_back(particles);
  torque = {Random::Range(-10, 10), Random::Range(-10, 10), Random::Range(-10, 10)};
  if (rb) {
    if (overrideMass) rb->mass = overrideMassNum;
    rb->interpolate = false;  // each change of scale sets its place, which must not be an interpolated one
    SetGravity(false);        // after the mass, which counts only once this has altered the body
  }
  defaultPosition = transform->Position();
  defaultRotation = ToEuler(transform->WorldRotation());
  defaultScale = transform->Scale();
  started = true;
}

// Becoming kinematic and back again wakes the body, which might otherwise sleep through the change.
void ThisGoesFlyingWhenHit::SetGravity(bool on) {
  rb->useGravity = on;
  const bool kinematic = rb->Kinematic();
  rb->SetKinematic(!kinematic);
  rb->SetKinematic(kinematic);
}

void ThisGoesFlyingWhenHit::OnTriggerEnter(Collider& other) {
  if (!started || !rb || !IsPlayersCar(other) || std::exchange(flying, true)) return;
  rb->SetKinematic(false);
  SetGravity(true);
  rb->AddForce(other.transform->Forward() * explosiveForce, ForceMode::Impulse);
  rb->AddForce(vec3(0, explosiveForce * lift, 0), ForceMode::Impulse);
  for (const auto& particles : collisionParticles)
    if (particles) particles->Burst(particlesEach);
  if (hitSound) hitSound->Play();
  Run(CalmDown());
  Run(Shrink());
  Later(resetTime, &ThisGoesFlyingWhenHit::Reset);
}

Routine ThisGoesFlyingWhenHit::CalmDown() {
  if (!constantForce) co_return;
  for (float spent = 0; spent < calmingDown; spent += Time::delta) {
    constantForce->torque = glm::mix(torque, vec3(1), spent / calmingDown);
    co_await NextFrame();
  }
  constantForce->torque = vec3(1);
}

Routine ThisGoesFlyingWhenHit::Shrink() {
  for (float spent = 0; spent < shrinking; spent += Time::delta) {
    transform->SetScale(defaultScale * (1 - spent / shrinking));
    co_await NextFrame();
  }
  transform->SetScale(vec3(0));
}

void ThisGoesFlyingWhenHit::Reset() {
  if (!std::exchange(flying, false)) return;
  StopRoutines();
  if (constantForce) constantForce->torque = vec3(0);
  transform->SetPosition(defaultPosition);
  transform->SetWorldRotation(FromEuler(defaultRotation));
  transform->SetScale(defaultScale);
  if (!rb) return;
  rb->Halt();
  rb->SetKinematic(SetKinematicOnReset);
  SetGravity(false);
}

// A course that is started again has to be complete.
void ThisGoesFlyingWhenHit::OnDisable() { Reset(); }
