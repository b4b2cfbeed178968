#include "tools/city/map/Map.h"

#include "tools/city/SeededRandom.h"
#include "tools/city/map/MapPainter.h"

using namespace engine;

namespace {

constexpr int width = 2100;       // pixels
constexpr int height = 2400;      // pixels
constexpr int supersampling = 2;  // see MapPainter.h

// Land and houses are darker than streets. The game draws its markers on top.
constexpr uint32_t deep = 0x12567a, water = 0x186a8e, shallow = 0x2c93a8, foam = 0xcdeee6, sand = 0xe9cf98,
                   quayside = 0xc9c3b8, country = 0x2b5a45, blocks = 0x35415f, park = 0x3f8a5c, street = 0xa0aed2,
                   avenue = 0xccd6ef;
constexpr uint32_t woods[] = {0x24503e, 0x31664b, 0x3c7853};

uint32_t Brighten(uint32_t colour, float factor) {  // towards white, or towards black if negative
  const vec3 lit = glm::mix(HexColour(colour), vec3(factor > 0), std::abs(factor));
  const glm::uvec3 rgb(lit * 255.f);
  return rgb.r << 16 | rgb.g << 8 | rgb.b;
}

// The z of the port's northern quay, beyond the last street.
float PortEnd(const PlanLayout& layout) {
  constexpr float fromStreet = 15;  // metres
  return layout.plan.rows.back().at + fromStreet;
}

bool IsWide(const StreetClass& kind) { return kind.half > StreetClass::avenue; }

// A stretch of land with a glowing coast: rings of ever lighter water, foam, and sand.
struct Shore {
  vec2 from, to;
  float corner = 0;  // metres; radius of its corners
};

void PaintWaves(MapPainter& map) {
  SeededRandom rng(3);
  for (int i = 0; i < 420; ++i) {
    const vec2 p = mapLow + mapSize * vec2(rng.Value(), rng.Value());
    map.Line(p, p + vec2(rng.Between(9.f, 22.f), 0), 2, 0x3f9db8);
  }
}

void PaintShores(MapPainter& map, const std::vector<Shore>& shores) {
  constexpr std::pair<float, uint32_t> rings[] = {{78, water}, {44, shallow}, {15, foam}, {11, sand}};  // metres
  for (const auto& [beyond, colour] : rings) {
    if (colour == foam) PaintWaves(map);
    for (const Shore& shore : shores) map.Box(shore.from - beyond, shore.to + beyond, colour, shore.corner + beyond);
  }
}

// Paints a tree in each square of that size, in metres, between two corners of the ground.
void PaintWoods(MapPainter& map, vec2 from, vec2 to, float square, SeededRandom& rng) {
  for (float z = to.y; z > from.y; z -= square)
    for (float x = from.x; x < to.x; x += square) {
      const vec2 foot(x + rng.Between(0.f, square), z - rng.Between(0.f, square));
      const float radius = rng.Between(0.35f, 0.6f) * square;
      if (glm::any(glm::lessThan(foot, from + radius)) || glm::any(glm::greaterThan(foot, to - radius))) continue;
      map.Disc(foot, radius, woods[rng.Next() % std::size(woods)]);
    }
}

// Houses are seen slightly from the south: each shows its front, and a tower covers what is behind it in its block.
void PaintHouse(MapPainter& map, const PlanLayout& layout, const SolidBox& box) {
  constexpr float heightScale = 0.3f;  // metres on the map per metre of height
  constexpr float gap = 0.9f;          // metres to the next house
  constexpr float tower = 40;          // metres; houses above this height get columns of windows
  constexpr float window = 4.4f;       // metres from one column to the next
  const vec2 centre(box.centre.x, box.centre.z), half = vec2(box.size.x, box.size.z) * 0.5f - gap;
  const vec2 low = centre - half, high = centre + half;
  const Block* block = layout.BlockAt(centre);
  const float spaceBehind = block ? std::max(0.f, block->z1 - block->north - high.y) : 0,
              heightOnMap = box.size.y * heightScale;
  const float roofShift = std::min(heightOnMap, spaceBehind),
              frontHeight = roofShift + std::min(heightOnMap - roofShift, half.y * 0.8f);
  uint32_t colour = layout.DistrictAt(centre).map;
  if (block && block->use == "port")
    colour = MapPaint::bright[(size_t(centre.x) + size_t(centre.y)) % std::size(MapPaint::bright)];
  map.Box(low, {high.x, low.y + frontHeight + 1}, Brighten(colour, -0.38f));
  if (box.size.y > tower)
    for (float x = low.x + window / 2; x + window / 2 < high.x; x += window)
      map.Box({x, low.y + 2}, {x + window * 0.45f, low.y + frontHeight}, Brighten(colour, 0.2f));
  map.Box({low.x, low.y + frontHeight}, {high.x, high.y + roofShift},
          Brighten(colour, 0.05f + 0.25f * Clamp01(box.size.y / 110)), 1.5f);
}

void PaintStreets(MapPainter& map, const PlanLayout& layout) {
  // Wide streets are painted over narrow ones, so that they aren't interrupted.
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
}

// Sea, beach, woods, port, and the ground of the city.
void PaintLand(MapPainter& map, const PlanLayout& layout) {
  SeededRandom rng(12);
  const vec2 low = mapLow, end = low + mapSize;
  const float beachZ = layout.high.y + PlanLayout::promenade, quayX = layout.high.x + PlanLayout::border;
  const float portX = layout.beachEnd - PlanLayout::border, pierZ = PortEnd(layout);
  map.Box(low, end, deep);
  constexpr float margin = 85;  // metres from the edge of the picture to the land
  constexpr float corner = 60;  // metres; radius of its corners
  if (glm::any(glm::lessThan(layout.low, low + margin)) || quayX > end.x - margin || pierZ > end.y - margin)
    throw std::runtime_error("the city is larger than the map that Map.cpp paints");
  const Shore south{low + margin, {end.x - margin, layout.plan.harbour}, corner},
      north{south.from, {quayX, beachZ}, corner};
  const Shore beachShore{{layout.low.x - 60, beachZ - 100}, {portX, beachZ + 33}, 20};
  PaintShores(map, {south, north, beachShore, {{portX, layout.plan.harbour}, {quayX, pierZ}, 8}});
  for (const Shore& land : {south, north}) map.Box(land.from, land.to, country, land.corner);
  PaintWoods(map, south.from + 12.f, south.to - 12.f, 17, rng);
  PaintWoods(map, {south.from.x + 12, south.to.y - 25}, {layout.low.x, beachZ - 12}, 17, rng);
  map.Box({beachShore.from.x, beachZ}, beachShore.to, sand);
  for (float x = beachShore.from.x; x < portX - 6; x += 8)
    map.Disc({x + rng.Between(0.f, 6.f), rng.Between(beachZ + 6, beachShore.to.y)}, 3.2f,
             MapPaint::bright[rng.Next() % std::size(MapPaint::bright)]);
  map.Box(layout.low - PlanLayout::border, {quayX, beachZ}, blocks, 12);
  for (const auto& [beyond, colour] : {std::pair(16.f, shallow), {4.f, quayside}})
    for (const Shore& edge :
         {Shore{{quayX - 1, layout.plan.harbour}, {quayX, pierZ}}, Shore{{portX, beachZ + 14}, {quayX, pierZ}}})
      map.Box(edge.from - beyond, edge.to + beyond, colour, 3);
  map.Box({portX, beachZ}, {quayX, pierZ}, blocks, 8);
}

void PaintBlocks(MapPainter& map, const PlanLayout& layout, const std::vector<std::vector<vec2>>& lakes) {
  SeededRandom rng(13);
  for (const Block& b : layout.blocks) {
    const bool built = b.use == "plots" || b.use == "port";
    map.Box({b.x0, b.z0}, {b.x1, b.z1}, built ? blocks : park, 5);
    if (b.use == "hill") PaintWoods(map, {b.x0, b.z0}, {b.x1, b.z1}, 15, rng);
  }
  for (const std::vector<vec2>& lake : lakes) {
    for (size_t i = 0; i < lake.size(); ++i) map.Line(lake[i], lake[(i + 1) % lake.size()], 9, sand);
    map.Area(lake, shallow);
  }
}

// From north to south, so that buildings cover what is behind them.
void PaintHousesAndTrees(MapPainter& map, const PlanLayout& layout, const Solids& solids) {
  std::vector<const SolidBox*> boxes;
  for (const SolidBox& box : solids.boxes) boxes.push_back(&box);
  std::ranges::stable_sort(boxes, std::greater(), [](const SolidBox* box) { return box->centre.z; });
  for (const SolidBox* box : boxes) {
    const vec2 centre(box->centre.x, box->centre.z);
    if (box->stem == "Building_") PaintHouse(map, layout, *box);
    if (box->stem != "Trunk_" || !layout.BlockAt(centre) || layout.BlockAt(centre)->use == "plots") continue;
    map.Disc(centre, 4.4f, woods[0]);
    map.Disc(centre + vec2(-0.8f, 1.4f), 3, 0x63b878);
  }
}

}  // namespace

Picture DrawMap(const PlanLayout& layout, const Solids& solids, const std::vector<std::vector<vec2>>& lakes) {
  MapPainter map(width, height, supersampling);
  PaintLand(map, layout);
  PaintBlocks(map, layout, lakes);
  PaintHousesAndTrees(map, layout, solids);
  PaintStreets(map, layout);
  PaintSights(map, layout, lakes);
  return map.ScaledDown();
}

// A dark, translucent layer with light stripes and a bright edge.
Picture DrawVeil(const PlanLayout& layout, const std::string& area) {
  constexpr int factor = 3;               // its pixels are this many times as large as those of the map
  constexpr float stripe = 26, edge = 7;  // metres
  constexpr uint32_t shade = 0x1a1440, light = 0x2f2a6b, border = 0x9d8bff;
  constexpr uint8_t dim = 120;  // alpha; the streets below remain visible
  MapPainter veil(width / factor, height / factor, 1);
  const vec2 from = layout.low - PlanLayout::border,
             to(layout.high.x + PlanLayout::border, std::max(layout.high.y + PlanLayout::promenade, PortEnd(layout)));
  const auto closed = [&](vec2 p) {
    return p.x > from.x && p.y > from.y && p.x < to.x && p.y < to.y && layout.AreaAt(p) == area;
  };
  veil.Paint(from, to, shade, closed, dim);
  constexpr float offset = 10000;  // keeps the argument of fmod() above 0, so that the stripes are continuous
  veil.Paint(
      from, to, light, [&](vec2 p) { return std::fmod(p.x + p.y + offset, stripe) < stripe / 2 && closed(p); }, dim);
  veil.Paint(
      from, to, border,
      [&](vec2 p) {
        if (!closed(p)) return false;
        for (const vec2 way : {vec2(edge, 0), {-edge, 0}, {0, edge}, {0, -edge}})
          if (!closed(p + way)) return true;
        return false;
      },
      210);
  return veil.ScaledDown();
}
