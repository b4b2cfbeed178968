#pragma once
#include <functional>
#include <optional>

#include "engine/assets/MeshBuilder.h"
#include "engine/assets/Picture.h"
#include "engine/base/Members.h"
#include "tools/cars/SmoothCurve.h"

// The shape of a body as curves along its length (z, from back to front): heights of the centre line, the belt below
// the windows, the widest line and the sill, with half widths. content/cars/shapes.json.
struct ShapeData {
  std::string name;
  float front = 2, back = -2;
  engine::vec2 axles{1.3f, -1.3f};
  float wheelRadius = 0.34f, archRadius = 0.38f, tyreWidth = 0.25f, wheelX = 0.9f, height = 1.3f;
  engine::vec2 frontRound{3, 0.5f}, backRound{3, 0.4f};  // how square the ends are, and how long
  int rim = 0;
  std::vector<float> stations;  // the lines that coarse bodies keep
  std::vector<engine::vec2> top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail;
};
FIELDS(ShapeData, name, front, back, axles, wheelRadius, archRadius, tyreWidth, wheelX, height, frontRound, backRound,
       rim, stations, top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail)

// How a further body is made from a shape: content/cars/bodies.json.
struct BodyData {
  std::string Name, Base;
  std::vector<engine::vec2> Along, Up, Roofline;
  float Width = 1;
  float WheelRadius = 0, ArchRadius = 0, TyreWidth = 0;
  int Rim = -1;             // which wheels it wears; −1: those of its base
  bool RoundLamps = false;  // instead of the blades and the red band of the sports car
  engine::Colour Shirt;     // of who drives it
  // Parts that it lacks: those of its base's Fittings, `drawnParts` in Body.cpp, or "twoTone".
  std::vector<std::string> Leave;
};
FIELDS(BodyData, Name, Base, Along, Up, Roofline, Width, WheelRadius, ArchRadius, TyreWidth, Rim, RoundLamps, Shirt,
       Leave)

enum class Zone { Wall, Glass, Top };  // below the belt, beside the cabin, above

enum class Coat { Paint, SecondTone, Fixed, Shirt };  // the last one: of the driver

namespace bodywork {
enum class From;
}

// What a point of the body looks like.
struct Finish {
  engine::vec3 colour{1};   // in the car's own paint it only darkens
  Coat coat = Coat::Paint;  // a second tone gives way to paints that cover the whole car
  float gloss = 0.8f, glow = 0;
  float left = 0;  // on glass: 1 - how bright it is there once the driver has left
  struct Sight {
    bodywork::From from;
    engine::vec2 at;      // from the middle of the driver's head, as Seat measures it
    engine::vec3 behind;  // what is seen there without him
  };
  std::optional<Sight> driver;  // on a pane through which he can be seen
};

// A base shape with its curves, painted detail and what sticks out.
class Shape {
 public:
  explicit Shape(ShapeData data);
  ShapeData data;
  SmoothCurve top, belt, beltWidth, waist, waistWidth, sill, sillWidth, railWidth, railDrop, nose, tail;
  float HalfWidth(float z, float y) const;

  // Both in the coordinates of this base shape; `actual` is the body that is being built.
  std::function<Finish(engine::vec3 place, Zone zone)> paint;
  std::function<void(const Shape& actual, class Fittings& into, int detail)> fittings;
};

// Solid things on a body: each piece names its look, and a part that a derived body may leave out.
class Fittings {
 public:
  // Each but the last has a square of its own in the atlas: Atlas::Complete has to paint one for a new look.
  enum class Look { Painted, Fixed, SecondTone, Plate };
  struct Piece {
    engine::MeshBuilder mesh;
    Look look;
    std::string part;
    bool placed = false;  // already in the coordinates of the actual body
  };
  std::deque<Piece> pieces;  // references to them stay valid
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

// Shared by the three shapes: small drawing in two dimensions, and parts that all have.
namespace bodywork {
inline const engine::vec3 glass = engine::HexColour(0x10151c), black = engine::HexColour(0x0d0e11),
                          plastic = engine::HexColour(0x1c1e23), seam = engine::HexColour(0x050506),
                          mirrorGlass = engine::HexColour(0x3d4c5a), rearLamp = engine::HexColour(0xa01210),
                          farPlate = engine::HexColour(0xb4b4b2);
Finish Solid(engine::vec3 colour, float gloss = 0, float glow = 0);
Finish Paint(float shade = 1);
Finish SecondTone(engine::vec3 colour, float gloss);
float Box(engine::vec2 p, engine::vec2 half, float round);                // distance to a rounded box, negative inside
float Repeat(float x);                                                    // the fraction, for lines and slats
void Plate(Fittings& into, engine::vec3 middle, float wide, float lean);  // lean: how far it leans forward
void Mirror(engine::MeshBuilder& shell, engine::MeshBuilder& face, engine::vec3 centre, engine::vec3 half, int sides);
void Ribbon(engine::MeshBuilder& into, const std::vector<engine::vec3>& a, const std::vector<engine::vec3>& b,
            engine::vec3 facing);
int ArchSteps(int detail);  // in how many pieces a wheel arch is bent
void ArchLips(engine::MeshBuilder& into, const Shape& shape, int steps, float out, float wide);

// What is painted onto a pane: the cabin as somebody sees it from there. `at` and the seats are metres of that view;
// size: 1 for people right behind the glass; light: 0 to 1, from the panes beyond.
enum class From { Front, Side, Behind };
struct Seat {
  engine::vec2 head;  // across, or towards the front of the car; and up
  bool driver = false;
};
Finish Pane(From from, engine::vec2 at, float size, float light, std::initializer_list<Seat> seats);

// A boss, to be seen in his own car as his card shows him.
class Portrait {
 public:
  explicit Portrait(const engine::Picture& drawn);
  engine::vec3 SeenThrough(const Finish::Sight& pane) const;

 private:
  engine::vec4 At(engine::vec2 place) const;                     // metres from the middle of the head
  engine::vec3 Mean(engine::vec2 low, engine::vec2 high) const;  // both as shares of the picture, from its top left
  static constexpr int size = 128;                               // about as fine as the atlas
  std::vector<engine::vec4> cells = std::vector<engine::vec4>(size * size);  // colours times alpha, alpha
  engine::vec3 hair, skin, clothes;
};

float SeenFromAbove(engine::vec3 place);  // the height at which a pane that lies flat seems to be
}  // namespace bodywork
