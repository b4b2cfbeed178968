#include "game/driving/missions/props/ThisGoesFlyingWhenHit.h"

#include "game/driving/player/ThisDrive.h"

REGISTER(ThisGoesFlyingWhenHit)

namespace {

constexpr float lift = 1 / 3.f;     // upward force, as a fraction of the force away from the car
constexpr float settleTime = 0.5f;  // seconds until it spins evenly
constexpr float shrinkTime = 2;     // seconds until it has disappeared
constexpr int particlesPerEffect = 14;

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
    rb->interpolate = false;  // each change of scale also sets the position, which must not be an interpolated one
    SetGravity(false);        // after the mass, which it also applies to the body
  }
  defaultPosition = transform->Position();
  defaultRotation = ToEuler(transform->WorldRotation());
  defaultScale = transform->Scale();
  started = true;
}

// Toggling the kinematic flag wakes the body up. Otherwise a sleeping body might miss the change.
void ThisGoesFlyingWhenHit::SetGravity(bool on) {
  rb->useGravity = on;
  const bool kinematic = rb->Kinematic();
  rb->SetKinematic(!kinematic);
  rb->SetKinematic(kinematic);
}

void ThisGoesFlyingWhenHit::OnTriggerEnter(Collider& other) {
  if (!started || flying || !rb || !IsPlayersCar(other)) return;
  flying = true;
  rb->SetKinematic(false);
  SetGravity(true);
  rb->AddForce(other.transform->Forward() * explosiveForce, ForceMode::Impulse);
  rb->AddForce(vec3(0, explosiveForce * lift, 0), ForceMode::Impulse);
  for (const auto& particles : collisionParticles)
    if (particles) particles->Burst(particlesPerEffect);
  if (hitSound) hitSound->Play();
  Run(CalmDown());
  Run(Shrink());
  Later(resetTime, &ThisGoesFlyingWhenHit::Reset);
}

Routine ThisGoesFlyingWhenHit::CalmDown() {
  if (!constantForce) co_return;
  for (float spent = 0; spent < settleTime; spent += Time::delta) {
    constantForce->torque = glm::mix(torque, vec3(1), spent / settleTime);
    co_await NextFrame();
  }
  constantForce->torque = vec3(1);
}

Routine ThisGoesFlyingWhenHit::Shrink() {
  for (float spent = 0; spent < shrinkTime; spent += Time::delta) {
    transform->SetScale(defaultScale * (1 - spent / shrinkTime));
    co_await NextFrame();
  }
  transform->SetScale(vec3(0));
}

void ThisGoesFlyingWhenHit::Reset() {
  if (!flying) return;
  flying = false;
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

// When a course is restarted, all its objects have to be back.
void ThisGoesFlyingWhenHit::OnDisable() { Reset(); }
