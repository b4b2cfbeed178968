#pragma once
#include <set>

#include "game/Game.h"

class PedestrianNode;
class PedestrianObject;
class VKX_CarControllerV3;

// Fills the pavements around the player with people who walk, and the places where people stand. People far behind him
// are moved to where he doesn't see them appear; while he stands still, those out of sight come round the next corner.
// No car drives through anybody: people in its way leap aside and step back afterwards. Who is near when a car races or
// slides past stops, looks at it and throws up his arms.
class NearbyPeople : public Component {
 public:
  static constexpr int order = 50;  // after the cars have decided about their speed
  std::vector<vec4> standing;       // places, with a heading in degrees
  int walkers = 110, standers = 90;

  void OnStart() override;
  void OnUpdate() override;
  void OnFixedUpdate() override;
  MEMBERS(NearbyPeople, Component, standing, walkers, standers)

 private:
  class ComingCar;
  struct Person {
    Ref<PedestrianObject> who;
    int spot = -1;       // where he stands; −1: he walks
    vec3 aside{0};       // offset of his model from where he is
    float leapt = 0;     // seconds since he took off; the leap is over after a moment
    vec3 watched{0};     // the car that thrills him
    float thrilled = 0;  // seconds that he still looks at it
    float arms = 0;      // how far they are up, 0 to 1
  };
  enum class Comes { Anywhere, Unseen, IntoView };
  void Fill(vec3 around);
  void SendIntoView(vec3 around);
  bool PutOnWay(Person& person, vec3 around, float within, Comes how);
  void StandAtSpots(vec3 around);
  void LeapAside(Person& person, const std::vector<const ComingCar*>& coming) const;
  void StepBack(Person& person);  // at once
  void Cheer(Person& person, const std::vector<const ComingCar*>& coming) const;
  std::vector<Person> people;
  std::vector<Ref<PedestrianNode>> corners;
  struct Way {
    Ref<PedestrianNode> from, to;
  };
  void NoteWays(vec3 around);
  std::vector<Way> ways;  // around the player: longer ones several times, so that people are evenly spread
  std::vector<VKX_CarControllerV3*> cars;  // for one step
  std::set<int> taken;                     // spots
  vec3 filledAround{INFINITY};
  float sinceFilled = 0, sinceSent = 0;
};
