#include "tools/city/Plan.h"

#include <algorithm>

#include "engine/base/Spline.h"

using namespace engine;

namespace {

// Throws if a word is not one of these. Otherwise a typo would be ignored silently.
void CheckOneOf(std::initializer_list<std::string_view> known, const std::string& word) {
  if (!Contains(known, word)) throw std::runtime_error(fmt::format("streets.json: nobody knows \"{}\"", word));
}

}  // namespace

CityPlan ReadPlan(const std::filesystem::path& folder) {
  CityPlan plan = ReadTable<CityPlan>(folder / "streets.json");
  for (const JoinedBlock& block : plan.joined)
    CheckOneOf({"plots", "park", "lake", "heights", "port", "hill", "sea"}, block.use);
  for (const District& district : plan.districts) {
    CheckOneOf({"town", "shore"}, district.style);
    CheckOneOf({"broad", "palm"}, district.tree);
  }
  for (const CurvedStreet& curve : plan.curves)
    if (curve.through.size() < 2) throw std::runtime_error("streets.json: " + curve.name + " leads nowhere");
  plan.tracks = ReadTable<std::vector<TrackPlan>>(folder / "tracks.json");
  for (TrackPlan& track : plan.tracks) {
    if (track.path.size() < 2)
      throw std::runtime_error(fmt::format("tracks.json: {} {} has no path", track.mode, track.number));
    if (track.laps > 1) track.path.push_back(track.path.front());
  }
  plan.places = ReadTable<std::vector<NamedPlace>>(folder / "places.json");
  plan.zones = ReadTable<ZonePlan>(folder / "zones.json");
  plan.colours = ReadTable<CityColours>(folder / "colours.json");
  return plan;
}

PlanLayout::PlanLayout(CityPlan given) : plan(std::move(given)) {
  for (std::vector<GridLine>* lines : {&plan.columns, &plan.rows})
    std::sort(lines->begin(), lines->end(), [](const GridLine& a, const GridLine& b) { return a.at < b.at; });
  const auto outermost = [&](const std::vector<GridLine>& lines, bool last) {
    const GridLine* found = nullptr;
    for (const GridLine& line : lines)
      if (line.RunsThroughCity() && (!found || last)) found = &line;
    if (!found) throw std::runtime_error("no street runs through the whole city");
    return found->at + Kind(found->kind).half * (last ? 1.f : -1.f);
  };
  low = {outermost(plan.columns, false), outermost(plan.rows, false)};
  high = {outermost(plan.columns, true), outermost(plan.rows, true)};
  beachEnd = high.x;
  for (const JoinedBlock& b : plan.joined)
    for (const GridLine& column : plan.columns)
      if (b.use == "sea" && column.at == b.x[1]) beachEnd = column.at - Kind(column.kind).half;
  for (const CurvedStreet& curve : plan.curves) {
    curvePoints.push_back(Points(curve, 2));
    lines.push_back({Kind(curve.kind), curvePoints.back()});
  }
  // Each step depends on the ones before it.
  LayRegions();
  LayJunctions();
  LayStreets();
  LayBlocks();
}

// Joined blocks come first. All other cells form a block with those neighbours from which no street separates them.
void PlanLayout::LayRegions() {
  const ivec2 cells(plan.columns.size() - 1, plan.rows.size() - 1);
  owners.assign(plan.columns.size() * plan.rows.size(), -1);
  const auto index = [](const std::vector<GridLine>& lines, float at) {
    for (size_t i = 0; i < lines.size(); ++i)
      if (lines[i].at == at) return int(i);
    throw std::runtime_error(fmt::format("a street or joined block ends at {}, where no street runs", at));
  };
  // Throws if a street ends where there is no other one. Otherwise, moving a street would silently shorten those that
  // end at it.
  for (const bool northSouth : {true, false})
    for (const GridLine& line : northSouth ? plan.columns : plan.rows)
      for (const float end : {line.from, line.to})
        if (std::abs(end) < 9000) index(northSouth ? plan.rows : plan.columns, end);
  for (const JoinedBlock& b : plan.joined)
    Claim({{index(plan.columns, b.x[0]), index(plan.rows, b.z[0])},
           {index(plan.columns, b.x[1]), index(plan.rows, b.z[1])},
           b.use,
           b.outermost});
  for (int j = 0; j < cells.y; ++j)
    for (int i = 0; i < cells.x; ++i) {
      if (Owner({i, j}) >= 0) continue;
      ivec2 to(i + 1, j + 1);
      while (to.x < cells.x && !LineRuns(true, to.x, j)) ++to.x;
      while (to.y < cells.y && !LineRuns(false, to.y, i)) ++to.y;
      Claim({{i, j}, to, "plots", false});
    }
}

void PlanLayout::Claim(const Region& region) {
  for (int j = region.from.y; j < region.to.y; ++j)
    for (int i = region.from.x; i < region.to.x; ++i) {
      if (Owner({i, j}) >= 0)
        throw std::runtime_error(
            fmt::format("two blocks claim the ground north-east of {}, {}", plan.columns[i].at, plan.rows[j].at));
      Owner({i, j}) = int(regions.size());
    }
  regions.push_back(region);
}

// Whether there is no street between two neighbouring cells. One of them may be outside the city.
bool PlanLayout::Joined(ivec2 cell, ivec2 other) const {
  constexpr int outside = -2;
  const int columns = int(plan.columns.size()) - 1, rows = int(plan.rows.size()) - 1;
  const auto owner = [&](ivec2 c) {
    if (c.x < 0 || c.y < 0 || c.x >= columns || c.y >= rows) return outside;
    return owners[c.y * (columns + 1) + c.x];
  };
  const int a = std::min(owner(cell), owner(other)), b = std::max(owner(cell), owner(other));
  return b >= 0 && (a == b || (a == outside && regions[b].outermost));
}

// Whether a street runs along this line of the grid, between the crossing lines `gap` and `gap` + 1.
bool PlanLayout::LineRuns(bool northSouth, int line, int gap) const {
  const GridLine& along = (northSouth ? plan.columns : plan.rows)[line];
  const std::vector<GridLine>& across = northSouth ? plan.rows : plan.columns;
  return across[gap].at >= along.from && across[size_t(gap) + 1].at <= along.to;
}

bool PlanLayout::HasStreet(bool northSouth, int line, int gap) const {
  const int gaps = int(northSouth ? plan.rows.size() : plan.columns.size()) - 1;
  if (gap < 0 || gap >= gaps) return false;
  if (northSouth ? Joined({line - 1, gap}, {line, gap}) : Joined({gap, line - 1}, {gap, line})) return false;
  if (LineRuns(northSouth, line, gap)) return true;
  throw std::runtime_error(fmt::format("two blocks meet at {} {}, where no street runs", northSouth ? "x" : "z",
                                       (northSouth ? plan.columns : plan.rows)[line].at));
}

StreetPiece PlanLayout::JunctionAt(int i, int j) const {
  const GridLine &column = plan.columns[i], &row = plan.rows[j];
  const StreetClass &kind = Kind(column.kind), &other = Kind(row.kind);
  StreetPiece junction{
      true, true, column.at - kind.half, column.at + kind.half, row.at - other.half, row.at + other.half, kind};
  junction.north = HasStreet(true, i, j);
  junction.south = HasStreet(true, i, j - 1);
  junction.east = HasStreet(false, j, i);
  junction.west = HasStreet(false, j, i - 1);
  for (const std::vector<vec3>& curve : curvePoints)
    for (const vec3& end : {curve.front(), curve.back()}) {
      if (!junction.Holds({end.x, end.z}, 1)) continue;
      junction.north |= end.z > junction.z1 - 1;
      junction.south |= end.z < junction.z0 + 1;
      junction.east |= end.x > junction.x1 - 1;
      junction.west |= end.x < junction.x0 + 1;
    }
  return junction;
}

void PlanLayout::LayJunctions() {
  for (int j = 0; j < int(plan.rows.size()); ++j)
    for (int i = 0; i < int(plan.columns.size()); ++i)
      if (const StreetPiece junction = JunctionAt(i, j); !junction.HasNoTurns()) pieces.push_back(junction);
}

// A straight street that runs north or east. Positions along it are z or x, and its functions hide the difference.
struct PlanLayout::StraightStreet {
  bool northSouth;
  float middle;  // x or z
  const StreetClass& kind;

  vec2 At(float along, float aside = 0) const {
    return northSouth ? vec2(middle + aside, along) : vec2(along, middle + aside);
  }
  float Begin(const StreetPiece& piece) const { return northSouth ? piece.z0 : piece.x0; }
  float End(const StreetPiece& piece) const { return northSouth ? piece.z1 : piece.x1; }
  float Along(vec2 position) const { return northSouth ? position.y : position.x; }
  StreetPiece Piece(float from, float to) const {
    const vec2 low = At(from, -kind.half), high = At(to, kind.half);
    return {northSouth, false, low.x, high.x, low.y, high.y, kind};
  }
};

void PlanLayout::LayStreets() {
  for (const bool northSouth : {true, false}) {
    const std::vector<GridLine>&along = northSouth ? plan.columns : plan.rows,
          &across = northSouth ? plan.rows : plan.columns;
    for (int i = 0; i < int(along.size()); ++i) {
      const StraightStreet street{northSouth, along[i].at, Kind(along[i].kind)};
      float from = 0;
      for (int j = 0; j < int(across.size()); ++j) {
        const StreetPiece junction = northSouth ? JunctionAt(i, j) : JunctionAt(j, i);
        if (junction.HasNoTurns()) continue;
        if (HasStreet(northSouth, i, j - 1)) AddStreet(street, from, street.Begin(junction));
        from = street.End(junction);
      }
    }
  }
}

// A straight street gets a junction wherever a curved one begins at its kerb.
void PlanLayout::AddStreet(const StraightStreet& street, float from, float to) {
  std::vector<StreetPiece> junctions;
  for (const float side : {-1.f, 1.f}) {
    const float kerb = side * street.kind.half;
    for (const auto& [first, last] : Mouths(street.At(from, kerb), street.At(to, kerb))) {
      StreetPiece junction = street.Piece(street.Along(first), street.Along(last));
      junction.northSouth = junction.junction = true;  // as in JunctionAt()
      junction.north = street.northSouth || side > 0;
      junction.south = street.northSouth || side < 0;
      junction.east = !street.northSouth || side > 0;
      junction.west = !street.northSouth || side < 0;
      junctions.push_back(junction);
    }
  }
  std::sort(junctions.begin(), junctions.end(),
            [](const StreetPiece& a, const StreetPiece& b) { return a.x0 + a.z0 < b.x0 + b.z0; });
  for (const StreetPiece& junction : junctions) {
    pieces.push_back(junction);
    AddPieces(street, from, street.Begin(junction));
    from = street.End(junction);
  }
  AddPieces(street, from, to);
}

void PlanLayout::AddPieces(const StraightStreet& street, float from, float to) {
  constexpr float maxPieceLength = 118;  // metres
  const int count = int(std::ceil((to - from) / maxPieceLength));
  const float length = (to - from) / float(count);
  for (int i = 0; i < count; ++i) {
    StreetPiece piece = street.Piece(from + float(i) * length, from + float(i + 1) * length);
    piece.from = float(i) * length;
    piece.length = to - from;
    pieces.push_back(piece);
  }
  const vec2 begin = street.At(from), end = street.At(to);
  lines.push_back({street.kind, {{begin.x, plan.ground, begin.y}, {end.x, plan.ground, end.y}}});
}

void PlanLayout::LayBlocks() {
  for (const Region& region : regions) {
    if (region.use == "sea") continue;
    const GridLine &w = plan.columns[region.from.x], &e = plan.columns[region.to.x], &s = plan.rows[region.from.y],
                   &n = plan.rows[region.to.y];
    const StreetClass kinds[] = {Kind(w.kind), Kind(e.kind), Kind(s.kind), Kind(n.kind)};
    Block block{w.at + kinds[0].half,
                e.at - kinds[1].half,
                s.at + kinds[2].half,
                n.at - kinds[3].half,
                kinds[0].pavement,
                kinds[1].pavement,
                kinds[2].pavement,
                kinds[3].pavement,
                {kinds[0], kinds[1], kinds[2], kinds[3]},
                region.use,
                uint32_t(int(w.at) * 131 + int(s.at) * 977 + 5)};
    if (region.outermost && region.from.x == 0) block.x0 = low.x;
    if (region.outermost && region.to.x + 1 == int(plan.columns.size())) block.x1 = high.x;
    blocks.push_back(block);
  }
}

const District& PlanLayout::DistrictAt(vec2 p) const {
  for (const District& d : plan.districts)
    if (p.x >= d.xMin && p.x <= d.xMax && p.y >= d.zMin && p.y <= d.zMax) return d;
  return plan.districts.back();
}

const std::string& PlanLayout::AreaAt(vec2 p) const {
  const std::string& district = DistrictAt(p).name;
  for (const Land& land : plan.zones.lands)
    if (Contains(land.districts, district)) return land.area;
  throw std::runtime_error("no land has the district " + district);
}

const Block* PlanLayout::BlockAt(vec2 p) const {
  for (const Block& b : blocks)
    if (p.x > b.x0 && p.x < b.x1 && p.y > b.z0 && p.y < b.z1) return &b;
  return nullptr;
}

std::vector<vec3> PlanLayout::Points(const CurvedStreet& curve, float step) const {
  const Spline line(curve.through);
  const int count = std::max(1, int(std::round(line.Length() / step)));
  std::vector<vec3> points;
  for (int i = 0; i <= count; ++i)
    points.push_back(line.At(line.Length() * float(i) / float(count)) + vec3(0, plan.ground, 0));
  return points;
}

std::vector<std::pair<vec2, vec2>> PlanLayout::Mouths(vec2 p, vec2 q) const {
  std::vector<std::pair<vec2, vec2>> mouths;
  const float length = glm::distance(p, q);
  const vec2 way = (q - p) / length;
  for (const CurvedStreet& curve : plan.curves)
    for (const vec3& end : {curve.through.front(), curve.through.back()}) {
      const vec2 there = vec2(end.x, end.z) - p;
      const float along = glm::dot(there, way), half = Kind(curve.kind).half;
      if (along > half && along < length - half && glm::distance(there, way * along) < 1)
        mouths.push_back({p + way * (along - half), p + way * (along + half)});
    }
  std::sort(mouths.begin(), mouths.end(),
            [&](const auto& a, const auto& b) { return glm::distance(p, a.first) < glm::distance(p, b.first); });
  return mouths;
}

float PlanLayout::RoadHalfWidth(vec2 p, bool junctions) const {
  float half = 0;
  for (const StreetPiece& piece : pieces)
    if (piece.Holds(p, 0.1f) && (junctions || !piece.junction))
      half = std::max(half, std::min(piece.x1 - piece.x0, piece.z1 - piece.z0) / 2);
  for (size_t i = 0; i < curvePoints.size(); ++i) {
    const float wide = Kind(plan.curves[i].kind).half;
    for (const vec3& q : curvePoints[i])
      if (glm::distance(p, vec2(q.x, q.z)) < wide) half = std::max(half, wide);
  }
  return half;
}

bool PlanLayout::IsRaced(vec2 kerb) const {
  constexpr float maxHalfWidth = 12;  // metres from the middle of the street to the kerb
  // metres; a leg of the course that deviates more from north or east follows a curved street
  constexpr float maxDeviation = 3;
  for (const TrackPlan& track : plan.tracks)
    for (size_t i = 1; track.mode == "Racing" && i < track.path.size(); ++i) {
      const vec2 from = track.path[i - 1], way = track.path[i] - from;
      if (std::min(std::abs(way.x), std::abs(way.y)) > maxDeviation) continue;
      const float fraction = Clamp01(glm::dot(kerb - from, way) / glm::dot(way, way));
      if (glm::distance(kerb, from + way * fraction) < maxHalfWidth) return true;
    }
  return false;
}

float PlanLayout::DistanceToRaceLines(vec2 p) const {
  float nearest = INFINITY;
  for (const TrackPlan& track : plan.tracks)
    for (const vec2 end : {track.path.front(), track.path.back()}) nearest = std::min(nearest, glm::distance(p, end));
  return nearest;
}

float PlanLayout::DistanceToCurves(vec2 p) const {
  float nearest = INFINITY;
  for (size_t i = 0; i < curvePoints.size(); ++i) {
    float toMiddle = INFINITY;
    for (const vec3& q : curvePoints[i]) toMiddle = std::min(toMiddle, glm::distance(p, vec2(q.x, q.z)));
    nearest = std::min(nearest, toMiddle - Kind(plan.curves[i].kind).half);
  }
  return nearest;
}
