#pragma once
#include "engine/base/Json.h"
#include "tools/cars/Atlas.h"
#include "tools/cars/SmoothCurve.h"

// Height of a car's origin above the road, in metres. Other code relies on it: search for "pivot" in game/driving and
// tools/city.
inline constexpr float pivot = 0.4f;

// A position or size, in the format of templates.
inline engine::Json Numbers(engine::vec3 v) { return engine::Json::array({v.x, v.y, v.z}); }

// Maps a coordinate of a base shape to that of a derived body, and Back() does the opposite. The mapping is monotone.
// Beyond its ends, distances stay the same.
class Stretch {
 public:
  Stretch(const std::vector<engine::vec2>& points);
  float operator()(float x) const;
  float Back(float y) const;

 private:
  float Find(float y) const;  // like Back(), but slow

  SmoothCurve curve;
  std::vector<float> back;  // the inverse, in equal steps of the curve's values
};

// Builds one body: its mesh in five levels of detail, its wheel in three, and the textures that all of them use.
class Body {
 public:
  static constexpr int details = 5, wheelDetails = 3;  // levels of detail

  Body(const Shape& base, const BodyData& plan);
  void Build(const std::vector<std::string>& plates);
  engine::MeshData Wheel(int detail, int rim) const;  // `rim`: index into RimStyles()
  engine::MeshData Extras(int detail, const std::vector<std::string>& which) const;
  engine::Picture DrivenBy(const bodywork::Portrait& boss) const;  // Atlas::whole with this boss at the wheel

  std::string name;
  Shape shape;  // of this body, not of its base
  engine::MeshData meshes[details], wheels[wheelDetails];
  Atlas atlas{1024};

 private:
  // A part of the atlas: the body as seen from one side. Left and right share one.
  enum class Chart { Side, Top, Front, Back };
  struct Point {  // of the loft
    engine::vec3 position, normal{0};
  };
  struct Station {
    float z, scale;  // `scale`: fraction of the width that is left in a rounded end
    float cap;       // how far into a rounded end: 1 at the front end, −1 at the back end
    float arch;      // height of the wheel arch's edge; −1 = no arch
  };
  using Grid = std::vector<std::vector<Point>>;

  std::vector<Station> Stations(int detail) const;
  void Loft(int detail, engine::MeshBuilder& into, std::vector<uint8_t>& zones) const;
  Point On(const Station& station, engine::vec2 position) const;  // `position`: half the width there, and the height
  std::vector<Point> SideSection(const Station& station, int detail) const;
  void UpperSection(const Station& station, int detail, std::vector<Point>& window, std::vector<Point>& roof) const;
  void SetNormals(Grid& grid) const;
  void Emit(const Grid& grid, Zone zone, const std::vector<Station>& stations, engine::MeshBuilder& into,
            std::vector<uint8_t>& zones) const;
  void Underside(engine::MeshBuilder& into, int detail) const;
  void AddFittings(engine::MeshBuilder& into, int detail) const;
  void FarWheels(engine::MeshBuilder& into) const;
  engine::vec2 Uv(engine::vec3 position, Chart chart) const;
  Finish Look(engine::vec3 position, Zone zone) const;
  bool Omits(std::string_view part) const;
  void CheckOmittedParts() const;            // throws if a part to leave out doesn't exist
  std::string MaterialOf(int detail) const;  // the same for body, wheels and extras

  const Shape& base;
  BodyData plan;
  Stretch along, up;
  float scale;  // units of the atlas per metre
};

// What GroundShadow has to know about a car of this shape. `middle`: the z of the car's origin.
engine::Json ShadowOf(const Shape& shape, float middle);
