#include "tools/city/Plan.h"

#include <algorithm>

#include "engine/base/Spline.h"
#include "tools/Tool.h"

using namespace engine;

namespace {

template <class T>
T ReadPart(const std::filesystem::path& file) {
  return FromJsonOrThrow<T>(ReadJson(file), file.string());
}

// Throws if a word in the plan isn't one of these. Otherwise a typo would be ignored silently.
void NeedOneOf(std::initializer_list<std::string_view> known, const std::string& word) {
  if (!Contains(known, word)) throw std::runtime_error(fmt::format("streets.json: nobody knows \"{}\"", word));
}

}  // namespace

CityPlan ReadPlan(const std::filesystem::path& folder) {
  CityPlan plan = ReadPart<CityPlan>(folder / "streets.json");
  for (const JoinedBlock& block : plan.joined)
    NeedOneOf({"plots", "park", "lake", "heights", "port", "hill", "sea"}, block.use);
  for (const District& district : plan.districts) {
    NeedOneOf({"town", "shore"}, district.style);
    NeedOneOf({"broad", "palm"}, district.tree);
  }
  plan.tracks = ReadPart<std::vector<TrackPlan>>(folder / "tracks.json");
  plan.places = ReadPart<std::vector<NamedPlace>>(folder / "places.json");
  plan.zones = ReadPart<ZonePlan>(folder / "zones.json");
  return plan;
}

PlanLayout::PlanLayout(CityPlan given) : plan(std::move(given)) {
  for (std::vector<GridLine>* lines : {&plan.columns, &plan.rows})
    std::sort(lines->begin(), lines->end(), [](const GridLine& a, const GridLine& b) { return a.at < b.at; });
  const auto outermost = [&](const std::vector<GridLine>& lines, bool last) {
    const GridLine* found = nullptr;
    for (const GridLine& line : lines)
      if (line.Whole() && (!found || last)) found = &line;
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
        throw std::runtime_error(fmt::format("two blocks claim the ground north-east of {}, {}",
                                             plan.columns[size_t(i)].at, plan.rows[size_t(j)].at));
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
    return owners[size_t(c.y * (columns + 1) + c.x)];
  };
  const int a = std::min(owner(cell), owner(other)), b = std::max(owner(cell), owner(other));
  return b >= 0 && (a == b || (a == outside && regions[size_t(b)].outermost));
}

// Whether a street runs along this line of the grid, between the crossing lines `gap` and `gap` + 1.
bool PlanLayout::LineRuns(bool northSouth, int line, int gap) const {
  const GridLine& along = (northSouth ? plan.columns : plan.rows)[size_t(line)];
  const std::vector<GridLine>& across = northSouth ? plan.rows : plan.columns;
  return across[size_t(gap)].at >= along.from && across[size_t(gap) + 1].at <= along.to;
}

bool PlanLayout::HasStreet(bool northSouth, int line, int gap) const {
  const int gaps = int(northSouth ? plan.rows.size() : plan.columns.size()) - 1;
  if (gap < 0 || gap >= gaps) return false;
  if (northSouth ? Joined({line - 1, gap}, {line, gap}) : Joined({gap, line - 1}, {gap, line})) return false;
  if (LineRuns(northSouth, line, gap)) return true;
  throw std::runtime_error(fmt::format("two blocks meet at {} {}, where no street runs", northSouth ? "x" : "z",
                                       (northSouth ? plan.columns : plan.rows)[size_t(line)].at));
}

StreetPiece PlanLayout::JunctionAt(int i, int j) const {
  const GridLine &column = plan.columns[size_t(i)], &row = plan.rows[size_t(j)];
  const StreetClass &kind = Kind(column.kind), &other = Kind(row.kind);
  StreetPiece c{true, true, column.at - kind.half, column.at + kind.half, row.at - other.half, row.at + other.half,
                kind};
  c.north = HasStreet(true, i, j);
  c.south = HasStreet(true, i, j - 1);
  c.east = HasStreet(false, j, i);
  c.west = HasStreet(false, j, i - 1);
  for (const std::vector<vec3>& curve : curvePoints)
    for (const vec3& end : {curve.front(), curve.back()}) {
      if (!c.Holds({end.x, end.z}, 1)) continue;
      c.north |= end.z > c.z1 - 1;
      c.south |= end.z < c.z0 + 1;
      c.east |= end.x > c.x1 - 1;
      c.west |= end.x < c.x0 + 1;
    }
  return c;
}

void PlanLayout::LayJunctions() {
  for (int j = 0; j < int(plan.rows.size()); ++j)
    for (int i = 0; i < int(plan.columns.size()); ++i)
      if (const StreetPiece c = JunctionAt(i, j); !c.HasNoTurns()) pieces.push_back(c);
}

void PlanLayout::LayStreets() {
  for (const bool northSouth : {true, false}) {
    const std::vector<GridLine>&along = northSouth ? plan.columns : plan.rows,
          &across = northSouth ? plan.rows : plan.columns;
    for (int i = 0; i < int(along.size()); ++i) {
      float from = 0;
      for (int j = 0; j < int(across.size()); ++j) {
        const StreetPiece c = northSouth ? JunctionAt(i, j) : JunctionAt(j, i);
        if (c.HasNoTurns()) continue;
        if (HasStreet(northSouth, i, j - 1))
          AddStreet(northSouth, along[size_t(i)].at, from, northSouth ? c.z0 : c.x0, Kind(along[size_t(i)].kind));
        from = northSouth ? c.z1 : c.x1;
      }
    }
  }
}

// A straight street gets a junction wherever a curved one begins at its kerb.
void PlanLayout::AddStreet(bool northSouth, float middle, float from, float to, const StreetClass& kind) {
  std::vector<StreetPiece> junctions;
  for (const float side : {-1.f, 1.f}) {
    const float kerb = middle + side * kind.half;
    const vec2 a = northSouth ? vec2(kerb, from) : vec2(from, kerb), b = northSouth ? vec2(kerb, to) : vec2(to, kerb);
    for (const auto& [first, last] : Mouths(a, b)) {
      StreetPiece c = northSouth
                          ? StreetPiece{true, true, middle - kind.half, middle + kind.half, first.y, last.y, kind}
                          : StreetPiece{true, true, first.x, last.x, middle - kind.half, middle + kind.half, kind};
      c.north = northSouth || side > 0;
      c.south = northSouth || side < 0;
      c.east = !northSouth || side > 0;
      c.west = !northSouth || side < 0;
      junctions.push_back(c);
    }
  }
  std::sort(junctions.begin(), junctions.end(),
            [](const StreetPiece& a, const StreetPiece& b) { return a.x0 + a.z0 < b.x0 + b.z0; });
  for (const StreetPiece& c : junctions) {
    pieces.push_back(c);
    AddPieces(northSouth, middle, from, northSouth ? c.z0 : c.x0, kind);
    from = northSouth ? c.z1 : c.x1;
  }
  AddPieces(northSouth, middle, from, to, kind);
}

void PlanLayout::AddPieces(bool northSouth, float middle, float from, float to, const StreetClass& kind) {
  constexpr float longest = 118;  // metres
  const vec2 low(middle - kind.half, from), high(middle + kind.half, to);
  const int count = int(std::ceil((to - from) / longest));
  const float length = (to - from) / float(count);
  for (int i = 0; i < count; ++i) {
    StreetPiece s{northSouth,
                  false,
                  middle - kind.half,
                  middle + kind.half,
                  from + float(i) * length,
                  from + float(i + 1) * length,
                  kind};
    if (!northSouth) {
      std::swap(s.x0, s.z0);
      std::swap(s.x1, s.z1);
    }
    s.from = float(i) * length;
    s.length = to - from;
    pieces.push_back(s);
  }
  const float y = plan.ground;
  lines.push_back({kind, northSouth ? std::vector<vec3>{{middle, y, from}, {middle, y, to}}
                                    : std::vector<vec3>{{from, y, middle}, {to, y, middle}}});
}

void PlanLayout::LayBlocks() {
  for (const Region& region : regions) {
    if (region.use == "sea") continue;
    const GridLine &w = plan.columns[size_t(region.from.x)], &e = plan.columns[size_t(region.to.x)],
                   &s = plan.rows[size_t(region.from.y)], &n = plan.rows[size_t(region.to.y)];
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
  constexpr float widest = 12;   // metres from the middle of the street to the kerb, at most
  constexpr float straight = 3;  // metres; legs of a course that deviate more from an axis follow a curved street
  for (const TrackPlan& track : plan.tracks)
    for (size_t i = track.laps > 1 ? 0 : 1; track.mode == "Racing" && i < track.path.size(); ++i) {
      const vec2 from = i ? track.path[i - 1] : track.path.back(), way = track.path[i] - from;
      if (std::min(std::abs(way.x), std::abs(way.y)) > straight) continue;
      const float fraction = Clamp01(glm::dot(kerb - from, way) / glm::dot(way, way));
      if (glm::distance(kerb, from + way * fraction) < widest) return true;
    }
  return false;
}

float PlanLayout::DistanceToRaceLines(vec2 p) const {
  float nearest = INFINITY;
  for (const TrackPlan& track : plan.tracks) {
    nearest = std::min(nearest, glm::distance(p, track.path.front()));
    if (track.laps == 1) nearest = std::min(nearest, glm::distance(p, track.path.back()));
  }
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
