#pragma once
#include <functional>
#include <optional>

#include "engine/assets/MeshBuilder.h"
#include "engine/assets/Picture.h"
#include "engine/base/Members.h"
#include "tools/cars/SmoothCurve.h"

// The shape of a body: content/cars/shapes.json. The curves run along its length (z points ahead). They are the heights
// of the centre line, of the belt line below the windows, of the widest line and of the sill, and the half widths
// there. `nose` and `tail` shift the ends depending on the height.
struct ShapeData {
  std::string name;
  float front = 2, back = -2;
  engine::vec2 axles{1.3f, -1.3f};
  float wheelRadius = 0.34f, archRadius = 0.38f, tyreWidth = 0.25f, wheelX = 0.9f, height = 1.3f;
  engine::vec2 frontRound{3, 0.5f}, backRound{3, 0.4f};  // 2 = elliptical ends, higher = squarer; their length
  int rim = 0;
  std::vector<float> stations;  // z of the cross-sections that coarse meshes keep
  std::vector<engine::vec2> top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail;
};
FIELDS(ShapeData, name, front, back, axles, wheelRadius, archRadius, tyreWidth, wheelX, height, frontRound, backRound,
       rim, stations, top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail)

// How a body is derived from one of the shapes: content/cars/bodies.json.
struct BodyData {
  std::string Name, Base;
  std::vector<engine::vec2> Along, Up, Roofline;
  float Width = 1;
  float WheelRadius = 0, ArchRadius = 0, TyreWidth = 0;
  int Rim = -1;             // index into RimStyles(); −1 = that of the base shape
  bool RoundLamps = false;  // instead of the sports car's blade-shaped headlamps and red rear band
  engine::Colour Shirt;     // of the driver
  // Parts to leave out: those in the Fittings of the base shape, those in `paintedParts` in Body.cpp, or "twoTone".
  std::vector<std::string> Leave;
};
FIELDS(BodyData, Name, Base, Along, Up, Roofline, Width, WheelRadius, ArchRadius, TyreWidth, Rim, RoundLamps, Shirt,
       Leave)

enum class Zone { Wall, Glass, Top };  // below the belt line, from there to the rail, above the rail

enum class Coat { Paint, SecondTone, Fixed, Shirt };  // `Shirt`: the driver's

namespace bodywork {
enum class From;
}

// What a point of the body looks like.
struct Finish {
  engine::vec3 colour{1};   // with Coat::Paint, it only darkens the car's paint
  Coat coat = Coat::Paint;  // paints that cover the whole car replace the second tone
  float gloss = 0.8f, glow = 0;
  float emptyDarkness = 0;  // on glass: how dark it is there without the driver
  struct Sight {
    bodywork::From from;
    engine::vec2 at;      // from the middle of the driver's head, measured as in Seat
    engine::vec3 behind;  // what is visible there without the driver
  };
  std::optional<Sight> driver;  // on a window through which the driver may be visible
};

// A base shape: its curves, its painted details, and the fittings that stick out.
class Shape {
 public:
  explicit Shape(ShapeData data);
  ShapeData data;
  SmoothCurve top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail;
  float HalfWidth(float z, float y) const;

  // Both in the coordinates of this base shape; `actual` is the body that is being built.
  std::function<Finish(engine::vec3 position, Zone zone)> paint;
  std::function<void(const Shape& actual, class Fittings& into, int detail)> fittings;
};

// Solid parts on a body, such as mirrors and wings. Derived bodies can leave out all pieces of a named part.
class Fittings {
 public:
  // All but the last have a square in the atlas. For a new look, Atlas::Complete() has to paint one, too.
  enum class Look { Painted, Fixed, SecondTone, Plate };
  struct Piece {
    engine::MeshBuilder mesh;
    Look look;
    std::string part;
    bool placed = false;  // already in the coordinates of the actual body
  };
  std::deque<Piece> pieces;  // a deque, so that references stay valid
  engine::MeshBuilder& Add(const std::string& part, engine::vec3 colour, int gloss, Look look = Look::Fixed) {
    Piece& piece = pieces.emplace_back(Piece{{}, look, part});
    piece.mesh.colour = colour;
    piece.mesh.data[0] = uint8_t(gloss);
    return piece.mesh;
  }
  engine::MeshBuilder& AddPlaced(const std::string& part, engine::vec3 colour, int gloss) {
    engine::MeshBuilder& mesh = Add(part, colour, gloss);
    pieces.back().placed = true;
    return mesh;
  }
};

Shape MakeSports(ShapeData data);
Shape MakeCompact(ShapeData data);
Shape MakeVan(ShapeData data);

// Shared by the three shapes: helpers for drawing in two dimensions, and common parts.
namespace bodywork {
inline const engine::vec3 glass = engine::HexColour(0x10151c), black = engine::HexColour(0x0d0e11),
                          plastic = engine::HexColour(0x1c1e23), seam = engine::HexColour(0x050506),
                          mirrorGlass = engine::HexColour(0x3d4c5a), rearLamp = engine::HexColour(0xa01210),
                          farPlate = engine::HexColour(0xb4b4b2);
Finish Solid(engine::vec3 colour, float gloss = 0, float glow = 0);
Finish Paint(float shade = 1);
Finish SecondTone(engine::vec3 colour, float gloss);
float Box(engine::vec2 p, engine::vec2 half, float round);                // distance to a rounded box, negative inside
float Repeat(float x);                                                    // the fractional part, for lines and slats
void Plate(Fittings& into, engine::vec3 middle, float wide, float lean);  // `lean`: how far it leans forward
void Mirror(engine::MeshBuilder& shell, engine::MeshBuilder& face, engine::vec3 centre, engine::vec3 half, int sides);
void Ribbon(engine::MeshBuilder& into, const std::vector<engine::vec3>& a, const std::vector<engine::vec3>& b,
            engine::vec3 facing);
int ArchSteps(int detail);  // number of segments of a wheel arch
void ArchLips(engine::MeshBuilder& into, const Shape& shape, int steps, float out, float wide);

// What is painted onto a window: the cabin as seen through it. `at` and the seats are in metres in that view. `size`:
// scale of the people, 1 right behind the glass. `light`: 0 to 1, from the windows on the other side.
enum class From { Front, Side, Behind };
struct Seat {
  engine::vec2 head;  // sideways, or forwards if seen from the side; and up
  bool driver = false;
};
Finish Pane(From from, engine::vec2 at, float size, float light, std::initializer_list<Seat> seats);

// The portrait of a boss, which is painted onto the windows of the boss's car.
class Portrait {
 public:
  explicit Portrait(const engine::Picture& drawn);
  engine::vec3 SeenThrough(const Finish::Sight& pane) const;

 private:
  engine::vec4 At(engine::vec2 position) const;                  // metres from the middle of the head
  engine::vec3 Mean(engine::vec2 low, engine::vec2 high) const;  // both as fractions of the picture, from the top left
  static constexpr int size = 128;                               // about the resolution of the atlas
  std::vector<engine::vec4> cells = std::vector<engine::vec4>(size * size);  // colours times alpha, and alpha
  engine::vec3 hair, skin, clothes;
};

float SeenFromAbove(engine::vec3 position);  // apparent height of a point on a sloping window
}  // namespace bodywork
