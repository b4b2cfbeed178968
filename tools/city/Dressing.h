#pragma once
#include "tools/city/Course.h"
#include "tools/city/Furniture.h"
#include "tools/city/Solids.h"

// What stands along a course while it is raced: gates, grid marks, boards, flags and crowd, and what closes the streets
// beside it.
class Dressing {
 public:
  Dressing(const SignAtlas& signs, Solids& solids) : signs(signs), solids(solids) {}
  // One mesh for each place. Without rivals one car stands in the middle of the road.
  std::vector<engine::MeshData> Build(const TrackData& track, const std::vector<Closure>& closures,
                                      const std::vector<Closure>& onlookers, bool rivals);

  // Parts that are alike on all gates and light up. Their places are relative to the middle of the gate's line.
  static constexpr engine::vec3 lampPlace{0, 4.05f, -0.3f}, bannerPlace{0, 5.95f, 0};
  engine::MeshData Lamps();  // in four parts: housing, red, amber, green
  engine::MeshData Banner(float halfRoad);
  // Whether the race ends at a gate of its own.
  static bool TwoGates(const TrackData& track);
  // Below the gate that the race starts at: far enough ahead for the last cars to see its lamps.
  static engine::vec3 StartLine(const TrackData& track);

 private:
  struct Line {  // across the street
    engine::vec3 middle, ahead, right;
    float angle, half;
    engine::vec3 At(float x, float y, float z) const;
  };
  static Line Across(engine::vec3 middle, float angle, float half);
  void Truss(engine::vec3 from, engine::vec3 to, engine::vec3 u, engine::vec3 v, int cells);
  void Gate(const Line& line);
  void Grid(const TrackData& track, bool rivals);
  void Boards(engine::vec3 from, engine::vec3 along, float length, engine::vec3 facing);
  void Crowd(engine::vec3 from, engine::vec3 along, float length, engine::vec3 facing);
  void Flag(engine::vec3 foot, engine::vec3 along, engine::vec3 aside, uint32_t colour);
  void Sides(const Line& line, const std::vector<engine::vec3>& arriving);  // the way of the cars that come fast
  engine::MeshData Take();                                                  // all that has been built since last time

  const SignAtlas& signs;
  Solids& solids;
  CityMesh local;
  Furniture furniture{local, signs, solids};
  Luck luck{5};
  engine::MeshBuilder prop, sign, cut, leaf, flat;
};
