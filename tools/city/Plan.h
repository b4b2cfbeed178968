#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "tools/Table.h"

// The plan of the city, from content/city. Everything else is generated from it.
//   streets.json  Streets run along the lines of a grid. Joined blocks cover several of its cells, without streets in
//                 between. Curved streets lead through blocks without houses, and over the beach. Districts define what
//                 the buildings look like.
//   tracks.json   courses for races and other missions
//   places.json   positions of start points, billboards, and the ball pitch
//   colours.json  of houses, parked cars, boats, …
//   zones.json    areas that open as the player progresses, and the walls that close them

// What all streets of one kind have in common. The names of the kinds are in streets.json: "lane", "avenue", …
struct StreetClass {
  // Streets with a larger `half` (in metres) count as avenues. Their traffic lights give pedestrians more time, and
  // they are brighter on the map.
  static constexpr float avenue = 7;
  static constexpr float boulevard = 10;  // streets with a larger `half` also have palms

  float half = 5.5f;      // metres; half the width of the carriageway
  float pavement = 3.5f;  // metres; width of the pavement on each side
  int lanes = 2;          // painted lanes, in both directions together
  bool stalls = false;    // market stalls on the pavements
  // Metres from the middle of the street to each lane with traffic, for one direction. Cars park beyond the last one if
  // there is room.
  std::vector<float> driven;
};
FIELDS(StreetClass, half, pavement, lanes, stalls, driven)

// A line of the grid, and the street along it. `at` is the line's x if the street runs north, and its z if it runs
// east. `kind` is the name of a StreetClass.
struct GridLine {
  float at = 0;
  std::string kind = "street";
  // Where the street ends, if it doesn't run through the whole city. Each end has to be on a street that it meets.
  float from = -9999, to = 9999;
  bool RunsThroughCity() const { return from < -9000 && to > 9000; }
};
FIELDS(GridLine, at, kind, from, to)

// A block that covers several cells of the grid. To add another `use`, list it in ReadPlan() and write the code that
// builds such blocks. To see how the existing ones are handled, search tools/city for "use ==".
struct JoinedBlock {
  engine::vec2 x{0};          // of the streets on its west and east side
  engine::vec2 z{0};          // of the streets on its south and north side
  std::string use = "plots";  // "plots", "park", "lake", "heights", "port", "hill", or "sea" for no ground at all
  // Reaches the edge of the city, without a street on that side. In the north and south this only works for "sea",
  // because the ground of other blocks doesn't extend to the edge there.
  bool outermost = false;
};
FIELDS(JoinedBlock, x, z, use, outermost)

struct CurvedStreet {
  std::string name, kind = "street";
  bool rail = false;                  // with guard rails, where nothing else would keep cars on it
  std::vector<engine::vec3> through;  // x, height above the carriageway level, z
};
FIELDS(CurvedStreet, name, kind, rail, through)

// A part of the city, and what its buildings look like. zones.json refers to districts by name. The names that players
// see while driving and on the maps are separate, with their own positions: see DrivingHUDModernizer.cpp, MapStyle.cpp
// and map_page.json.
struct District {
  std::string name;
  std::string style = "town";  // "town" or "shore": the style of its houses
  float xMin = -9999, xMax = 9999, zMin = -9999, zMax = 9999;
  engine::vec2 low{12, 32};    // lowest and highest ordinary house, in metres
  engine::vec2 high{45, 125};  // lowest and highest tower, in metres
  float towers = 0.42f;        // probability that a house is a tower, if it is wide enough
  std::string tree = "broad";  // "broad" or "palm"
  Rgb map;                     // colour of its houses on the map
};
FIELDS(District, name, style, xMin, xMax, zMin, zMax, low, high, towers, tree, map)

struct TrackPlan {
  std::string mode = "Racing";  // kind of mission: "Racing", "SpeedCamera", "Obstacle", "DistanceJump" or "FloorJump"
  int number = 0;               // for missions; speed cameras and jumps are numbered from 0 in their order
  std::string name, light = "day";
  int laps = 1;
  // From the grid to the finish. A circuit begins at its finish line, and ReadPlan() adds the way back to it. The
  // course runs straight from junction to junction. Between two points on a curved street it follows that street.
  std::vector<engine::vec2> path;
};
FIELDS(TrackPlan, mode, number, name, light, laps, path)

struct NamedPlace {
  std::string tag;     // how the game, Boards.cpp or BallPitch.cpp finds it
  engine::vec3 at{0};  // x, z, and heading in degrees
};
FIELDS(NamedPlace, tag, at)

// Districts that open to the player together. `area` is their name on the navigation mesh. A new area stays closed
// until `meshAreas` in NavMeshController.cpp lists it, too.
struct Land {
  std::string area;
  std::vector<std::string> districts;
};
FIELDS(Land, area, districts)

// Runs along the border of an area, across streets and open ground. The game activates it by name.
struct ZoneWall {
  std::string name;
  std::string around;                // the area that the wall closes
  std::vector<std::string> against;  // the wall is only built towards these areas; if empty, towards all of them
  int zone = 0;                      // the zone that its gates show, counting from 0
};
FIELDS(ZoneWall, name, around, against, zone)

struct ZonePlan {
  std::vector<Land> lands;
  std::vector<ZoneWall> walls;
};
FIELDS(ZonePlan, lands, walls)

struct CityColours {
  Palette townWalls, shoreWalls, towerWalls, doors, balconies, yardWalls, villaWalls, villaRoofs, parkedCars, parasols,
      stalls, goods, flowers, beach, rowingBoats, sails, yachts, containers;
};
FIELDS(CityColours, townWalls, shoreWalls, towerWalls, doors, balconies, yardWalls, villaWalls, villaRoofs, parkedCars,
       parasols, stalls, goods, flowers, beach, rowingBoats, sails, yachts, containers)

struct CityPlan {
  // Height of the carriageways. The sea and the hills don't follow it. In the environments day.json and night.json,
  // `ground` is 10 cm higher.
  float ground = 85.2f;
  float kerb = 0.15f;  // how much higher the pavements are; repeated in TargetGenerator.cpp
  float harbour = 0;   // from this z on, the city's east side is a quay
  engine::OrderedMap<std::string, StreetClass> classes;
  std::vector<GridLine> columns, rows;
  std::vector<JoinedBlock> joined;
  std::vector<CurvedStreet> curves;
  std::vector<District> districts;  // a position belongs to the first one that contains it
  // From other files:
  std::vector<TrackPlan> tracks;
  std::vector<NamedPlace> places;
  ZonePlan zones;
  CityColours colours;
};
FIELDS(CityPlan, ground, kerb, harbour, classes, columns, rows, joined, curves, districts)

// A junction, or a straight piece of the street between two junctions.
struct StreetPiece {
  bool northSouth = true;
  bool junction = false;
  float x0, x1, z0, z1;
  StreetClass kind;
  bool west = false, east = false, south = false, north = false;  // sides on which a junction has a street
  float from = 0;    // metres from the previous junction to the beginning of this piece
  float length = 0;  // metres between the two junctions, not the length of this piece

  // Not a real junction: one street runs straight on, or there is none.
  bool HasNoTurns() const { return (north == south && east == west) && !(north && east); }
  engine::vec2 Centre() const { return {(x0 + x1) / 2, (z0 + z1) / 2}; }
  bool Holds(engine::vec2 p, float margin = 0) const {
    return p.x > x0 - margin && p.x < x1 + margin && p.y > z0 - margin && p.y < z1 + margin;
  }
};

// The centre line of a street, from junction to junction.
struct StreetLine {
  StreetClass kind;
  std::vector<engine::vec3> points;
};

// The ground between streets, from kerb to kerb.
struct Block {
  float x0, x1, z0, z1;
  float west, east, south, north;  // widths of the pavements
  StreetClass kinds[4];            // of the streets west, east, south, north
  std::string use;
  uint32_t seed;  // depends on the position alone, so that only the signs of buildings change when other blocks do
  engine::vec2 Centre() const { return {(x0 + x1) / 2, (z0 + z1) / 2}; }
};

// Unit vector to the right of a direction of travel, on the ground plane.
inline engine::vec3 RightVector(engine::vec3 direction) {
  return glm::normalize(engine::vec3(direction.z, 0, -direction.x));
}

// The streets and blocks that result from a plan, with their positions.
class PlanLayout {
 public:
  static constexpr float curvePavement = 4;  // metres; width of the pavements of curved streets
  static constexpr float promenade = 9;      // metres from the last street to the beach
  static constexpr float border = 6.5f;      // metres; pavement and hedge along the other sides of the city
  static constexpr float sea = 83.45f;       // height of the water
  // From this z on, there is water across the whole map. The harbour's own water ends there.
  static constexpr float openSea = 1050;

  explicit PlanLayout(CityPlan plan);
  CityPlan plan;
  std::vector<StreetPiece> pieces;
  std::vector<StreetLine> lines;
  std::vector<Block> blocks;
  engine::vec2 low, high;  // the outermost kerbs in the south-west and north-east; the port extends further north
  float beachEnd;          // x of the port's western kerb
  const District& DistrictAt(engine::vec2 position) const;
  const std::string& AreaAt(engine::vec2 position) const;  // of the navigation mesh
  const Block* BlockAt(engine::vec2 position) const;
  float RoadHalfWidth(engine::vec2 position, bool junctions = true) const;  // 0 where there is no road
  const StreetClass& Kind(const std::string& name) const { return plan.classes.at(name); }
  // The centre line of a curved street as evenly spaced points, on its asphalt.
  std::vector<engine::vec3> Points(const CurvedStreet& curve, float step = 4) const;
  // Where curved streets meet the line from p to q: both edges of each carriageway, in order from p to q.
  std::vector<std::pair<engine::vec2, engine::vec2>> Mouths(engine::vec2 p, engine::vec2 q) const;
  bool IsRaced(engine::vec2 kerb) const;  // whether a race course runs along this kerb; curved streets don't count
  // Metres to the nearest start or finish line, where boards and spectators need room.
  float DistanceToRaceLines(engine::vec2 position) const;
  // Metres to the nearest kerb of a curved street; negative on its carriageway
  float DistanceToCurves(engine::vec2 position) const;

 private:
  struct Region {  // cells of the grid that form one block
    engine::ivec2 from, to;
    std::string use;
    bool outermost;
  };
  void LayRegions();
  void Claim(const Region& region);
  void LayJunctions();
  void LayStreets();
  void LayBlocks();
  struct StraightStreet;
  void AddStreet(const StraightStreet& street, float from, float to);
  void AddPieces(const StraightStreet& street, float from, float to);
  bool Joined(engine::ivec2 cell, engine::ivec2 other) const;
  bool LineRuns(bool northSouth, int line, int gap) const;
  bool HasStreet(bool northSouth, int line, int gap) const;
  StreetPiece JunctionAt(int column, int row) const;
  int& Owner(engine::ivec2 cell) { return owners[size_t(cell.y) * plan.columns.size() + size_t(cell.x)]; }

  std::vector<Region> regions;
  std::vector<int> owners;  // index of the region, for each cell of the grid
  std::vector<std::vector<engine::vec3>> curvePoints;
};

CityPlan ReadPlan(const std::filesystem::path& folder);
