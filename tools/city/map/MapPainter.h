#pragma once
#include "engine/assets/Picture.h"
#include "tools/city/Plan.h"

// The game positions its markers with `terrainFraction` and `artworkWidth` (MapController.cpp), which follow from these
// values, and with the square called "Terrain" in main.cpp, which has the same centre. If you make the map larger,
// `citySize` in SunLight.cpp may have to grow, too.
constexpr engine::vec2 mapLow(-963, -701), mapSize(1926, 2202);  // metres

struct MapPaint {
  static constexpr uint32_t white = 0xfdf8ec, dark = 0x2d343f, rose = 0xff8fb8, orange = 0xff7a59;
  static constexpr uint32_t bright[] = {0xff6bb8, 0x40e8db, 0xffc24d, orange};  // cabins, sails, parasols, stalls
};

// Paints one layer of the map. Positions and sizes are in metres. East is on the left, because the game shows the map
// from behind.
class MapPainter {
 public:
  MapPainter(int width, int height, int supersampling)
      : picture(width * supersampling, height * supersampling), supersampling(supersampling) {}
  engine::Picture picture;

  void Box(engine::vec2 from, engine::vec2 to, uint32_t colour, float cornerRadius = 0);
  void Disc(engine::vec2 centre, float radius, uint32_t colour);
  void Line(engine::vec2 from, engine::vec2 to, float thickness, uint32_t colour);
  void Area(const std::vector<engine::vec2>& corners, uint32_t colour);
  void Shadow(engine::vec2 centre, engine::vec2 half);  // a soft ellipse that darkens what is already painted
  template <class Inside>
  void Paint(engine::vec2 from, engine::vec2 to, uint32_t colour, const Inside& inside, uint8_t alpha = 255) {
    ForEachPixel(from, to, [&](engine::vec2 p, uint8_t* pixel) {
      if (!inside(p)) return;
      pixel[0] = uint8_t(colour >> 16);
      pixel[1] = uint8_t(colour >> 8);
      pixel[2] = uint8_t(colour);
      pixel[3] = alpha;
    });
  }
  engine::Picture ScaledDown() const;

 private:
  template <class Do>
  void ForEachPixel(engine::vec2 from, engine::vec2 to, const Do& act) {
    using namespace engine;
    const vec2 pixels(picture.width, picture.height), scale = pixels / mapSize;
    const ivec2 first = glm::clamp((glm::min(from, to) - mapLow) * scale, vec2(0), pixels),
                last = glm::clamp((glm::max(from, to) - mapLow) * scale + 1.f, vec2(0), pixels);
    for (int y = first.y; y < last.y; ++y)
      for (int x = first.x; x < last.x; ++x)
        act(mapLow + (vec2(x, y) + 0.5f) / scale, picture.At(picture.width - 1 - x, picture.height - 1 - y));
  }
  int supersampling;  // the picture is painted this many times larger and then scaled down, for smooth edges
};

// Paints the sights that players know from the road, larger than they are: big wheel, bridge, ships, sails and
// balloons.
void PaintSights(MapPainter& map, const PlanLayout& layout, const std::vector<std::vector<engine::vec2>>& lakes);
