#include "tools/cars/Body.h"

using namespace engine;

Stretch::Stretch(const std::vector<vec2>& points) : curve(points) {
  constexpr int steps = 1024;
  const auto& p = curve.Points();
  if (!p.empty())
    for (int i = 0; i <= steps; ++i) back.push_back(Find(Lerp(p.front().y, p.back().y, float(i) / steps)));
}

float Stretch::operator()(float x) const {
  const auto& p = curve.Points();
  if (p.empty()) return x;
  if (x < p.front().x) return p.front().y + x - p.front().x;
  if (x > p.back().x) return p.back().y + x - p.back().x;
  return curve(x);
}

float Stretch::Back(float y) const {
  const auto& p = curve.Points();
  if (p.empty()) return y;
  const float step = (y - p.front().y) / (p.back().y - p.front().y) * float(back.size() - 1);
  if (step <= 0) return p.front().x + y - p.front().y;
  if (step >= float(back.size() - 1)) return p.back().x + y - p.back().y;
  const size_t i = size_t(step);
  return Lerp(back[i], back[i + 1], step - float(i));
}

float Stretch::Find(float y) const {
  float low = y - 3, high = y + 3;
  for (int i = 0; i < 24; ++i) {
    const float middle = (low + high) / 2;
    (*this)(middle) < y ? low = middle : high = middle;
  }
  return (low + high) / 2;
}

namespace {

ShapeData Derive(ShapeData d, const BodyData& plan, const Stretch& along, const Stretch& up) {
  auto& [name, front, back, axles, wheelRadius, archRadius, tyreWidth, wheelX, height, frontRound, backRound, rim,
         stations, top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail] = d;
  if (!plan.Roofline.empty()) top = plan.Roofline;
  const auto heights = [&](std::vector<vec2>& curve) {
    for (vec2& p : curve) p = {along(p.x), up(p.y)};
  };
  const auto widths = [&](std::vector<vec2>& curve) {
    for (vec2& p : curve) p = {along(p.x), p.y * plan.Width};
  };
  for (vec2& p : railDrop) {
    const float roof = SmoothCurve(top)(p.x);
    p = {along(p.x), up(roof) - up(roof - p.y)};
  }
  for (auto* curve : {&top, &belt, &waist, &sill}) heights(*curve);
  for (auto* curve : {&beltWidth, &waistWidth, &sillWidth, &railWidth}) widths(*curve);
  for (auto* curve : {&nose, &tail})
    for (vec2& p : *curve) p.x = up(p.x);
  for (float& z : stations) z = along(z);
  frontRound.y = along(front) - along(front - frontRound.y);
  backRound.y = along(back + backRound.y) - along(back);
  front = along(front);
  back = along(back);
  height = up(height);
  axles = {along(axles.x), along(axles.y)};
  wheelX *= plan.Width;
  if (plan.WheelRadius > 0) wheelRadius = plan.WheelRadius;
  if (plan.ArchRadius > 0) archRadius = plan.ArchRadius;
  if (plan.TyreWidth > 0) tyreWidth = plan.TyreWidth;
  return d;
}

vec3 Unit(vec3 v) {
  const float length = glm::length(v);
  return length > 1e-9f ? v / length : vec3(0, 1, 0);
}

// Seen from above, the ends are superellipses. Returns the fraction of the width that is left at a fraction of the
// end's length.
float EndScale(float fraction, float power) {
  return std::pow(std::max(0.f, 1 - std::pow(fraction, power)), 1 / power);
}

// Rounds a line.
std::vector<vec2> CutCorners(const std::vector<vec2>& line) {
  std::vector<vec2> cut{line[0]};
  for (size_t i = 0; i + 1 < line.size(); ++i) {
    if (i > 0) cut.push_back(glm::mix(line[i], line[i + 1], 0.22f));
    if (i + 2 < line.size()) cut.push_back(glm::mix(line[i], line[i + 1], 0.78f));
  }
  cut.push_back(line.back());
  return cut;
}

}  // namespace

Body::Body(const Shape& base, const BodyData& plan)
    : name(plan.Name),
      shape(Derive(base.data, plan, Stretch(plan.Along), Stretch(plan.Up))),
      base(base),
      plan(plan),
      along(plan.Along),
      up(plan.Up) {
  if (plan.Rim >= 0) shape.data.rim = plan.Rim;
  const ShapeData& d = shape.data;
  if (std::ranges::any_of(d.waistWidth, [](vec2 p) { return p.y > 1.1f; }))
    throw std::runtime_error("half of the body is wider than the 1.1 m that Uv() has room for: " + name);
  // As large as possible while all charts fit in (see Uv()). On the right, 120 units are reserved for the rims that
  // Atlas.cpp paints.
  scale = std::min((Atlas::units - 6) / (2 * d.height + 2.5f), (Atlas::units - 120) / (d.front - d.back + 0.2f));
}

// The layout of the charts in metres: the side at the bottom, the top above it, then front and back next to each
// other. 1.1 leaves room for half a car's width.
vec2 Body::Uv(vec3 p, Chart chart) const {
  const float h = shape.data.height + 0.1f, z = p.z - shape.data.back + 0.1f;
  const auto at = [&] {
    switch (chart) {
      case Chart::Side:
        return vec2(z, p.y);
      case Chart::Top:
        return vec2(z, h + 1.1f + p.x);
      case Chart::Front:
        return vec2(1.1f + p.x, h + 2.2f + p.y - 1e-3f);
      case Chart::Back:
        return vec2(3.3f + p.x, h + 2.2f + p.y - 1e-3f);
    }
    return vec2(0);
  };
  return at() * scale / float(Atlas::units);
}

std::vector<Body::Station> Body::Stations(int detail) const {
  const ShapeData& d = shape.data;
  const bool arches = detail < 3;
  const auto archAt = [&](float z) {
    for (const float axle : {d.axles.x, d.axles.y})
      if (const float off = std::abs(z - axle); arches && off < d.archRadius)
        return d.wheelRadius + std::sqrt(d.archRadius * d.archRadius - off * off);
    return -1.f;
  };
  constexpr int capSteps[] = {9, 4, 3, 2, 1};
  static_assert(std::size(capSteps) == details);
  const float frontCap = d.front - d.frontRound.y, backCap = d.back + d.backRound.y;
  std::vector<Station> all;
  const auto addCap = [&](bool front) {
    const vec2 round = front ? d.frontRound : d.backRound;
    for (int i = 0; i <= capSteps[detail]; ++i) {
      const float angle = (1 - float(i) / float(capSteps[detail])) * pi / 2;
      const float fraction = i ? std::pow(std::sin(angle), 2 / round.x) : 1,
                  scale = i ? std::pow(std::max(0.f, std::cos(angle)), 2 / round.x) : 0;
      const float z = front ? frontCap + round.y * fraction : backCap - round.y * fraction;
      all.push_back({z, scale, (front ? 1.f : -1.f) * fraction * fraction * fraction, archAt(z)});
    }
  };
  addCap(true);
  addCap(false);

  std::vector<float> middle = d.stations;
  if (detail == 4) middle = {middle.front(), middle[1], middle.back()};
  if (detail < 2) {
    middle.clear();
    const int steps = std::max(1, int(std::round((frontCap - backCap) / (detail == 0 ? 0.07f : 0.30f))));
    for (int i = 1; i < steps; ++i) middle.push_back(Lerp(frontCap, backCap, float(i) / float(steps)));
  }
  const auto inner = [&](float z, float arch) {  // adds a cross-section, and rounds it if it is within an end
    Station s{z, 1, 0, arch};
    if (z > frontCap) {
      const float fraction = (z - frontCap) / d.frontRound.y;
      s.scale = EndScale(fraction, d.frontRound.x);
      s.cap = fraction * fraction * fraction;
    } else if (z < backCap) {
      const float fraction = (backCap - z) / d.backRound.y;
      s.scale = EndScale(fraction, d.backRound.x);
      s.cap = -fraction * fraction * fraction;
    }
    all.push_back(s);
  };
  for (const float z : middle)
    if (!arches || (std::abs(z - d.axles.x) > d.archRadius + 0.03f && std::abs(z - d.axles.y) > d.archRadius + 0.03f))
      inner(z, -1);
  const int archSteps = bodywork::ArchSteps(detail);
  if (arches)
    for (const float axle : {d.axles.x, d.axles.y}) {
      for (int k = 0; k <= archSteps; ++k) {
        const float angle = (float(k) / float(archSteps) - 0.5f) * pi;
        inner(axle - d.archRadius * std::sin(angle), d.wheelRadius + d.archRadius * std::max(0.f, std::cos(angle)));
      }
      inner(axle + d.archRadius + 0.002f, -1);
      inner(axle - d.archRadius - 0.002f, -1);
    }
  std::stable_sort(all.begin(), all.end(), [](const Station& a, const Station& b) { return a.z > b.z; });
  return all;
}

void Body::Loft(int detail, MeshBuilder& into, std::vector<uint8_t>& zones) const {
  const std::vector<Station> stations = Stations(detail);
  Grid wall, glass, top;
  for (const Station& s : stations) {
    wall.push_back(SideSection(s, detail));
    UpperSection(s, detail, glass.emplace_back(), top.emplace_back());
  }
  for (Grid* grid : {&wall, &glass, &top}) SetNormals(*grid);
  const auto join = [](Point& a, Point& b, float minCosine) {  // smooth across a common line, unless it is a sharp edge
    const vec3 x = Unit(a.normal), y = Unit(b.normal);
    if (glm::dot(x, y) > minCosine) a.normal = b.normal = Unit(x + y);
  };
  for (size_t i = 0; i < stations.size(); ++i) {
    join(wall[i].back(), glass[i].front(), 0.60f);
    join(glass[i].back(), top[i].front(), 0.3f);
    top[i].back().normal.x = 0;
    if (stations[i].scale < 0.02f)
      for (Grid* grid : {&wall, &glass, &top})
        for (Point& p : (*grid)[i]) p.normal.x = 0;
  }
  Emit(wall, Zone::Wall, stations, into, zones);
  Emit(glass, Zone::Glass, stations, into, zones);
  Emit(top, Zone::Top, stations, into, zones);
}

Body::Point Body::On(const Station& s, vec2 p) const {
  return {{s.scale * p.x, p.y, s.z + (s.cap > 0 ? s.cap * shape.nose(p.y) : -s.cap * shape.tail(p.y))}, vec3(0)};
}

// The points of a cross-section from the sill or the wheel arch up to the belt line.
std::vector<Body::Point> Body::SideSection(const Station& s, int detail) const {
  constexpr int steps[] = {9, 3, 2, 1, 1};
  static_assert(std::size(steps) == details);
  const float low = std::max(shape.sill(s.z), s.arch), belt = shape.belt(s.z);
  std::vector<Point> side;
  for (int j = 0; j <= steps[detail]; ++j) {
    const float y = Lerp(low, belt, float(j) / float(steps[detail]));
    side.push_back(On(s, {shape.HalfWidth(s.z, y), y}));
  }
  return side;
}

// The points of a cross-section from the belt line to the middle of the roof. The rail, where glass ends and the roof
// begins, belongs to both parts.
void Body::UpperSection(const Station& s, int detail, std::vector<Point>& window, std::vector<Point>& roof) const {
  constexpr int rounding[] = {2, 1, 0, 0, 0};  // how often the corners of the line are cut
  static_assert(std::size(rounding) == details);
  constexpr size_t railAfter[] = {2, 3, 6};  // index of the rail after that, because each cut adds points before it
  static_assert(std::ranges::max(rounding) < int(std::size(railAfter)));
  const float belt = shape.belt(s.z), beltWidth = shape.beltWidth(s.z), railWidth = shape.railWidth(s.z),
              high = shape.top(s.z), rail = high - shape.railDrop(s.z);
  std::vector<vec2> line{{beltWidth, belt},
                         {(beltWidth + railWidth) / 2 + 0.012f, (belt + rail) / 2 + 0.004f},
                         {railWidth, rail},
                         {railWidth * 0.5f, Lerp(rail, high, 0.8f)},
                         {0, high}};
  for (int k = 0; k < rounding[detail]; ++k) line = CutCorners(line);
  const size_t split = railAfter[rounding[detail]];
  for (size_t i = 0; i < line.size(); ++i) {
    if (i <= split) window.push_back(On(s, line[i]));
    if (i >= split) roof.push_back(On(s, line[i]));
  }
}

// Smooth normals that point outwards.
void Body::SetNormals(Grid& grid) const {
  for (size_t i = 0; i + 1 < grid.size(); ++i)
    for (size_t j = 0; j + 1 < grid[i].size(); ++j) {
      Point &a = grid[i][j], &b = grid[i + 1][j], &c = grid[i][j + 1], &d = grid[i + 1][j + 1];
      const vec3 n = glm::cross(d.position - a.position, c.position - b.position);
      for (Point* p : {&a, &b, &c, &d}) p->normal += n;
    }
  for (std::vector<Point>& row : grid)
    for (Point& p : row) {
      const vec3 inside(0, 0.45f, glm::clamp(p.position.z, shape.data.back + 0.6f, shape.data.front - 0.6f));
      if (glm::dot(p.normal, p.position - inside) < 0) p.normal = -p.normal;
    }
}

void Body::Emit(const Grid& grid, Zone zone, const std::vector<Station>& stations, MeshBuilder& into,
                std::vector<uint8_t>& zones) const {
  const size_t columns = grid[0].size();
  const auto bestChart = [&](size_t strip) {
    constexpr float minFacing[] = {0.62f, 0.75f, 0.93f};  // for each zone; beyond it, the front or back chart is better
    const vec3 n = Unit(Unit(grid[strip][columns / 2].normal) + Unit(grid[strip + 1][columns / 2].normal));
    if (std::abs(n.z) > minFacing[int(zone)]) return stations[strip].z > 0 ? Chart::Front : Chart::Back;
    return zone == Zone::Top || (zone == Zone::Glass && std::abs(n.y) > 0.72f) ? Chart::Top : Chart::Side;
  };
  into.colour = vec3(1);
  for (const float side : {-1.f, 1.f}) {
    const vec3 flip(side, 1, 1);
    std::optional<Chart> last;
    for (size_t i = 0; i + 1 < grid.size(); ++i) {
      const Chart chart = bestChart(i);
      const auto addRow = [&](const std::vector<Point>& row) {
        for (const Point& p : row) into.Add(p.position * flip, Unit(p.normal) * flip, Uv(p.position * flip, chart));
      };
      if (chart != last) addRow(grid[i]);  // otherwise, it is the last row of the strip before
      addRow(grid[i + 1]);
      last = chart;
      const uint32_t start = uint32_t(into.vertices.size() - 2 * columns);
      for (uint32_t j = 0; j + 1 < columns; ++j) {
        const uint32_t a = start + j, b = a + 1, c = a + uint32_t(columns), d = c + 1;
        const auto at = [&](uint32_t k) { return into.vertices[k].position; };
        const vec3 area = glm::cross(at(c) - at(a), at(d) - at(a)) + glm::cross(at(d) - at(a), at(b) - at(a));
        if (glm::dot(area, area) < 1e-14f) continue;
        const vec3 outward = GetNormal(into.vertices[a]) + GetNormal(into.vertices[d]);
        if (glm::dot(area, outward) > 0) {
          into.Join(a, c, d);
          into.Join(a, d, b);
        } else {
          into.Join(a, d, c);
          into.Join(a, b, d);
        }
      }
    }
  }
  zones.resize(into.vertices.size(), uint8_t(zone));
}

// Wheel wells and floor.
void Body::Underside(MeshBuilder& m, int detail) const {
  const ShapeData& d = shape.data;
  const size_t from = m.vertices.size();
  constexpr float deep = 0.42f;  // metres from the side of the car to the inner wall of a wheel well
  const auto floor = [&](float z) { return shape.sill(z) + 0.02f; };
  m.colour = HexColour(0x08090b);
  const int steps = bodywork::ArchSteps(detail);
  for (const float axle : {d.axles.x, d.axles.y})
    for (const float side : {-1.f, 1.f}) {
      const auto at = [&](int k, float in) {
        const float angle = (float(k) / float(steps) - 0.5f) * pi, z = axle - d.archRadius * std::sin(angle),
                    y = d.wheelRadius + d.archRadius * std::cos(angle);
        return vec3(side * (shape.HalfWidth(z, y) - in), in > 0 ? std::min(y, shape.belt(z) - 0.08f) : y, z);
      };
      for (int k = 0; k < steps; ++k)
        m.Quad(at(k, 0), at(k + 1, 0), at(k + 1, deep), at(k, deep),
               vec3(0, d.wheelRadius, axle) - (at(k, 0) + at(k + 1, 0)) * 0.5f * vec3(0, 1, 1));
      if (detail >= 2) continue;
      const auto below = [&](int k) {
        const vec3 edge = at(k, deep);
        return vec3(edge.x, floor(edge.z), edge.z);
      };
      for (int k = 0; k < steps; ++k) m.Quad(at(k, deep), at(k + 1, deep), below(k + 1), below(k), {side, 0, 0});
      // Closes the well in front of the wheel and behind it, otherwise one could see through the body.
      for (const int end : {0, steps}) {
        const vec3 edge = at(end, 0), inner = below(end);
        const vec3 foot(side * shape.HalfWidth(edge.z, shape.sill(edge.z)), shape.sill(edge.z), edge.z);
        m.Quad(edge, at(end, deep), inner, foot, {0, 0, axle - edge.z});
      }
    }
  const float along[] = {d.back + 0.12f, d.axles.y, 0, d.front - 0.25f};
  for (size_t i = 0; i + 1 < std::size(along); ++i) {
    const float back = along[i], front = along[i + 1], half = shape.sillWidth(0) - 0.05f;
    m.Quad({-half, floor(back), back}, {half, floor(back), back}, {half, floor(front), front},
           {-half, floor(front), front}, {0, -1, 0});
  }
  Atlas::SetLook(m, from);
}

void Body::AddFittings(MeshBuilder& into, int detail) const {
  Fittings fittings;
  base.fittings(shape, fittings, detail);
  for (Fittings::Piece& piece : fittings.pieces) {
    if (Omits(piece.part)) continue;
    if (!piece.placed)
      for (Vertex& v : piece.mesh.vertices)
        v.position = {v.position.x * plan.Width, up(v.position.y), along(v.position.z)};
    const size_t from = into.vertices.size();
    into.Append(piece.mesh);
    const bool painted = piece.look == Fittings::Look::SecondTone && Omits("twoTone");
    Atlas::SetLook(into, from, painted ? Fittings::Look::Painted : piece.look);
    if (painted)
      for (size_t i = from; i < into.vertices.size(); ++i) std::fill_n(into.vertices[i].colour, 3, uint8_t(255));
  }
}

bool Body::Omits(std::string_view part) const { return Contains(plan.Leave, part); }

namespace {

// A detail that is painted onto the sports car, not modelled, and where it is in the coordinates of that base shape.
struct PaintedPart {
  const char* part;
  vec3 low, high;  // of one half; the other mirrors it
  bool Holds(vec3 p) const {
    const vec3 at(std::abs(p.x), p.y, p.z);
    return at == glm::clamp(at, low, high);
  }
};
constexpr PaintedPart paintedParts[] = {{"vents", {0.15f, 0.5f, 1.02f}, {0.58f, 1.2f, 1.58f}},
                                        {"scoops", {0.5f, 0.40f, -1.0f}, {1.2f, 0.70f, -0.55f}}};
constexpr PaintedPart blades{"blades", {0.50f, 0.45f, 1.55f}, {1.2f, 0.74f, 2.4f}},
    band{"band", {0, 0.675f, -2.4f}, {1.2f, 0.825f, -1.88f}};

// Two round lamps on each side, in a dark frame.
Finish RoundLamp(vec3 position) {
  struct Pair {
    float radius, height, inner, outer;  // metres
    vec3 glass;
  };
  static const Pair front{0.062f, 0.60f, 0.585f, 0.735f, HexColour(0xf2fbff)},
      rear{0.074f, 0.75f, 0.56f, 0.735f, bodywork::rearLamp};
  const Pair& lamps = position.z < 0 ? rear : front;
  for (const float across : {lamps.inner, lamps.outer}) {
    const float away = glm::distance(vec2(std::abs(position.x), position.y), vec2(across, lamps.height));
    if (away < lamps.radius * 0.8f) return bodywork::Solid(lamps.glass, 0.6f, away < lamps.radius * 0.45f ? 1 : 0.5f);
    if (away < lamps.radius) return bodywork::Solid(bodywork::black, 0.7f);
  }
  return bodywork::Paint();
}

}  // namespace

// Without this check, a misspelt name would have no effect, and the body would keep that part.
void Body::CheckOmittedParts() const {
  Fittings fittings;
  base.fittings(shape, fittings, 0);
  const bool sports = base.data.name == "sports";  // the positions in `paintedParts` are only right there
  for (const std::string& part : plan.Leave)
    if (part != "twoTone" &&
        !(sports && std::ranges::find(paintedParts, part, &PaintedPart::part) != std::end(paintedParts)) &&
        std::ranges::find(fittings.pieces, part, &Fittings::Piece::part) == fittings.pieces.end())
      throw std::runtime_error("there is no part to leave out called " + part);
}

std::string Body::MaterialOf(int detail) const { return (detail < 2 ? "car_" : "carfar_") + name; }

Finish Body::Look(vec3 position, Zone zone) const {
  const vec3 onBase(position.x / plan.Width, up.Back(position.y), along.Back(position.z));
  if (plan.RoundLamps && (blades.Holds(onBase) || band.Holds(onBase))) return RoundLamp(onBase);
  for (const PaintedPart& drawn : paintedParts)
    if (Omits(drawn.part) && drawn.Holds(onBase)) return bodywork::Paint();
  Finish look = base.paint(onBase, zone);
  if (look.coat == Coat::SecondTone && Omits("twoTone")) look = bodywork::Paint();
  if (look.coat == Coat::Shirt) look.colour *= vec3(plan.Shirt.r, plan.Shirt.g, plan.Shirt.b);
  return look;
}

Picture Body::DrivenBy(const bodywork::Portrait& boss) const {
  return atlas.WithGlass([&](vec3 position, Zone zone) -> std::optional<vec3> {
    const Finish look = Look(position, zone);
    if (!look.driver) return {};
    return boss.SeenThrough(*look.driver);
  });
}

void Body::Build(const std::vector<std::string>& plates) {
  CheckOmittedParts();
  // Fine ones first, because coarser ones only paint what is still empty.
  for (int detail = 0; detail < details; ++detail) {
    MeshBuilder mesh;
    std::vector<uint8_t> zones;
    Loft(detail, mesh, zones);
    atlas.Paint(mesh, zones, [this](vec3 position, Zone zone) { return Look(position, zone); });
    if (detail < 3) {
      Underside(mesh, detail);
      AddFittings(mesh, detail);
    } else if (detail == 3)
      FarWheels(mesh);
    AddPart(meshes[detail], mesh, MaterialOf(detail));
  }
  atlas.Complete(plates);
  for (int detail = 0; detail < wheelDetails; ++detail) wheels[detail] = Wheel(detail, shape.data.rim);
}

Json ShadowOf(const Shape& shape, float middle) {
  const ShapeData& d = shape.data;
  const float front = d.front - 0.05f - middle, back = d.back + 0.05f - middle, length = front - back;
  const float cabinHalf = std::min(d.wheelX, 0.98f) * 0.7f;
  return {{"half", Numbers({d.wheelX, d.height * 0.97f, length / 2})},
          {"cabin", {shape.belt(0), back + length * 0.12f, front - length * 0.32f, cabinHalf}},
          {"above", pivot}};
}
