#pragma once
#include "engine/assets/Picture.h"
#include "tools/cars/Patterns.h"

// The design of a kind of rim. `hubWidth` and `edgeWidth` are half the width of a spoke in metres, for the mesh at
// close range. `painted` is the same as a fraction of the rim, for the texture of distant wheels.
struct RimStyle {
  engine::vec3 metal;
  int spokes;
  bool twin;  // each spoke is a pair of thin ones that spread towards the edge
  float hubWidth, edgeWidth, painted;
  bool disc = false;  // closed between the spokes
};
const std::vector<RimStyle>& RimStyles();

// The textures of one body. The body itself is painted texel by texel. Parts that have one look all over share a small
// square in the corner.
class Atlas {
 public:
  static constexpr int units = 1024;  // size in layout units, whatever its size in texels
  explicit Atlas(int size) : size(size) {}

  // `skin` contains the colours that are the same on every car with this body. Its alpha is the fraction of the car's
  // own paint. `whole` is the same, but has paint instead of the second tone.
  const int size;
  engine::Picture skin{size, size}, whole{size, size};
  // Red: gloss; green: glow; blue and alpha: fractions of a pattern's colours. On glass, blue is Finish::emptyDarkness.
  engine::Picture surface{size, size};
  bool twoTone = false;  // whether `skin` and `whole` differ

  // Paints the texels of a mesh that are still empty. Begin with the finest mesh.
  void Paint(const engine::MeshBuilder& mesh, const std::vector<uint8_t>& zones,
             const std::function<Finish(engine::vec3 point, Zone zone)>& look);
  // Extends the edges, and paints the shared squares, the rims and the number plates.
  void Complete(const std::vector<std::string>& plates);
  engine::Picture WithPattern(const Shape& body, Pattern pattern) const;
  // `whole`, but with another colour on all glass for which `look` returns one.
  engine::Picture WithGlass(
      const std::function<std::optional<engine::vec3>(engine::vec3 point, Zone zone)>& look) const;

  // The uv of the square that all parts with this look share.
  static engine::vec2 Corner(Fittings::Look look);
  // Gives one look to all vertices from index `from` on. The uv of plates must be the position on the plate, 0 to 1.
  static void SetLook(engine::MeshBuilder& mesh, size_t from, Fittings::Look look = Fittings::Look::Fixed);
  static engine::vec2 Rim(int kind, engine::vec2 at);  // `at`: −1 to 1 across the wheel
  static constexpr float rimFraction = 0.74f;          // of the wheel's radius, in the texture and in the mesh

 private:
  struct Spot {  // what a texel shows
    engine::vec3 point{0};
    float inside = -INFINITY;  // 0 inside its triangle; negative if only close to it
    Zone zone = Zone::Wall;
    bool Painted() const { return inside > -INFINITY; }
  };
  Spot& At(int x, int y) { return spots[y * size + x]; }
  const Spot& At(int x, int y) const { return spots[y * size + x]; }
  void Set(int x, int y, engine::vec4 colour, engine::vec4 wholeColour, engine::vec4 shine);
  void ExtendEdges();
  void PaintRim(int kind);
  void PaintPlates(const std::vector<std::string>& plates);
  std::vector<Spot> spots = std::vector<Spot>(size_t(size) * size_t(size));
};
