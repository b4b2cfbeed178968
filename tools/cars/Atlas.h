#pragma once
#include "engine/assets/Picture.h"
#include "tools/cars/Patterns.h"

// How a kind of wheel looks. Widths are halves: in metres near by, as a share of the rim in the picture for further
// away.
struct RimStyle {
  engine::vec3 metal;
  int spokes;
  bool twin;  // each spoke is two thin ones that part towards the edge
  float hubWidth, edgeWidth, painted;
  bool disc = false;  // closed between the spokes
};
const std::vector<RimStyle>& RimStyles();

// The pictures of one body. What its triangles show is painted point by point; parts of a single look share a corner.
class Atlas {
 public:
  static constexpr int units = 1024;  // in which its parts are laid out, whatever its size in texels
  explicit Atlas(int size) : size(size) {}

  // Fixed colour; alpha: share of the car's paint. `whole` has paint where `skin` has the body's second tone.
  const int size;
  engine::Picture skin{size, size}, whole{size, size};
  // Red: gloss, green: glow; blue and alpha: shares of a pattern's colours; on glass blue is Finish::left.
  engine::Picture surface{size, size};
  bool twoTone = false;  // whether `skin` and `whole` differ

  // Coarser meshes paint only what finer ones have left free.
  void Paint(const engine::MeshBuilder& mesh, const std::vector<uint8_t>& zones,
             const std::function<Finish(engine::vec3 place, Zone zone)>& look);
  void Complete();  // paints beyond the edges, the shared corners, the rims and the plates
  engine::Picture WithPattern(const Shape& body, Pattern pattern) const;
  // `whole` with another colour wherever `look` has one for that glass.
  engine::Picture WithGlass(
      const std::function<std::optional<engine::vec3>(engine::vec3 place, Zone zone)>& look) const;

  static engine::vec2 Corner(Fittings::Look look);
  // All that was added since `from` shows one look. Plates come with places on them, 0 to 1 across and up.
  static void SetLook(engine::MeshBuilder& mesh, size_t from, Fittings::Look look = Fittings::Look::Fixed);
  static engine::vec2 Rim(int kind, engine::vec2 at);  // −1 to 1 across the wheel
  static constexpr float rimShare = 0.74f;             // of the wheel's radius, in the picture and near by

 private:
  struct Spot {  // what a texel shows
    engine::vec3 place{0};
    float inside = -INFINITY;  // 0 within its triangle, below when only near
    Zone zone = Zone::Wall;
    bool Painted() const { return inside > -INFINITY; }
  };
  Spot& At(int x, int y) { return spots[size_t(y * size + x)]; }
  const Spot& At(int x, int y) const { return spots[size_t(y * size + x)]; }
  void Set(int x, int y, engine::vec4 colour, engine::vec4 wholeColour, engine::vec4 shine);
  void Spread();
  void PaintRim(int kind);
  void PaintPlates();
  std::vector<Spot> spots = std::vector<Spot>(size_t(size) * size_t(size));
};
