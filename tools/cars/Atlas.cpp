#include "tools/cars/Atlas.h"

using namespace engine;

namespace {

constexpr vec2 rimCentre(Atlas::size - 55, Atlas::size - 70);
constexpr float rimRadius = 50;
constexpr int corner = 8;  // texels of each shared corner, in a row at the upper right

uint8_t Byte(float x) { return uint8_t(Clamp01(x) * 255 + 0.5f); }

}  // namespace

vec2 Atlas::Corner(Fittings::Look look) {
  return vec2(float(size) - corner * (float(look) + 0.5f), size - corner * 0.5f) / float(size);
}
vec2 Atlas::Rim(vec2 at) { return (rimCentre + at * rimRadius) / float(size); }

// Rows of a picture run down, those of the atlas up.
void Atlas::Set(int x, int y, vec4 colour, vec4 wholeColour, float gloss, float glow) {
  uint8_t *a = skin.At(x, size - 1 - y), *b = whole.At(x, size - 1 - y), *c = surface.At(x, size - 1 - y);
  for (int k = 0; k < 4; ++k) a[k] = Byte(colour[k]), b[k] = Byte(wholeColour[k]);
  c[0] = Byte(gloss), c[1] = Byte(glow), c[2] = c[3] = 0;
}

// Four samples to a texel. Fixed colours and the share of paint stay apart, or pale lines would appear between them.
void Atlas::Paint(const MeshBuilder& mesh, const std::vector<uint8_t>& zones,
                  const std::function<Finish(vec3 place, Zone zone)>& look) {
  std::vector<bool> before(spots.size());
  for (size_t i = 0; i < spots.size(); ++i) before[i] = spots[i].painted;
  for (size_t t = 0; t + 2 < mesh.indices.size(); t += 3) {
    const Vertex* v[3];
    vec2 p[3];
    for (size_t k = 0; k < 3; ++k) v[k] = &mesh.vertices[mesh.indices[t + k]], p[k] = v[k]->uv * float(size);
    const vec2 e1 = p[1] - p[0], e2 = p[2] - p[0];
    const float area = e1.x * e2.y - e2.x * e1.y;
    if (std::abs(area) < 1e-6f) continue;
    const Zone zone = Zone(zones[mesh.indices[t]]);
    const vec2 low = glm::min(p[0], glm::min(p[1], p[2])), high = glm::max(p[0], glm::max(p[1], p[2]));
    const float slack = std::min(0.5f, 1.5f / std::sqrt(std::abs(area)));
    for (int y = std::max(0, int(low.y) - 1); y <= std::min(size - 1, int(high.y) + 1); ++y)
      for (int x = std::max(0, int(low.x) - 1); x <= std::min(size - 1, int(high.x) + 1); ++x) {
        if (before[size_t(y * size + x)]) continue;
        vec4 colour(0), wholeColour(0);
        vec3 middle(0);
        vec2 shine(0);
        int hits = 0;
        for (const vec2 off : {vec2(0.25f, 0.25f), vec2(0.75f, 0.25f), vec2(0.25f, 0.75f), vec2(0.75f, 0.75f)}) {
          const vec2 q = vec2(x, y) + off - p[0];
          const float w1 = (q.x * e2.y - e2.x * q.y) / area, w2 = (e1.x * q.y - q.x * e1.y) / area, w0 = 1 - w1 - w2;
          if (std::min({w0, w1, w2}) < -slack) continue;
          const vec3 place = v[0]->position * w0 + v[1]->position * w1 + v[2]->position * w2;
          const Finish f = look(place, zone);
          const vec4 paint(0, 0, 0, f.colour.x), fixed(f.colour, 0);
          colour += f.coat == Coat::Paint ? paint : fixed;
          wholeColour += f.coat == Coat::Paint ? paint : f.coat == Coat::SecondTone ? vec4(0, 0, 0, 1) : fixed;
          twoTone |= f.coat == Coat::SecondTone;
          middle += place, shine += vec2(f.gloss, f.glow), ++hits;
        }
        if (!hits) continue;
        const float share = 1 / float(hits);
        Set(x, y, colour * share, wholeColour * share, shine.x * share, shine.y * share);
        At(x, y) = {middle * share, zone, true};
      }
  }
}

void Atlas::CopyTexel(int x, int y, int fromX, int fromY) {
  for (Picture* picture : {&skin, &whole, &surface})
    std::copy_n(picture->At(fromX, size - 1 - fromY), 4, picture->At(x, size - 1 - y));
  At(x, y) = At(fromX, fromY);
}

void Atlas::Spread() {
  std::vector<ivec4> copies;
  for (int y = 1; y < size - 1; ++y)
    for (int x = 1; x < size - 1; ++x) {
      if (At(x, y).painted) continue;
      for (const ivec2 d : {ivec2(-1, 0), ivec2(1, 0), ivec2(0, -1), ivec2(0, 1)})
        if (At(x + d.x, y + d.y).painted) {
          copies.push_back({x, y, x + d.x, y + d.y});
          break;
        }
    }
  for (const ivec4& c : copies) CopyTexel(c.x, c.y, c.z, c.w);
}

// For wheels that are not near.
void Atlas::PaintRim(int rim) {
  const int spokes[] = {5, 7, 6};
  for (int y = size - 125; y < size; ++y)
    for (int x = size - 110; x < size; ++x) {
      const vec2 p = (vec2(x, y) + 0.5f - rimCentre) / rimRadius;
      const float r = glm::length(p) / 0.74f, angle = std::atan2(p.x, p.y);
      const float off = std::abs(std::remainder(angle, 2 * pi / float(spokes[rim]))) * r;
      const bool spoke = rim == 0 ? std::abs(off - 0.15f * r) < 0.045f : off < 0.085f;
      const float grey = r > 1                   ? 0.095f
                         : r > 0.97f             ? 0.30f
                         : r > 0.90f             ? 0.62f
                         : r < 0.06f             ? 0.2f
                         : r < 0.17f             ? 0.58f
                         : spoke                 ? 0.66f
                         : r > 0.45f && r < 0.8f ? 0.15f
                                                 : 0.05f;
      const vec4 colour(grey * 0.98f, grey * 0.99f, grey, 0);
      Set(x, y, colour, colour, grey > 0.3f ? 0.55f : 0, 0);
    }
}

void Atlas::Complete(int rim) {
  for (int i = 0; i < 3; ++i) Spread();
  PaintRim(rim);
  const vec4 white(1, 1, 1, 0), paint(0, 0, 0, 1);
  for (int y = size - corner; y < size; ++y)
    for (int x = size - 3 * corner; x < size; ++x) {
      const auto look = Fittings::Look((size - 1 - x) / corner);
      Set(x, y, look == Fittings::Look::Painted ? paint : white, look == Fittings::Look::Fixed ? white : paint,
          look == Fittings::Look::Fixed ? 0 : 0.8f, 0);
    }
}

Picture Atlas::WithPattern(const Shape& body, Pattern pattern) const {
  Picture picture = surface;
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      const Spot& spot = At(x, y);
      uint8_t* texel = picture.At(x, size - 1 - y);
      if (!spot.painted || !whole.At(x, size - 1 - y)[3]) continue;
      const vec2 shares = pattern(body, spot.place, spot.zone);
      texel[2] = Byte(shares.x), texel[3] = Byte(shares.y);
    }
  return picture;
}
