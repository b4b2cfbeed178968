#include "game/driving/missions/props/Goal.h"

#include "engine/physics/Collider.h"
#include "game/driving/gameplay/CarManager.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/vehicles/kit/VKX_Camera.h"

REGISTER(Goal)

namespace {

constexpr float explosionDelay = 0.5f, slowMotionTime = 2;  // seconds of game time
constexpr float explosionRadius = 50, explosionBelow = 20;  // metres
constexpr float longestShot = 60;                           // metres; longer than the pitch

void ThrowUp(RigidBody* body, float force) {
  if (body) body->AddExplosion(force, body->WorldCentreOfMass(), explosionRadius, explosionBelow);
}

}  // namespace

void Goal::ShowFireworks(bool shown) {
  for (const auto& fireworks : {goalFireworksCenter, goalFireworksLeft, goalFireworksRight}) ShowPart(fireworks, shown);
}

// Ends the slow motion when a live race begins. It would delay the player's start, but not the opponent's.
void Goal::OnUpdate() {
  if (!hold.Holding() || !GameplayManager::Instance()->InOnlineRace()) return;
  StopRoutines();
  EndSlowMotion();
}

void Goal::OnTriggerEnter(Collider& other) {
  if (other.object->tag != "Ball") return;
  ShowFireworks(true);
  StopRoutines();
  Run(Score(other.Body()));
}

void Goal::OnTriggerExit(Collider& other) {
  if (other.object->tag == "Ball") ShowFireworks(false);
}

Routine Goal::Score(Ref<RigidBody> ball) {
  co_await Seconds(explosionDelay);
  ThrowUp(ball.Get(), explosionForceBall);
  const Ref<VKX_CarControllerV3> car = CarManager::Instance()->currentCar;
  // No slow motion for players elsewhere in an online city, nor in live races, one of which passes behind the goal.
  const bool isWatching = car && !GameplayManager::Instance()->InOnlineRace() &&
                          glm::distance(car->transform->WorldPosition(), transform->WorldPosition()) < longestShot;
  if (!isWatching) {
    EndSlowMotion();  // of an earlier goal
    co_return;
  }
  ThrowUp(car->rigid.Get(), explosionForceCar);

  if (VKX_Camera* camera = Find<VKX_Camera>()) {
    if (!usualDistance) usualDistance = camera->TPSDistance;
    camera->isHeld = true;
  }
  co_await ChangeTimeScale(minTimeScale, targetCamDistance);
  co_await Seconds(slowMotionTime);
  co_await ChangeTimeScale(1, usualDistance.value_or(targetCamDistance));
  EndSlowMotion();
}

// The change is sudden if there was no goal for a while, and gentler if goals follow each other quickly.
Routine Goal::ChangeTimeScale(float target, float cameraDistance) {
  const double now = Time::RealNow();
  const float step = std::max(float(now - lastTime) * timeScaleSpeed, 0.01f);
  lastTime = now;
  const Ref<VKX_Camera> camera = Find<VKX_Camera>();
  while (timeScale != target) {
    timeScale = MoveTowards(timeScale, target, step);
    hold.Hold(timeScale);
    if (camera) camera->TPSDistance = Lerp(camera->TPSDistance, cameraDistance, std::min(step, 1.f));
    co_await NextFrame();
  }
}

void Goal::EndSlowMotion() {
  hold.Release();
  timeScale = 1;
  if (!usualDistance) return;
  if (VKX_Camera* camera = Find<VKX_Camera>()) {
    camera->TPSDistance = *usualDistance;
    camera->isHeld = false;
  }
  usualDistance.reset();
}
