#pragma once
#include "game/driving/gameplay/TrackData.h"
#include "tools/city/Plan.h"

// At a bend of the course, boards close the street straight ahead and the one opposite the exit, because players would
// follow any road that goes straight on. Where there is no such street, the boards are on the pavement. Groups of
// onlookers are described in the same way.
struct Closure {
  static constexpr float toMascot = 7;  // metres from the boards to the mascot behind them
  engine::vec3 middle, facing;
  float half;              // metres; half its width
  bool hasRoom = false;    // for the mascot: no houses or containers are there
  engine::vec3 corner{0};  // where the boards meet those of the other closed street
};

// The course of a race or another mission, along the streets in its plan. The constructor throws if it leaves the road.
class Course {
 public:
  Course(const PlanLayout& layout, const TrackPlan& plan);

  TrackData track;
  std::vector<Closure> closures;
  std::vector<Closure> onlookers;  // groups of people beside long straights, facing the road
  // The path as evenly spaced points, from the grid to the finish. On a circuit, it is a single lap from the finish
  // line.
  std::vector<engine::vec3> line;
  static constexpr float spacing = 1;        // metres between these points; functions take the index of a point
  static constexpr float gateDistance = 14;  // metres from the first row of the grid to the gate above the road

  // Figures for comparing courses. Lengths are in metres.
  struct Stats {
    float length = 0;     // of the whole race
    int bends = 0;        // of a lap
    float tightest = 0;   // radius of the tightest bend
    float straight = 0;   // length of the longest straight
    float narrowest = 0;  // width of the narrowest road
    float widest = 0;     // width of the widest road
    float climb = 0;      // total ascent of a lap
  };
  Stats GetStats() const;
  const std::string& Mode() const { return plan.mode; }
  engine::Json Flight() const;            // animation clip of the camera before a race against a boss
  float HalfWidth(size_t point) const;    // metres of road on each side
  float CurvatureAt(size_t point) const;  // radians per metre; positive to the right
  // The fraction of this course that the other one also uses, in the same direction.
  float SharedWith(const Course& other) const;

 private:
  void Follow(engine::vec2 from, engine::vec2 to);
  engine::vec2 OnStreet(engine::vec2 position) const;
  bool StraightRoad(engine::vec2 from, engine::vec2 to) const;
  void RoundCorners();
  void CheckRoad() const;
  void FindBends();
  void LayTrack();
  std::vector<engine::vec3> Waypoints(float from, float to) const;
  void CloseSideStreets();
  void PlaceOnlookers();
  engine::vec3 At(float metres) const;
  [[noreturn]] void Fail(const std::string& what, engine::vec2 position) const;

  const PlanLayout& layout;
  const TrackPlan& plan;
  std::vector<engine::vec3> corners;  // the planned path, before its corners are rounded
};
