#include "tools/city/Map.h"

#include "engine/assets/MeshBuilder.h"

using namespace engine;

namespace {

// The game puts its marks on the map by artworkShare and artworkWidth (MapController.cpp), which follow from these, and
// by the square called "Terrain" in main.cpp, which has the same middle. When they grow, `wholeCity` in
// SunLight.cpp may have to grow, too.
constexpr vec2 low(-963, -701), size(1926, 2202);     // metres
constexpr int width = 2100, height = 2400, fine = 2;  // painted larger, then made smaller, for smooth edges

// Land and houses keep quiet: what matters are the ways, and the marks that lie above.
constexpr uint32_t deep = 0x143a52, water = 0x1b4d66, shallow = 0x27687e, foam = 0x5fa3a6, sand = 0xb9a27c,
                   country = 0x24413f, blocks = 0x34425f, park = 0x3e7a68, tree = 0x4a8974, street = 0x667aa4,
                   avenue = 0x899cc0;
constexpr uint32_t houses[] = {0x2f6573, 0x6e5560, 0x5a4a80, 0x3f6a62, 0x7a6150, 0x46597f};  // a district has one

// Towers catch more light than low houses.
uint32_t Roof(uint32_t colour, float height) {
  constexpr float highest = 110, lightest = 0.45f;  // metres, share of white
  const vec3 lit = glm::mix(HexColour(colour), vec3(1), lightest * Clamp01(height / highest));
  const glm::uvec3 rgb(lit * 255.f);
  return rgb.r << 16 | rgb.g << 8 | rgb.b;
}

// The port's northern quay, behind the last street of the city.
float PortEnd(const PlanLayout& layout) {
  constexpr float fromStreet = 15;  // metres
  return layout.plan.rows.back().at + fromStreet;
}

bool IsWide(const StreetClass& kind) { return kind.half > StreetClass::avenue; }

// A layer of the map, seen from behind as the whole map is: east lies on the left.
class Painter {
 public:
  Painter(int width, int height, int fine) : picture(width * fine, height * fine), fine(fine) {}
  Picture picture;

  void Box(vec2 from, vec2 to, uint32_t colour, float corner = 0) {
    const vec2 middle = (from + to) * 0.5f, half = glm::abs(to - from) * 0.5f - corner;
    Paint(from, to, colour,
          [&](vec2 p) { return corner == 0 || glm::length(glm::max(glm::abs(p - middle) - half, vec2(0))) <= corner; });
  }
  void Disc(vec2 centre, float radius, uint32_t colour) {
    Paint(centre - radius, centre + radius, colour, [&](vec2 p) { return glm::distance(p, centre) <= radius; });
  }
  void Area(const std::vector<vec2>& corners, uint32_t colour) {
    Bounds bounds;
    for (const vec2 p : corners) bounds.Add({p.x, 0, p.y});
    Paint({bounds.low.x, bounds.low.z}, {bounds.high.x, bounds.high.z}, colour, [&](vec2 p) {
      bool inside = false;
      for (size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
        const vec2 a = corners[i], b = corners[j];
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
      }
      return inside;
    });
  }
  template <class Inside>
  void Paint(vec2 from, vec2 to, uint32_t colour, const Inside& inside, uint8_t alpha = 255) {
    const vec2 pixels(picture.width, picture.height), scale = pixels / size;
    const ivec2 first = glm::clamp((glm::min(from, to) - low) * scale, vec2(0), pixels),
                last = glm::clamp((glm::max(from, to) - low) * scale + 1.f, vec2(0), pixels);
    for (int y = first.y; y < last.y; ++y)
      for (int x = first.x; x < last.x; ++x) {
        if (!inside(low + (vec2(x, y) + 0.5f) / scale)) continue;
        uint8_t* p = picture.At(picture.width - 1 - x, picture.height - 1 - y);
        p[0] = uint8_t(colour >> 16);
        p[1] = uint8_t(colour >> 8);
        p[2] = uint8_t(colour);
        p[3] = alpha;
      }
  }
  Picture Smaller() const {
    Picture small(picture.width / fine, picture.height / fine);
    for (int y = 0; y < small.height; ++y)
      for (int x = 0; x < small.width; ++x)
        for (int k = 0; k < 4; ++k) {
          int sum = 0;
          for (int i = 0; i < fine * fine; ++i) sum += picture.At(x * fine + i % fine, y * fine + i / fine)[k];
          small.At(x, y)[k] = uint8_t(sum / (fine * fine));
        }
    return small;
  }

 private:
  int fine;
};

// Land with a coast that glows: rings of ever lighter water, foam, sand.
struct Shore {
  vec2 from, to;
  float corner;
};

void PaintShores(Painter& map, const std::vector<Shore>& shores) {
  constexpr std::pair<float, uint32_t> rings[] = {{78, water}, {44, shallow}, {15, foam}, {11, sand}};  // metres
  for (const auto& [beyond, colour] : rings)
    for (const Shore& shore : shores) map.Box(shore.from - beyond, shore.to + beyond, colour, shore.corner + beyond);
}

}  // namespace

Picture DrawMap(const PlanLayout& layout, const Solids& solids, const std::vector<std::vector<vec2>>& lakes) {
  Painter map(width, height, fine);
  const vec2 end = low + size;
  const float beach = layout.high.y + PlanLayout::promenade, quay = layout.high.x + PlanLayout::border;
  const float port = layout.beachEnd - PlanLayout::border, pier = PortEnd(layout);
  map.Box(low, end, deep);
  constexpr float margin = 85, corner = 60;  // metres: from the picture's edges to the land; radius
  if (glm::any(glm::lessThan(layout.low, low + margin)) || quay > end.x - margin || pier > end.y - margin)
    throw std::runtime_error("the city is larger than the map that Map.cpp paints");
  const Shore south{low + margin, {end.x - margin, layout.plan.harbour}, corner},
      north{south.from, {quay, beach}, corner};
  PaintShores(map, {south, north, {{port, layout.plan.harbour}, {quay, pier}, 8}});
  for (const Shore& land : {south, north}) map.Box(land.from, land.to, country, land.corner);
  map.Box(layout.low - PlanLayout::border, {quay, beach}, blocks, 12);
  map.Box({port, beach}, {quay, pier}, blocks, 8);

  for (const Block& b : layout.blocks)
    map.Box({b.x0, b.z0}, {b.x1, b.z1}, b.use == "plots" || b.use == "port" ? blocks : park, 5);
  for (const std::vector<vec2>& lake : lakes) {
    map.Area(lake, shallow);
  }
  for (const SolidBox& box : solids.boxes) {
    // Painted a little smaller than they are: houses that share a wall would run together.
    const vec2 centre(box.centre.x, box.centre.z), half = vec2(box.size.x, box.size.z) * 0.5f - 0.9f;
    const auto district = size_t(&layout.DistrictAt(centre) - layout.plan.districts.data());
    if (box.stem == "Building_")
      map.Box(centre - half, centre + half, Roof(houses[district % std::size(houses)], box.size.y), 1.5f);
    if (box.stem == "Trunk_" && layout.BlockAt(centre) && layout.BlockAt(centre)->use != "plots")
      map.Disc(centre, 3.6f, tree);
  }

  // Wide streets are painted over narrow ones, so that they run through.
  for (const bool wide : {false, true}) {
    const uint32_t colour = wide ? avenue : street;
    for (const StreetPiece& s : layout.pieces)
      if (IsWide(s.kind) == wide) map.Box({s.x0, s.z0}, {s.x1, s.z1}, colour);
    for (const StreetLine& line : layout.lines)
      if (line.points.size() > 2 && IsWide(line.kind) == wide)
        for (size_t i = 0; i + 1 < line.points.size(); ++i)
          for (int k = 0; k < 4; ++k) {
            const vec3 p = glm::mix(line.points[i], line.points[i + 1], float(k) / 4);
            map.Disc({p.x, p.z}, line.kind.half, colour);
          }
  }
  return map.Smaller();
}

// Streets can be seen below it: dark, with light stripes, and a bright edge where the open land begins.
Picture DrawVeil(const PlanLayout& layout, const std::string& area) {
  constexpr int share = 3;                // of the map's own pixels
  constexpr float stripe = 26, edge = 7;  // metres
  constexpr uint32_t shade = 0x1a1440, light = 0x2f2a6b, border = 0x9d8bff;
  Painter veil(width / share, height / share, 1);
  const vec2 from = layout.low - PlanLayout::border,
             to(layout.high.x + PlanLayout::border, std::max(layout.high.y + PlanLayout::promenade, PortEnd(layout)));
  const auto closed = [&](vec2 p) {
    return p.x > from.x && p.y > from.y && p.x < to.x && p.y < to.y && layout.AreaAt(p) == area;
  };
  veil.Paint(from, to, shade, closed, 165);
  constexpr float positive = 10000;  // added so that stripes run on where coordinates are negative
  veil.Paint(
      from, to, light, [&](vec2 p) { return std::fmod(p.x + p.y + positive, stripe) < stripe / 2 && closed(p); }, 165);
  veil.Paint(
      from, to, border,
      [&](vec2 p) {
        if (!closed(p)) return false;
        for (const vec2 way : {vec2(edge, 0), {-edge, 0}, {0, edge}, {0, -edge}})
          if (!closed(p + way)) return true;
        return false;
      },
      210);
  return veil.Smaller();
}
