#pragma once
#include "engine/physics/Physics.h"
#include "game/Game.h"

class VKX_CarControllerV3;

// Keeps a car moving that has hit something: it slides past posts, trees and the corners of houses, and is turned to
// drive along a long wall that it has hit head-on.
class CarGlances {
 public:
  explicit CarGlances(const VKX_CarControllerV3& car) : car(car) {}
  void OnCollisionEnter(const Collision& collision);
  void OnFixedUpdate();    // call it after everything else that moves the car
  void TurnToFreeSpace();  // for a car that is wedged
  void Stop();             // for a car that is put somewhere else

 private:
  struct Sidestep;
  std::optional<Sidestep> FindSidestep(const BoxCollider& mine, const BoxCollider& other, float pace) const;
  void StartSlidingPast(BoxCollider& mine, BoxCollider& other, const Sidestep& way);
  void SlidePast();
  void HidePost() const;
  void StopSlidingPast();
  void SlideAlong(vec3 wallNormal);  // a wall that leaves no room to pass an obstacle
  void TurnAlong(vec3 wallNormal);   // a wall that the car has hit head-on
  void Deflect();

  const VKX_CarControllerV3& car;
  vec3 velocityBefore{0}, spinBefore{0};    // before the last physics step
  std::vector<Ref<BoxCollider>> obstacles;  // that the car is sliding past
  Ref<BoxCollider> bumper;                  // the part of the car that hit them
  vec3 approach{0};                         // direction of travel before the hit
  vec3 passingSide{0};                      // side on which the car passes
  vec3 deflection{0};                       // velocity that the car is forced to, in m/s; 0: none
  double slideEnd = 0;                      // when the manoeuvre ends at the latest
};
