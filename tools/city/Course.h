#pragma once
#include "game/driving/gameplay/TrackData.h"
#include "tools/city/Plan.h"

// A street that leaves the course at a bend. It is closed during the race, since drivers follow any road that goes on.
struct Closure {
  engine::vec3 middle, facing;
  float half;  // metres
};

// A race course, laid along the streets that its plan names. Throws where it leaves them.
class Course {
 public:
  Course(const PlanLayout& layout, const TrackPlan& plan);

  TrackData track;
  std::vector<Closure> closures;
  std::vector<Closure> onlookers;    // groups at the kerb of long straights, which face the road
  std::vector<engine::vec3> line;    // middle of the road, evenly spaced, once from the grid (or the line) to the goal
  static constexpr float apart = 1;  // metres from one of its points to the next; TurnAt() and others count points
  static constexpr float toGate = 14;  // metres from the first cars of the grid to the gate above the start

  // What makes it different from others. Lengths are metres.
  struct Character {
    float length = 0;  // of the whole race
    int bends = 0;     // of a lap
    float tightest = 0, straight = 0, narrowest = 0, widest = 0, climb = 0;
  };
  Character GetCharacter() const;
  const std::string& Mode() const { return plan.mode; }
  engine::Json Flight() const;                  // clip of a camera that comes along the course to the grid
  float HalfWidth(size_t point) const;          // metres of road on each side
  float TurnAt(size_t point) const;             // radians a metre, to the right
  float SharedWith(const Course& other) const;  // part of its way that the other drives too, in the same direction

 private:
  void Follow(engine::vec2 from, engine::vec2 to);
  engine::vec2 OnStreet(engine::vec2 place) const;
  bool StraightRoad(engine::vec2 from, engine::vec2 to) const;
  void RoundCorners();
  void CheckRoad() const;
  void FindBends();
  void LayTrack();
  std::vector<engine::vec3> Waypoints(float from, float to) const;
  void CloseSideStreets();
  void PlaceOnlookers();
  engine::vec3 At(float metres) const;
  [[noreturn]] void Fail(const std::string& what, engine::vec2 place) const;

  const PlanLayout& layout;
  const TrackPlan& plan;
  std::vector<engine::vec3> corners;  // the way as it is planned, with sharp corners
};
