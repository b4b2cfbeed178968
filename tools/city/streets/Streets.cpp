#include "tools/city/streets/Streets.h"

#include "tools/city/CityMesh.h"
#include "tools/city/streets/Traffic.h"

using namespace engine;

namespace {

const vec3 asphalt = HexColour(0x5b5f68), paving = HexColour(0xbcb1a2), stone = HexColour(0xb9b4aa),
           grass = HexColour(0x7fae52);

// Packs the data for content/shaders/road.glsl, which draws no markings if there are 0 lanes.
void SetRoad(MeshBuilder& m, int lanes, float half, float length) {
  const int decimetres = int(std::lround(length * 10));
  m.data[0] = uint8_t(lanes);
  m.data[1] = uint8_t(std::lround(half * 8));
  m.data[2] = uint8_t(decimetres >> 8);
  m.data[3] = uint8_t(decimetres & 255);
}

// Adds two triangles.
void AddQuad(std::vector<vec3>& corners, const std::array<vec3, 4>& quad, vec3 moved = vec3(0)) {
  for (const int k : {0, 1, 2, 0, 2, 3}) corners.push_back(quad[k] + moved);
}

}  // namespace

void Streets::Build() {
  for (const StreetPiece& piece : layout.pieces) Carriageway(piece);
  for (const CurvedStreet& curve : layout.plan.curves) Curve(curve);
}

void Streets::Carriageway(const StreetPiece& s) {
  const float y = layout.plan.ground;
  const vec3 a(s.x0, y, s.z0), b(s.x1, y, s.z0), c(s.x1, y, s.z1), d(s.x0, y, s.z1), middle = (a + c) * 0.5f;
  const auto uv = [&](vec3 p) {
    return s.northSouth ? vec2(p.x - middle.x, s.from + p.z - s.z0) : vec2(middle.z - p.z, s.from + p.x - s.x0);
  };
  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
    MeshBuilder& m = mesh.At(middle, Surface::Road, detail);
    m.colour = asphalt;
    SetRoad(m, s.junction ? 0 : s.kind.lanes, s.junction ? 0 : s.kind.half, s.length);
    m.Quad(a, b, c, d, up, uv(a), uv(b), uv(c), uv(d));
  }
  carriageways.push_back(solids.grounds.size());
  solids.Road(s.junction ? "Crossing_" : "Road_", layout.AreaAt(s.Centre()), {a, b, c, a, c, d}, middle);
  if (!s.junction) return;
  mesh.AddLamp(middle, {0.85f, 0.55f, 0.45f}, 0, std::max(s.x1 - s.x0, s.z1 - s.z0) / 2 + 10);  // at night
  TrafficLights(s);
}

void Streets::TrafficLights(const StreetPiece& s) {
  for (const SignalPost& post : SignalsAt(layout, s)) furniture.TrafficLight(post.foot, post.ahead, post.arm);
}

// A curved street, cut into pieces of the same length. Points between them are numbered from 0.
struct Streets::Ribbon {
  static constexpr float step = 2;  // metres; length of a piece

  const StreetClass& kind;
  bool rail;
  std::vector<vec3> line;
  vec3 lift;  // from the carriageway to the pavement

  size_t Pieces() const { return line.size() - 1; }
  float Length() const { return step * float(Pieces()); }
  vec3 Right(size_t i) const {
    vec3 along = line[std::min(i + 1, Pieces())] - line[i ? i - 1 : 0];
    if (i == 0 || i == Pieces())
      (std::abs(along.x) < std::abs(along.z) ? along.x : along.z) = 0;  // flush with the street that it joins
    return glm::normalize(glm::cross(up, vec3(along.x, 0, along.z)));
  }
  vec3 At(size_t i, float right) const { return line[i] + Right(i) * right; }
  // The corners of one piece, at the height of the carriageway.
  std::array<vec3, 4> Carriageway(size_t i) const {
    return {At(i, -kind.half), At(i, kind.half), At(i + 1, kind.half), At(i + 1, -kind.half)};
  }
  std::array<vec3, 4> Pavement(size_t i, float side) const {  // `side`: −1 for the left one, 1 for the right one
    const float inner = side * kind.half, outer = side * (kind.half + PlanLayout::curvePavement);
    return {At(i, inner), At(i + 1, inner), At(i + 1, outer), At(i, outer)};
  }
};

// Builds a curved street: asphalt with kerbs and pavements, and guard rails if the plan asks for them.
void Streets::Curve(const CurvedStreet& curve) {
  constexpr float steepest = 0.105f;                  // metres of climb per metre
  const vec3 lift = up * (layout.plan.kerb + 0.01f);  // slightly above the pavement that it starts from
  const Ribbon street{layout.Kind(curve.kind), curve.rail, layout.Points(curve, Ribbon::step), lift};
  const std::vector<vec3>& line = street.line;
  for (size_t i = 0; i < street.Pieces(); ++i)
    if (std::abs(line[i + 1].y - line[i].y) > steepest * glm::distance(line[i + 1], line[i]))
      throw std::runtime_error(fmt::format("{} is too steep at {:.0f}, {:.0f}", curve.name, line[i].x, line[i].z));
  const float half = street.kind.half;
  for (size_t i = 0; i < street.Pieces(); ++i) {
    const auto [a, b, c, d] = street.Carriageway(i);
    const float from = float(i) * Ribbon::step, to = from + Ribbon::step;
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      MeshBuilder& road = mesh.At(line[i], Surface::Road, detail);
      road.colour = asphalt;
      SetRoad(road, street.kind.lanes, half, street.Length());
      road.Quad(a, b, c, d, up, {-half, from}, {half, from}, {half, to}, {-half, to});
    }
    for (const float side : {-1.f, 1.f}) CurvePavement(street, i, side);
  }
  CurveColliders(street);
}

void Streets::CurvePavement(const Ribbon& street, size_t i, float side) {
  constexpr float width = PlanLayout::curvePavement;
  constexpr float open = PlanLayout::promenade - 2;  // metres without a rail at each end
  constexpr size_t lampEvery = 10, firstLamp = 4;    // pieces
  const auto [a, b, c, d] = street.Pavement(i, side);
  const vec3 p = street.line[i], q = street.line[i + 1], lift = street.lift, out = street.Right(i) * side;
  const float from = float(i) * Ribbon::step, to = from + Ribbon::step;
  const auto hasRail = [&](float metres) { return street.rail && metres > open && metres < street.Length() - open; };
  const bool bordered = hasRail(from) && hasRail(to);
  for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
    MeshBuilder& slabs = mesh.At(p, Surface::Pave, detail);
    slabs.colour = paving;
    slabs.Quad(a + lift, b + lift, c + lift, d + lift, up, {0, 1}, {0, 1}, {width, 1}, {width, 1});
    if (bordered) Embankment(detail, d, c, out);
  }
  MeshBuilder& edge = mesh.At(p, Surface::Solid);
  edge.colour = stone;
  edge.Quad(a, b, b + lift, a + lift, -out);
  if (i == 0) edge.Quad(a, d, d + lift, a + lift, p - q);
  if (i + 1 == street.Pieces()) edge.Quad(b, c, c + lift, b + lift, q - p);
  const bool continues = hasRail(from - Ribbon::step) && hasRail(to + Ribbon::step);
  if (bordered) GuardRail(d + lift, c + lift, out, continues);
  if (i % lampEvery == firstLamp && i + firstLamp < street.Pieces())
    furniture.StreetLamp(a + out * Furniture::lampFromKerb + lift, -out, 7.2f);
}

// Colliders are so short that, even in a bend, the middle of each lies on its own asphalt.
void Streets::CurveColliders(const Ribbon& street) {
  const size_t count = std::max<size_t>(1, street.Pieces() / 12);
  const auto firstPiece = [&](size_t collider) { return (collider * street.Pieces() + count - 1) / count; };
  for (size_t k = 0; k < count; ++k) {
    const size_t from = firstPiece(k), to = firstPiece(k + 1);
    std::vector<vec3> road, pavement;
    for (size_t i = from; i < to; ++i) {
      AddQuad(road, street.Carriageway(i));
      for (const float side : {-1.f, 1.f}) AddQuad(pavement, street.Pavement(i, side), street.lift);
    }
    const vec3 pivot = street.line[(from + to) / 2];
    solids.Road("Road_", layout.AreaAt({pivot.x, pivot.z}), std::move(road), pivot);
    solids.Pavement(std::move(pavement), pivot);
  }
}

// The sides of the embankment on which a curved street runs.
void Streets::Embankment(Detail detail, vec3 from, vec3 to, vec3 out) {
  constexpr float embankment = 1.6f;  // metres; its height
  MeshBuilder& m = mesh.At(from, Surface::Solid, detail);
  m.colour = HexColour(0xb9b0a2);
  const vec3 high = up * layout.plan.kerb;
  m.Quad(from - up * embankment, to - up * embankment, to + high, from + high, out);
}

// A guard rail on posts, which keeps cars on the street. `from` and `to` are on the pavement.
void Streets::GuardRail(vec3 from, vec3 to, vec3 out, bool continues) {
  MeshBuilder& m = mesh.At(from, Surface::Prop);
  const vec3 in = -out * 0.25f, low = up * 0.42f, high = up * 0.74f;
  m.colour = HexColour(0xdfe3e8);
  for (const float side : {-1.f, 1.f})
    m.Quad(from + in + low, to + in + low, to + in + high, from + in + high, out * side);
  m.colour = HexColour(0xe8503a);  // red marks along the edge of the road
  m.Quad(from + in * 1.1f + low, from + in * 1.1f + low + (to - from) * 0.3f,
         from + in * 1.1f + high + (to - from) * 0.3f, from + in * 1.1f + high, -out);
  m.colour = HexColour(0x8f979f);
  m.Tube(from + in * 0.7f, from + in * 0.7f + high, 0.06f, 0.06f, 3);
  constexpr float overlap = 0.3f;  // metres
  const vec3 along = to - from;
  if (glm::length(along) < overlap) return;  // inside a tight bend: its neighbours meet, and it may point anywhere
  solids.boxes.push_back({"Wall_",
                          "Obstacles",
                          (from + to) * 0.5f - up * 1.55f,
                          {0.5f, 5.2f, glm::length(along) + overlap},
                          glm::degrees(std::atan2(along.x, along.z)),
                          continues});
}

namespace {

constexpr float cornerRadius = 4.5f;  // metres
constexpr int cornerSteps = 5;        // pieces of a rounded corner

// The pavement around a block: a ring with rounded outer corners. `inner` is where it ends towards the houses. Corners
// are numbered from the south-west via the south-east, and side k runs from corner k to the next one.
struct Slab {
  vec2 inner[4], outer[4];
  float height;

  Slab(const Block& b, float y)
      : inner{{b.x0 + b.west, b.z0 + b.south},
              {b.x1 - b.east, b.z0 + b.south},
              {b.x1 - b.east, b.z1 - b.north},
              {b.x0 + b.west, b.z1 - b.north}},
        outer{{b.x0, b.z0}, {b.x1, b.z0}, {b.x1, b.z1}, {b.x0, b.z1}},
        height(y) {}
  vec3 On(vec2 p) const { return {p.x, height, p.y}; }
  // Moves a point on side k straight inwards, to the inner edge.
  vec2 ToInnerEdge(vec2 p, size_t k) const { return k % 2 == 0 ? vec2(p.x, inner[k].y) : vec2(inner[k].x, p.y); }
};

// Whether the ground within the pavement is paved, too. Parks, heights and hills build their own.
bool HasYard(const Block& b) { return b.use == "plots" || b.use == "port"; }

constexpr vec2 inward[4] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};

// A piece of the pavement around a block, between its outer and its inner edge.
struct Rim {
  vec2 from, to, innerFrom, innerTo;
  size_t side;   // index of the side, or of the corner
  bool rounded;  // a slice of a corner, where both inner points are the same
};

// Each corner is followed by the side to the next one. Sides have gaps where curved streets begin.
std::vector<Rim> RimOf(const Slab& slab, const PlanLayout& layout) {
  const auto onCorner = [&](size_t k, int step) {
    constexpr float firstAngle[4] = {pi, 1.5f * pi, 0, 0.5f * pi};
    const float angle = firstAngle[k] + float(step) * 0.5f * pi / cornerSteps;
    return slab.outer[k] + inward[k] * cornerRadius + cornerRadius * vec2(std::cos(angle), std::sin(angle));
  };
  std::vector<Rim> rim;
  for (size_t k = 0; k < 4; ++k) {
    vec2 inner = slab.inner[k];
    for (int i = 0; i < cornerSteps; ++i) rim.push_back({onCorner(k, i), onCorner(k, i + 1), inner, inner, k, true});
    const size_t next = (k + 1) % 4;
    vec2 from = onCorner(k, cornerSteps);
    const vec2 to = onCorner(next, 0);
    for (const auto& [end, beyond] : layout.Mouths(from, to)) {
      rim.push_back({from, end, inner, slab.ToInnerEdge(end, k), k, false});
      from = beyond;
      inner = slab.ToInnerEdge(beyond, k);
    }
    rim.push_back({from, to, inner, slab.inner[next], k, false});
  }
  return rim;
}

}  // namespace

void Streets::Ground(const Block& b) {
  Paving(b);
  Kerbstones(b);
  Interior(b);
  SlabCollider(b);
  CloseBorder(b);
  Kerbside(b);
}

// Some blocks extend to the edge of the city, without a street on that side. Hedges close the pavement there, so that
// no car can drive past the block.
void Streets::CloseBorder(const Block& b) {
  const float y = layout.plan.ground + layout.plan.kerb, hedge = 1.3f;
  const bool west = b.x0 == layout.low.x, east = b.x1 == layout.high.x;
  if (!west && !east) return;
  const float from = west ? b.x0 - PlanLayout::border : b.x1 - b.east;
  const float to = west ? b.x0 + b.west : b.x1 + PlanLayout::border;
  for (const float z : {b.z0 + b.south, b.z1 - b.north}) {
    for (const Detail detail : {Detail::Near, Detail::Middle}) {
      MeshBuilder& green = mesh.At({from, y, z}, Surface::Solid, detail);
      green.colour = HexColour(0x3f6b38);
      green.Box({from, y, z - hedge / 2}, {to, y + hedge, z + hedge / 2});
    }
    solids.Box("Fence_", "Obstacles", {from, y - 4, z - hedge / 2}, {to, y + 1.4f, z + hedge / 2});
  }
}

void Streets::Paving(const Block& b) {
  const Slab slab(b, layout.plan.ground + layout.plan.kerb);
  for (const Rim& rim : RimOf(slab, layout)) {
    if (rim.rounded) {
      const vec3 inner = slab.On(rim.innerFrom);
      MeshBuilder& walk = mesh.At(inner, Surface::Pave);
      walk.colour = paving;
      const float u = glm::length(rim.innerFrom - rim.from), raced = layout.IsRaced(rim.from);
      const uint32_t first = walk.Add(slab.On(rim.from), up, {0, raced});
      walk.Add(slab.On(rim.to), up, {0, raced});
      walk.Add(inner, up, {u, raced});
      walk.JoinFacing(first, first + 1, first + 2, up);
      continue;
    }
    const float width = glm::distance(slab.ToInnerEdge(rim.from, rim.side), rim.from);
    // Long sides are split, so that less ground is drawn twice at the edge of the fine sun map (DrawList.cpp).
    const int cuts = std::max(1, int(glm::distance(rim.from, rim.to) / CityMesh::square));
    vec2 from = rim.from, inner = rim.innerFrom;
    for (int c = 1; c <= cuts; ++c) {
      const vec2 to = glm::mix(rim.from, rim.to, float(c) / float(cuts)),
                 innerTo = c == cuts ? rim.innerTo : slab.ToInnerEdge(to, rim.side);
      MeshBuilder& piece = mesh.At((slab.On(from) + slab.On(innerTo)) * 0.5f, Surface::Pave);
      piece.colour = paving;
      const float raced = layout.IsRaced((from + to) / 2.f);
      piece.Quad(slab.On(from), slab.On(to), slab.On(innerTo), slab.On(inner), up, {0, raced}, {0, raced},
                 {width, raced}, {width, raced});
      from = to;
      inner = innerTo;
    }
  }
}

void Streets::Kerbstones(const Block& b) {
  const float ground = layout.plan.ground;
  const Slab slab(b, ground + layout.plan.kerb);
  const vec3 drop = up * layout.plan.kerb;
  for (const Rim& rim : RimOf(slab, layout)) {
    const vec3 p = slab.On(rim.from), q = slab.On(rim.to);
    MeshBuilder& kerb = mesh.At((p + q) * 0.5f, Surface::Solid);
    kerb.colour = stone;
    kerb.skyVisibility = 0.85f;
    kerb.Quad(p - drop, q - drop, q, p, glm::normalize(vec3(q.z - p.z, 0, p.x - q.x)));
    kerb.skyVisibility = 1;
  }
  for (int k = 0; k < 4; ++k) {  // the asphalt that is visible at the rounded corners
    const vec2 a = slab.outer[k], e = a + inward[k] * cornerRadius;
    MeshBuilder& road = mesh.At(slab.On(a), Surface::Road);
    road.colour = asphalt;
    SetRoad(road, 0, 0, 0);
    road.Quad({a.x, ground, a.y}, {e.x, ground, a.y}, {e.x, ground, e.y}, {a.x, ground, e.y}, up);
  }
}

// The ground within the pavement, in pieces about as wide as a square of CityMesh. The versions for a distance include
// the pavement. Parks, heights and hills build their own ground, with only some grass below it.
void Streets::Interior(const Block& b) {
  const Slab slab(b, layout.plan.ground + layout.plan.kerb);
  const vec2 low = slab.inner[0], high = slab.inner[2];
  const bool open = !HasYard(b);
  const vec2 slabs(9, 0);  // uv of plain paving: too far from any kerb for the shader's border of bricks
  const float y = slab.height, z = b.Centre().y;
  for (float x0 = low.x; x0 < high.x - 0.1f;) {
    const float x1 = high.x - x0 < CityMesh::square * 1.4f ? high.x : x0 + CityMesh::square;
    if (!open) {
      MeshBuilder& yard = mesh.At({(x0 + x1) / 2, 0, z}, Surface::Pave);
      yard.colour = HexColour(0xa9a196);
      yard.Quad({x0, y, low.y}, {x1, y, low.y}, {x1, y, high.y}, {x0, y, high.y}, up, slabs, slabs, slabs, slabs);
    }
    for (const Detail detail : {Detail::Near, Detail::Middle, Detail::Far}) {
      if (detail == Detail::Near && !open) continue;  // up close, the yard is enough
      MeshBuilder& plate = mesh.At({(x0 + x1) / 2, 0, z}, Surface::Pave, detail);
      plate.colour = open ? grass : paving;
      const vec2 u = open ? vec2(unpaved, 0) : slabs;
      const float west = x0 == low.x ? b.x0 : x0, east = x1 == high.x ? b.x1 : x1;
      const float height = open ? layout.plan.ground - 0.4f : y;
      plate.Quad({west, height, b.z0}, {east, height, b.z0}, {east, height, b.z1}, {west, height, b.z1}, up, u, u, u,
                 u);
    }
    x0 = x1;
  }
}

// One collider for the whole slab. The asphalt at its rounded corners is added to the street outside, if there is one.
void Streets::SlabCollider(const Block& b) {
  const Slab slab(b, layout.plan.ground + layout.plan.kerb);
  std::vector<vec3> ground;
  const auto add = [&](vec2 p, vec2 q, vec2 r, vec2 s) {
    AddQuad(ground, {slab.On(p), slab.On(q), slab.On(r), slab.On(s)});
  };
  for (const Rim& rim : RimOf(slab, layout)) {
    if (!rim.rounded) {
      add(rim.from, rim.to, rim.innerTo, rim.innerFrom);
      continue;
    }
    for (const vec2 corner : {rim.from, rim.to, rim.innerFrom}) ground.push_back(slab.On(corner));
    const vec2 outside = slab.outer[rim.side] - inward[rim.side] * 0.5f;
    const auto street = std::find_if(layout.pieces.begin(), layout.pieces.end(),
                                     [&](const StreetPiece& piece) { return piece.Holds(outside); });
    const bool hasStreet = street != layout.pieces.end();
    std::vector<vec3>& road =
        hasStreet ? solids.grounds[carriageways.at(size_t(street - layout.pieces.begin()))].corners : ground;
    for (const vec2 corner : {slab.outer[rim.side], rim.from, rim.to})
      road.push_back({corner.x, hasStreet ? layout.plan.ground : slab.height, corner.y});
  }
  if (HasYard(b)) add(slab.inner[0], slab.inner[1], slab.inner[2], slab.inner[3]);
  const vec2 middle = b.Centre();
  solids.Pavement(std::move(ground), slab.On(middle));
}

// Places objects near the kerb and near the houses. Pedestrians walk in between, see FromKerb() in Walkways.cpp.
void Streets::Kerbside(const Block& b) {
  const float y = layout.plan.ground + layout.plan.kerb;
  const District& district = layout.DistrictAt(b.Centre());
  SeededRandom rng(b.seed + 77);
  struct Edge {
    vec2 a;          // where it begins
    vec2 e;          // where it ends
    vec3 in;         // towards the houses
    float pavement;  // metres; its width
  };
  // In the order of Block::kinds.
  const Edge edges[4] = {{{b.x0, b.z0}, {b.x0, b.z1}, {1, 0, 0}, b.west},
                         {{b.x1, b.z0}, {b.x1, b.z1}, {-1, 0, 0}, b.east},
                         {{b.x0, b.z0}, {b.x1, b.z0}, {0, 0, 1}, b.south},
                         {{b.x0, b.z1}, {b.x1, b.z1}, {0, 0, -1}, b.north}};
  for (int k = 0; k < 4; ++k) {
    const Edge& e = edges[k];
    const bool boulevard = b.kinds[k].half > StreetClass::boulevard;
    const float length = glm::length(e.e - e.a);
    const vec2 t = (e.e - e.a) / length;
    const vec3 along(t.x, 0, t.y);
    const bool alongZ = t.x == 0;
    if (b.kinds[k].stalls) {
      Stalls({e.a.x, y, e.a.y}, {e.e.x, y, e.e.y}, e.in, rng);
      continue;
    }
    constexpr float fromCorner = 7, apart = 9.5f;  // metres
    const int count = int((length - 2 * fromCorner) / apart);
    for (int i = 0; i <= count; ++i) {
      const vec2 at = e.a + t * (fromCorner + (length - 2 * fromCorner) * float(i) / float(std::max(1, count)));
      const vec3 p(at.x, y, at.y);
      if (layout.DistanceToCurves(at) < 10) continue;  // a curved street begins here
      if (i % 3 == 1) {
        furniture.StreetLamp(p + e.in * Furniture::lampFromKerb, -e.in, boulevard ? 8.5f : 7.2f);
      } else if (boulevard || district.tree == "palm") {
        if (i % 3 == 0 || boulevard) furniture.Palm(p + e.in * 1.2f, rng.Between(6.8f, 9.2f), rng);
      } else if (rng.Chance(0.75f))
        furniture.Tree(p + e.in * 0.9f, rng.Between(5.0f, 6.8f), rng);
      if (rng.Chance(0.42f))
        furniture.Person(p + e.in * rng.Between(1.6f, e.pavement - 0.6f) + along * rng.Between(-4.f, 4.f),
                         rng.Between(0.f, 6.28f), rng);
      if (layout.DistanceToRaceLines(at) < 64) continue;  // a course starts or ends here
      constexpr float hydrantFromKerb = 0.75f;            // metres, so that it stands behind the boards of races
      if (rng.Chance(0.16f)) furniture.Hydrant(p + e.in * hydrantFromKerb - along * 2.6f);
      if (rng.Chance(0.20f)) furniture.Trash(p + e.in * 0.8f + along * 1.3f);
      if (e.pavement <= 4) continue;
      if (i == count / 2 && e.pavement > 4.5f) {
        furniture.BusStop(p + e.in * 3.1f + along * 4.5f, -e.in, rng);
        continue;
      }
      const float choice = rng.Value();
      const vec3 away = i < count ? along : -along;  // from the corner, where a wall may close the street
      const vec3 besideHouse = p + e.in * (e.pavement - 1.2f) + away * 3.f;
      if (choice < 0.16f)
        furniture.Bench(p + e.in + away * 2.6f, e.in);
      else if (choice < 0.34f)
        furniture.Planter(besideHouse, alongZ ? 0.45f : 0.9f, alongZ ? 0.9f : 0.45f, rng);
      else if (choice < 0.50f && e.pavement > 4.5f)
        furniture.Parasol(mesh.Thing(besideHouse, Surface::Small), besideHouse - e.in * 0.3f,
                          HexColour(rng.Pick(layout.plan.colours.parasols)), rng);
    }
  }
}
