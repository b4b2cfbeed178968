#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/Members.h"

// The plan of the city, content/city: everything else follows from it.
//   streets.json  Streets run along the lines of a grid. Joined blocks have no streets between them, and open blocks
//                 may have curved streets. Districts say how the city is built up.
//   tracks.json   race courses
//   places.json   where cars appear, and boards
//   zones.json    lands, and the walls that keep them closed

struct StreetClass {
  // Metres: with a larger `half` a street counts as an avenue or as a boulevard, which have lights of their own. The
  // map shows both brighter, and a boulevard has palms.
  static constexpr float avenue = 7, boulevard = 10;

  float half = 5.5f, pavement = 3.5f;  // metres: half the carriageway, and what lies beside it
  int lanes = 2;                       // painted ones, both ways
  bool stalls = false;                 // a market on its pavements
  std::vector<float> driven;  // metres from the middle to the lanes of traffic; the outermost may be for parking
};
FIELDS(StreetClass, half, pavement, lanes, stalls, driven)

struct GridLine {
  float at = 0;
  std::string kind = "street";
  float from = -9999, to = 9999;  // it may run through a part of the city only, from one line that it meets to another
  bool Whole() const { return from < -9000 && to > 9000; }
};
FIELDS(GridLine, at, kind, from, to)

// A further `use` needs its name in ReadPlan and somebody who builds there: look where LayStreets in main.cpp,
// Harbour.cpp, Hills.cpp, Streets.cpp, ZoneWalls.cpp and Map.cpp ask for it.
struct JoinedBlock {
  engine::vec2 x{0}, z{0};    // from line to line
  std::string use = "plots";  // "plots", "park", "lake", "heights", "port", "hill"; "sea" is no ground at all
  bool outermost = false;     // reaches the end of the city: no street runs round it
};
FIELDS(JoinedBlock, x, z, use, outermost)

struct CurvedStreet {
  std::string name, kind = "street";
  bool rail = false;                  // where nothing else would keep cars on it
  std::vector<engine::vec3> through;  // x, height above the carriageway level, z
};
FIELDS(CurvedStreet, name, kind, rail, through)

// Lands list it by its name. What players read on the road and on the maps stands in DrivingHUDModernizer.cpp,
// MapStyle.cpp and map_page.json, with places of its own.
struct District {
  std::string name;
  std::string style = "town";  // of the houses; or "shore"
  float xMin = -9999, xMax = 9999, zMin = -9999, zMax = 9999;
  engine::vec2 low{12, 32}, high{45, 125};  // heights of houses and towers
  float towers = 0.42f;
  std::string tree = "broad";  // or "palm"
};
FIELDS(District, name, style, xMin, xMax, zMin, zMax, low, high, towers, tree)

struct TrackPlan {
  std::string mode = "Racing";  // "SpeedCamera", "Obstacle", "DistanceJump", "FloorJump": the mission that it is for
  int number = 0;               // by which missions choose it; speed cameras and jumps are counted from 0
  std::string name, light = "day";
  int laps = 1;
  // From the grid to the goal; a round course begins at its line. Straight along streets from crossing to crossing;
  // between two places on a curved street the course follows it.
  std::vector<engine::vec2> path;
};
FIELDS(TrackPlan, mode, number, name, light, laps, path)

struct NamedPlace {
  std::string tag;     // by which the game or Boards.cpp finds it
  engine::vec3 at{0};  // x, z, heading
};
FIELDS(NamedPlace, tag, at)

// Districts that open to the player together. Its name is that of its area on the navigation mesh: a further one stays
// closed until `lands` in NavMeshController.cpp lists it.
struct Land {
  std::string area;
  std::vector<std::string> districts;
};
FIELDS(Land, area, districts)

// Runs along the borders of one land, across streets and open ground. The game switches it by its name.
struct ZoneWall {
  std::string name, around;          // an area
  std::vector<std::string> against;  // only where it meets one of these; none: everywhere
  int zone = 0;                      // that its gates name, from 0
};
FIELDS(ZoneWall, name, around, against, zone)

struct ZonePlan {
  std::vector<Land> lands;
  std::vector<ZoneWall> walls;
};
FIELDS(ZonePlan, lands, walls)

struct CityPlan {
  // Height of the carriageways, and of pavements above them. The first one is also known to common.glsl, MapPin.cpp,
  // RiziRodTeleport.h, CourseSheet.cpp, and as "ground" to the environments day.json and night.json; sea and hills stay
  // where they are. The second one is also known to TargetGenerator.cpp.
  float ground = 85.2f, kerb = 0.15f;
  float harbour = 0;  // z from which the city's east side lies at deep water
  engine::OrderedMap<std::string, StreetClass> classes;
  std::vector<GridLine> columns, rows;
  std::vector<JoinedBlock> joined;
  std::vector<CurvedStreet> curves;
  std::vector<District> districts;  // the first that fits
  // From files of their own:
  std::vector<TrackPlan> tracks;
  std::vector<NamedPlace> places;
  ZonePlan zones;
};
FIELDS(CityPlan, ground, kerb, harbour, classes, columns, rows, joined, curves, districts)

// A crossing, or a straight piece of the street between two of them.
struct StreetPiece {
  bool northSouth = true;
  bool crossing = false;
  float x0, x1, z0, z1;
  StreetClass kind;
  bool west = false, east = false, south = false, north = false;  // where a crossing has streets
  float from = 0, length = 0;                                     // metres along the street, and of the whole street

  // No crossing at all: nobody turns, or there is no street.
  bool Passed() const { return (north == south && east == west) && !(north && east); }
  engine::vec2 Centre() const { return {(x0 + x1) / 2, (z0 + z1) / 2}; }
  bool Holds(engine::vec2 p, float margin = 0) const {
    return p.x > x0 - margin && p.x < x1 + margin && p.y > z0 - margin && p.y < z1 + margin;
  }
};

// The middle of a street from crossing to crossing.
struct StreetLine {
  StreetClass kind;
  std::vector<engine::vec3> points;
};

// Ground between streets, with the width of the pavement on each side.
struct Block {
  float x0, x1, z0, z1;
  float west, east, south, north;  // pavements
  StreetClass kinds[4];            // of the streets west, east, south, north
  std::string use;
  uint32_t seed;  // from its place: what is built on it stays as it is when other blocks change
  engine::vec2 Centre() const { return {(x0 + x1) / 2, (z0 + z1) / 2}; }
};

// The right-hand side of somebody who goes this way: level, of length 1.
inline engine::vec3 RightOfWay(engine::vec3 way) { return glm::normalize(engine::vec3(way.z, 0, -way.x)); }

class PlanLayout {
 public:
  static constexpr float besideCurves = 4;  // metres of pavement on each side of a curved street
  static constexpr float promenade = 9;     // metres between the last street and the beach
  static constexpr float border = 6.5f;     // metres of pavement and hedge round the other sides of the city
  static constexpr float sea = 83.45f;      // how high its water stands
  static constexpr float openSea = 1050;    // z from which there is water from west to east: the harbour's ends there

  explicit PlanLayout(CityPlan plan);
  CityPlan plan;
  std::vector<StreetPiece> pieces;
  std::vector<StreetLine> lines;
  std::vector<Block> blocks;
  engine::vec2 low, high;  // the outermost kerbs, but for the port, which lies out in the sea
  float beachEnd;          // x of the port's western kerb
  const District& DistrictAt(engine::vec2 place) const;
  const std::string& AreaAt(engine::vec2 place) const;  // of the land there
  const Block* BlockAt(engine::vec2 place) const;
  float RoadHalfWidth(engine::vec2 place, bool crossings = true) const;  // 0: no road
  const StreetClass& Kind(const std::string& name) const { return plan.classes.at(name); }
  // The middle of a curved street, on its asphalt, as evenly spaced points.
  std::vector<engine::vec3> Points(const CurvedStreet& curve, float step = 4) const;
  // Where the carriageways of curved streets cross the line from p to q, in its order: their edges.
  std::vector<std::pair<engine::vec2, engine::vec2>> Mouths(engine::vec2 p, engine::vec2 q) const;
  bool IsRaced(engine::vec2 kerb) const;                // whether a race leads along it; curved streets do not count
  float DistanceToRaceLines(engine::vec2 place) const;  // where races start and end: boards and crowd need the room
  float DistanceToCurves(engine::vec2 place) const;     // to the nearest kerb; below 0 on the carriageway

 private:
  struct Region {  // cells of the grid that make one block
    engine::ivec2 from, to;
    std::string use;
    bool outermost;
  };
  void LayRegions();
  void Claim(const Region& region);
  void LayCrossings();
  void LayStreets();
  void LayBlocks();
  void AddStreet(bool northSouth, float middle, float from, float to, const StreetClass& kind);
  void AddPieces(bool northSouth, float middle, float from, float to, const StreetClass& kind);
  bool Joined(engine::ivec2 cell, engine::ivec2 other) const;
  bool LineRuns(bool northSouth, int line, int gap) const;
  bool HasStreet(bool northSouth, int line, int gap) const;
  StreetPiece CrossingAt(int column, int row) const;
  int& Owner(engine::ivec2 cell) { return owners[size_t(cell.y) * plan.columns.size() + size_t(cell.x)]; }

  std::vector<Region> regions;
  std::vector<int> owners;  // by cell of the grid: the region
  std::vector<std::vector<engine::vec3>> curvePoints;
};

CityPlan ReadPlan(const std::filesystem::path& folder);
