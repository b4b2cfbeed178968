#include "tools/city/Map.h"

#include "engine/assets/MeshBuilder.h"

using namespace engine;

namespace {

constexpr vec2 low(-963, -701), size(1926, 2202);     // metres
constexpr int width = 1400, height = 1600, fine = 2;  // painted larger, then made smaller, for smooth edges

constexpr uint32_t water = 0x1f5f7a, shallow = 0x2d7c92, sand = 0xb79f78, country = 0x2b4a44, blocks = 0x222e4b,
                   houses = 0x33436b, park = 0x3f7b66, tree = 0x4f9177, street = 0x7d92bb, avenue = 0xa3b6d8;

class Painter {
 public:
  Picture picture{width * fine, height* fine};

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
  Picture Smaller() const {
    Picture small(width, height);
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x)
        for (int k = 0; k < 4; ++k) {
          int sum = 0;
          for (int i = 0; i < fine * fine; ++i) sum += picture.At(x * fine + i % fine, y * fine + i / fine)[k];
          small.At(x, y)[k] = uint8_t(sum / (fine * fine));
        }
    return small;
  }

 private:
  template <class Inside>
  void Paint(vec2 from, vec2 to, uint32_t colour, const Inside& inside) {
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
        p[3] = 255;
      }
  }
};

}  // namespace

Picture DrawMap(const PlanLayout& layout, const Solids& solids, const std::vector<std::vector<vec2>>& lakes) {
  Painter map;
  const vec2 end = low + size;
  const float beach = layout.high.y + PlanLayout::promenade;
  map.Box(low, end, water);
  map.Box(low, {end.x, beach + 75}, shallow);
  map.Box(low, {end.x, beach + 48}, sand);
  map.Box(low, {end.x, beach}, country);
  map.Box(layout.low - PlanLayout::border, {layout.high.x + PlanLayout::border, beach}, blocks, 12);
  const float quay = layout.high.x + PlanLayout::border;
  map.Box({quay, layout.plan.harbour}, {end.x, beach + 75}, water);
  map.Box({layout.beachEnd - PlanLayout::border, beach}, {quay, layout.plan.rows.back().at + 15}, blocks, 8);
  for (const StreetPiece& s : layout.pieces) map.Box({s.x0, s.z0}, {s.x1, s.z1}, s.kind.half > 10 ? avenue : street);
  for (const Block& b : layout.blocks)
    map.Box({b.x0, b.z0}, {b.x1, b.z1}, b.use == "plots" || b.use == "port" ? blocks : park, 5);
  for (const std::vector<vec2>& lake : lakes) map.Area(lake, shallow);
  for (const SolidBox& box : solids.boxes) {
    const vec2 centre(box.centre.x, box.centre.z), half = vec2(box.size.x, box.size.z) * 0.5f - 0.6f;
    if (box.stem == "Building_") map.Box(centre - half, centre + half, houses);
    if (box.stem == "Trunk_" && layout.BlockAt(centre) && layout.BlockAt(centre)->use != "plots")
      map.Disc(centre, 3.2f, tree);
  }
  for (const StreetLine& line : layout.lines)
    if (line.points.size() > 2)
      for (const vec3& p : line.points) map.Disc({p.x, p.z}, line.kind.half, street);
  return map.Smaller();
}
