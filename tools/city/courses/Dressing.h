#pragma once
#include "tools/city/Furniture.h"
#include "tools/city/Solids.h"
#include "tools/city/courses/Course.h"

// Builds what stands along a course during its race: gates, grid marks, boards, flags, a crowd, and barriers across
// side streets.
class Dressing {
 public:
  Dressing(const SignAtlas& signs, Solids& solids) : signs(signs), solids(solids) {}
  // Returns one mesh for each place: the start, the finish if it has its own gate, each closure, and each group of
  // onlookers. Without `rivals`, the grid has a single slot in the middle of the road.
  std::vector<engine::MeshData> Build(const TrackData& track, const std::vector<Closure>& closures,
                                      const std::vector<Closure>& onlookers, bool rivals);

  static constexpr float gateHeight = 5.5f;  // metres of clearance below the banner
  // The parts of a gate that change during the race. Only the start gate has lamps. Positions are relative to the
  // middle of the line below the gate.
  static constexpr engine::vec3 lampPosition{0, gateHeight - 1.45f, -0.3f}, bannerPosition{0, gateHeight + 0.45f, 0};
  engine::MeshData Lamps();  // in four parts: housing, red, amber, green
  engine::MeshData Banner(float halfRoad);
  static bool HasFinishGate(const TrackData& track);
  // The position below the start gate. It is far enough ahead of the grid for the last cars to see the lamps.
  static engine::vec3 StartLine(const TrackData& track);

 private:
  struct Line {  // a line across the street
    engine::vec3 middle, ahead, right;
    float angle;  // degrees
    float half;   // metres from its middle to each end
    // Metres to the right, up, and ahead.
    engine::vec3 At(float x, float y, float z) const;
  };
  static Line Across(engine::vec3 middle, float angle, float half);
  // A lattice girder. `u` and `v` are half its width and half its height.
  void Truss(engine::vec3 from, engine::vec3 to, engine::vec3 u, engine::vec3 v, int cells);
  void Gate(const Line& line);
  void Grid(const TrackData& track, bool rivals);
  void Boards(engine::vec3 from, engine::vec3 along, float length, engine::vec3 facing, bool plain = false);
  void Crowd(engine::vec3 from, engine::vec3 along, float length, engine::vec3 facing);
  void Flag(engine::vec3 foot, engine::vec3 along, engine::vec3 aside, uint32_t colour);
  // `arriving`: waypoints of the cars that approach at speed
  void Sides(const Line& line, const std::vector<engine::vec3>& arriving, const std::vector<Closure>& closures);
  engine::MeshData Take();  // returns everything that was built since the last call

  const SignAtlas& signs;
  Solids& solids;
  CityMesh local;
  Furniture furniture{local, signs, solids};
  SeededRandom rng{5};
  // What has been built since the last Take(), by material.
  engine::MeshBuilder prop, sign, cut, leaf, flat;
};
