#pragma once
#include <set>

#include "game/Game.h"

class PedestrianNode;
class PedestrianObject;
class VKX_CarControllerV3;

// Fills the area around the player with pedestrians: some walk along the pavements, others stand at fixed positions.
// Those left behind are moved to where the player can't see them appear. While the player isn't moving, pedestrians who
// are out of view are sent around the next corner.
//
// Pedestrians jump out of the way of cars, and step back afterwards. If a car races or slides past, the others nearby
// stop, look at it and raise their arms.
class NearbyPeople : public Component {
 public:
  static constexpr int order = 50;  // after the cars have chosen their speed
  std::vector<vec4> standing;       // positions, with a heading in degrees
  int walkers = 110, standers = 90;

  void OnStart() override;
  void OnUpdate() override;
  void OnFixedUpdate() override;
  MEMBERS(NearbyPeople, Component, standing, walkers, standers)

 private:
  class ApproachingCar;
  struct Person {
    vec3 UsualOffset() const;  // of the model from the pedestrian, if no car is near
    Ref<PedestrianObject> pedestrian;
    int spot = -1;            // index in `standing`; −1: walking
    vec3 aside{0};            // how far the model has moved out of the way of cars
    float jumpTime = 0;       // seconds since the start of the last jump; 0 once there is no danger
    vec3 watchedPosition{0};  // position of the car to look at
    float watchTime = 0;      // seconds left to look at it
    float arms = 0;           // how far they are raised, 0 to 1
  };
  enum class Placement { Anywhere, Unseen, IntoView };
  void Fill(vec3 around);
  void SendIntoView(vec3 around);
  bool PlaceOnWay(Person& person, vec3 around, float within, Placement placement);
  void PlaceStanding(vec3 around);
  void JumpAside(Person& person, const std::vector<const ApproachingCar*>& approaching) const;
  void ResetPose(Person& person);
  void Cheer(Person& person, const std::vector<const ApproachingCar*>& approaching) const;
  std::vector<Person> people;
  std::vector<Ref<PedestrianNode>> corners;
  struct Way {
    Ref<PedestrianNode> from, to;
  };
  void CollectWays(vec3 around);
  // Around the player. Longer ones are listed several times, so that pedestrians are spread evenly.
  std::vector<Way> ways;
  int wanted = 0;                          // how many of the `walkers` there is room for
  std::vector<VKX_CarControllerV3*> cars;  // only valid for one step
  std::set<int> taken;                     // occupied indices of `standing`
  vec3 filledAround{INFINITY};
  float fillTimer = 0, sendTimer = 0;
};
