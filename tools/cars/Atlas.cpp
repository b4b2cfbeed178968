#include "tools/cars/Atlas.h"

#include "engine/assets/Lettering.h"

using namespace engine;

namespace {

// In layout units. In the upper right corner are the shared squares, in a row, and the rims below them.
constexpr float rimRadius = 50, rimStep = 112;
vec2 RimCentre(int kind) { return {Atlas::units - 55, Atlas::units - 70 - rimStep * float(kind)}; }
constexpr int squareSize = 8;

// The number plates are in a row below the sills.
constexpr size_t plateCount = 6;
constexpr ivec2 firstPlate(4, 1), plateSize(96, 19);
static_assert(plateCount == 6 && plateSize.x == 96 && Atlas::units == 1024,
              "plated() in content/shaders/common.glsl has the same numbers");

uint8_t Byte(float x) { return uint8_t(Clamp01(x) * 255 + 0.5f); }

}  // namespace

vec2 Atlas::Corner(Fittings::Look look) {
  return vec2(float(units) - squareSize * (float(look) + 0.5f), units - squareSize * 0.5f) / float(units);
}
void Atlas::SetLook(MeshBuilder& mesh, size_t from, Fittings::Look look) {
  for (size_t i = from; i < mesh.vertices.size(); ++i) {
    Vertex& v = mesh.vertices[i];
    if (look == Fittings::Look::Plate) {
      v.uv = (vec2(firstPlate) + 1.f + v.uv * vec2(plateSize - 2)) / float(units);
      v.data[1] = 1;
    } else
      v.uv = Corner(look);
  }
}
vec2 Atlas::Rim(int kind, vec2 at) { return (RimCentre(kind) + at * rimRadius) / float(units); }

// In a picture, y points down; in the atlas, it points up.
void Atlas::Set(int x, int y, vec4 colour, vec4 wholeColour, vec4 shine) {
  uint8_t *a = skin.At(x, size - 1 - y), *b = whole.At(x, size - 1 - y), *c = surface.At(x, size - 1 - y);
  for (int k = 0; k < 4; ++k) {
    a[k] = Byte(colour[k]);
    b[k] = Byte(wholeColour[k]);
    c[k] = Byte(shine[k]);
  }
}

// Takes four samples per texel. Fixed colours and the fraction of paint are stored separately, otherwise pale lines
// would appear between them.
void Atlas::Paint(const MeshBuilder& mesh, const std::vector<uint8_t>& zones,
                  const std::function<Finish(vec3 point, Zone zone)>& look) {
  std::vector<bool> alreadyPainted(spots.size());
  for (size_t i = 0; i < spots.size(); ++i) alreadyPainted[i] = spots[i].Painted();
  for (size_t t = 0; t + 2 < mesh.indices.size(); t += 3) {
    const Vertex* v[3];
    vec2 p[3];
    for (size_t k = 0; k < 3; ++k) {
      v[k] = &mesh.vertices[mesh.indices[t + k]];
      p[k] = v[k]->uv * float(size);
    }
    const vec2 e1 = p[1] - p[0], e2 = p[2] - p[0];
    const float area = e1.x * e2.y - e2.x * e1.y;
    if (std::abs(area) < 1e-6f) continue;
    const Zone zone = Zone(zones[mesh.indices[t]]);
    const vec2 low = glm::min(p[0], glm::min(p[1], p[2])), high = glm::max(p[0], glm::max(p[1], p[2]));
    const float slack = std::min(0.5f, 1.5f / std::sqrt(std::abs(area)));
    const auto weights = [&](vec2 at) {
      const vec2 q = at - p[0];
      const float w1 = (q.x * e2.y - e2.x * q.y) / area, w2 = (e1.x * q.y - q.x * e1.y) / area;
      return vec3(1 - w1 - w2, w1, w2);
    };
    const auto point = [&](vec3 w) { return v[0]->position * w.x + v[1]->position * w.y + v[2]->position * w.z; };
    for (int y = std::max(0, int(low.y) - 1); y <= std::min(size - 1, int(high.y) + 1); ++y)
      for (int x = std::max(0, int(low.x) - 1); x <= std::min(size - 1, int(high.x) + 1); ++x) {
        if (alreadyPainted[y * size + x]) continue;
        const vec3 middle = weights(vec2(x, y) + 0.5f);
        const float inside = std::min({middle.x, middle.y, middle.z, 0.f});
        Spot& spot = At(x, y);
        if (inside < -slack || inside <= spot.inside) continue;
        vec4 colour(0), wholeColour(0);
        vec4 shine(0);
        for (const vec2 off : {vec2(0.25f, 0.25f), vec2(0.75f, 0.25f), vec2(0.25f, 0.75f), vec2(0.75f, 0.75f)}) {
          const Finish f = look(point(weights(vec2(x, y) + off)), zone);
          const vec4 own = f.coat == Coat::Paint ? vec4(0, 0, 0, f.colour.x) : vec4(f.colour, 0);
          colour += own;
          wholeColour += f.coat == Coat::SecondTone ? vec4(0, 0, 0, 1) : own;
          twoTone |= f.coat == Coat::SecondTone;
          shine += vec4(f.gloss, f.glow, f.emptyDarkness, 0);
        }
        Set(x, y, colour / 4.f, wholeColour / 4.f, shine / 4.f);
        spot = {point(middle), inside, zone};
      }
  }
}

// Extends the painted areas by one texel in each direction.
void Atlas::ExtendEdges() {
  std::vector<std::pair<ivec2, ivec2>> copies;
  for (int y = 1; y < size - 1; ++y)
    for (int x = 1; x < size - 1; ++x) {
      if (At(x, y).Painted()) continue;
      for (const ivec2 d : {ivec2(-1, 0), ivec2(1, 0), ivec2(0, -1), ivec2(0, 1)})
        if (At(x + d.x, y + d.y).Painted()) {
          copies.push_back({{x, y}, ivec2(x, y) + d});
          break;
        }
    }
  for (const auto& [to, from] : copies) {
    for (Picture* picture : {&skin, &whole, &surface})
      std::copy_n(picture->At(from.x, size - 1 - from.y), 4, picture->At(to.x, size - 1 - to.y));
    At(to.x, to.y) = At(from.x, from.y);
  }
}

// How bright a rim is, at a distance from its centre as a fraction of its radius.
float RimBrightness(const RimStyle& style, float distance, bool spoke) {
  if (distance > 1) return 0.095f;
  if (distance > 0.97f) return 0.42f;
  if (distance > 0.90f) return 0.82f;
  if (distance < 0.06f) return 0.25f;
  if (distance < 0.17f) return 0.78f;
  if (spoke) return 0.86f;
  if (style.disc) return 0.62f;
  return distance > 0.45f && distance < 0.8f ? 0.17f : 0.05f;
}

// Paints the picture of a rim, which wheels use except at close range.
void Atlas::PaintRim(int kind) {
  const RimStyle& style = RimStyles()[kind];
  const float light = std::max({style.metal.r, style.metal.g, style.metal.b});
  const int texelsPerUnit = size / units, reach = int(rimStep / 2) * texelsPerUnit;
  const ivec2 middle(RimCentre(kind) * float(texelsPerUnit));
  for (int y = middle.y - reach; y < middle.y + reach; ++y)
    for (int x = middle.x - reach; x < std::min(size, middle.x + reach); ++x) {
      const vec2 p = ((vec2(x, y) + 0.5f) / float(texelsPerUnit) - RimCentre(kind)) / rimRadius;
      const float r = glm::length(p) / rimFraction, angle = std::atan2(p.x, p.y);
      const float off = std::abs(std::remainder(angle, 2 * pi / float(style.spokes))) * r;
      const bool spoke = style.twin ? std::abs(off - 0.15f * r) < style.painted : off < style.painted;
      const float grey = RimBrightness(style, r, spoke);
      const bool metal = r <= 1 && grey > 0.3f;
      const vec4 colour(metal ? style.metal * (grey / std::max(light, 0.6f)) : vec3(0.98f, 0.99f, 1) * grey, 0);
      Set(x, y, colour, colour, {metal ? 0.55f : 0, 0, 0, 0});
    }
}

void Atlas::PaintPlates(const std::vector<std::string>& plates) {
  if (plates.size() != plateCount) throw std::runtime_error("bodies.json has to list six \"Plates\"");
  const Lettering letters("/usr/share/fonts/opentype/bebas-neue/BebasNeue-Bold.otf");
  const int texelsPerUnit = size / units;
  ivec2 low = firstPlate * texelsPerUnit;
  for (const std::string& words : plates) {
    Picture ink(plateSize.x * texelsPerUnit, plateSize.y * texelsPerUnit);
    letters.Write(ink, {0, 0}, {ink.width, ink.height}, words, 23 * texelsPerUnit, vec4(1),
                  1.5f * float(texelsPerUnit));
    for (int y = 0; y < ink.height; ++y)
      for (int x = 0; x < ink.width; ++x) {
        const float inkFraction = float(ink.At(x, ink.height - 1 - y)[3]) / 255;
        const vec4 colour(glm::mix(HexColour(0xf0f0ea), HexColour(0x14203a), inkFraction), 0);
        Set(low.x + x, low.y + y, colour, colour, {0.1f, 0, 0, 0});
      }
    low.x += ink.width;
  }
}

void Atlas::Complete(const std::vector<std::string>& plates) {
  const int texelsPerUnit = size / units;
  for (int i = 0; i < 3 * texelsPerUnit; ++i) ExtendEdges();
  for (int kind = 0; kind < int(RimStyles().size()); ++kind) PaintRim(kind);
  PaintPlates(plates);
  const vec4 white(1, 1, 1, 0), paint(0, 0, 0, 1);
  // One square for each look except Plate, which has to stay the last. A new look may need other colours than paint.
  constexpr int squares = int(CountUpTo<Fittings::Look::Plate>()) - 1;
  for (int y = size - squareSize * texelsPerUnit; y < size; ++y)
    for (int x = size - squares * squareSize * texelsPerUnit; x < size; ++x) {
      const auto look = Fittings::Look((size - 1 - x) / (squareSize * texelsPerUnit));
      Set(x, y, look == Fittings::Look::Painted ? paint : white, look == Fittings::Look::Fixed ? white : paint,
          {look == Fittings::Look::Fixed ? 0 : 0.8f, 0, 0, 0});
    }
}

Picture Atlas::WithGlass(const std::function<std::optional<vec3>(vec3 point, Zone zone)>& look) const {
  Picture picture = whole;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const Spot& spot = At(x, y);
      const bool pane = surface.At(x, size - 1 - y)[2];
      if (!spot.Painted() || !pane) continue;
      const std::optional<vec3> colour = look(spot.point, spot.zone);
      for (int k = 0; colour && k < 3; ++k) picture.At(x, size - 1 - y)[k] = Byte((*colour)[k]);
    }
  return picture;
}

Picture Atlas::WithPattern(const Shape& body, Pattern pattern) const {
  Picture picture = surface;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const Spot& spot = At(x, y);
      uint8_t* texel = picture.At(x, size - 1 - y);
      if (!spot.Painted() || !whole.At(x, size - 1 - y)[3]) continue;
      const vec2 fractions = pattern(body, spot.point, spot.zone);
      texel[2] = Byte(fractions.x);
      texel[3] = Byte(fractions.y);
    }
  return picture;
}
