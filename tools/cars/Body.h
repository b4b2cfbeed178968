#pragma once
#include "engine/base/Json.h"
#include "tools/cars/Atlas.h"
#include "tools/cars/SmoothCurve.h"

// Metres of a car's origin above the road. What measures from there counts on it: look for "pivot" in game/driving and
// tools/city.
inline constexpr float pivot = 0.4f;

// A place or size as templates write it.
inline engine::Json Numbers(engine::vec3 v) { return engine::Json::array({v.x, v.y, v.z}); }

// A monotone map from a base shape's coordinate to a derived body's; beyond its ends it goes on straight.
class Stretch {
 public:
  Stretch(const std::vector<engine::vec2>& points);
  float operator()(float x) const;
  float Back(float y) const;

 private:
  float Find(float y) const;  // like Back, but slow

  SmoothCurve curve;
  std::vector<float> back;  // in even steps of what the curve yields
};

// One body ready to be built: meshes for five distances, a wheel for three, and the pictures that all of them use.
class Body {
 public:
  // The distances in main.cpp and Traffic.cpp have an entry for each, like the tables in Stations() and Loft().
  static constexpr int details = 5, wheelDetails = 3;

  Body(const Shape& base, const BodyData& how);
  void Build();
  engine::MeshData Wheel(int detail, int rim) const;  // with any kind of rim
  engine::MeshData Extras(int detail, const std::vector<std::string>& which) const;
  engine::Picture DrivenBy(const bodywork::Portrait& boss) const;  // Atlas::whole with him at the wheel

  std::string name;
  Shape shape;  // the actual one
  engine::MeshData meshes[details], wheels[wheelDetails];
  Atlas atlas{1024};

 private:
  // A patch of the atlas: the body seen from one side. Left and right look the same.
  enum class Chart { Side, Top, Front, Back };
  struct Point {  // of the loft
    engine::vec3 place, normal{0};
  };
  struct Station {
    float z, scale;  // scale: the share of the width that a rounded end leaves
    float cap;       // how far into a rounded end, negative at the back
    float arch;      // height of the wheel arch's edge; −1: none
  };
  using Grid = std::vector<std::vector<Point>>;

  std::vector<Station> Stations(int detail) const;
  void Loft(int detail, engine::MeshBuilder& into, std::vector<uint8_t>& zones) const;
  void Emit(const Grid& grid, Zone zone, const std::vector<Station>& stations, engine::MeshBuilder& into,
            std::vector<uint8_t>& zones) const;
  void Underside(engine::MeshBuilder& into, int detail) const;
  void AddFittings(engine::MeshBuilder& into, int detail) const;
  void FarWheels(engine::MeshBuilder& into) const;
  engine::vec2 Uv(engine::vec3 place, Chart chart) const;
  Finish Look(engine::vec3 place, Zone zone) const;
  bool Leaves(std::string_view part) const;
  void NeedWhatItLeaves() const;             // throws if a part that it is to lack does not exist
  std::string MaterialOf(int detail) const;  // of body, wheels and extras alike

  const Shape& base;
  BodyData how;
  Stretch along, up;
  float scale;  // units of the atlas per metre
};
