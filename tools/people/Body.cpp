#include "tools/people/Body.h"

using namespace engine;

namespace {

constexpr uint32_t eyes = 0x1b1410, white = 0xfdfbf4;

// One cross-section of a shape that is built ring by ring: an ellipse.
struct Ring {
  float y;
  vec2 half;        // half the width and half the depth
  float z = 0;      // forward
  int colour = -1;  // from here on; −1 = that of the last ring
};

// Builds a round surface through the rings, from one end to the other. Both ends are open, so begin and end with a tiny
// ring to close them.
void Loft(MeshBuilder& m, const std::vector<Ring>& rings, int sides = 10) {
  const auto point = [&](const Ring& ring, int i) {
    const float angle = 2 * pi * float(i) / float(sides);
    return vec3(std::cos(angle) * ring.half.x, ring.y, ring.z + std::sin(angle) * ring.half.y);
  };
  // Roughly the direction in which the surface faces between two rings. Where a ring is more than 1/8 m narrower than
  // the last, it faces along the body, like a lid.
  const float upwards = rings.back().y > rings.front().y ? 1 : -1;
  const auto facing = [&](const Ring& from, const Ring& to, float i) {
    const float angle = 2 * pi * i / float(sides), narrowing = from.half.x - to.half.x;
    return vec3(std::cos(angle), 8 * upwards * narrowing, std::sin(angle));
  };
  for (size_t r = 0; r + 1 < rings.size(); ++r) {
    if (rings[r].colour >= 0) m.colour = HexColour(uint32_t(rings[r].colour));
    const Ring& widest = rings[r].half.x > rings[r + 1].half.x ? rings[r] : rings[r + 1];
    const auto add = [&](size_t ring, int i) {  // with a normal that is smooth across both neighbouring rings
      const Ring &before = rings[ring ? ring - 1 : 0], &after = rings[std::min(ring + 1, rings.size() - 1)];
      const vec3 out = facing(before, after, float(i));
      vec3 n = glm::cross(point(after, i) - point(before, i), point(widest, i + 1) - point(widest, i - 1));
      if (glm::dot(n, n) < 1e-14f) n = out;
      m.Add(point(rings[ring], i), glm::normalize(glm::dot(n, out) < 0 ? -n : n));
    };
    for (int i = 0; i <= sides; ++i) {
      add(r, i);
      add(r + 1, i);
      if (i == 0) continue;
      const uint32_t q = uint32_t(m.vertices.size()) - 4;
      const vec3 outward = mat3(m.place) * facing(rings[r], rings[r + 1], float(i) - 0.5f);
      m.JoinFacing(q, q + 1, q + 2, outward);
      m.JoinFacing(q + 2, q + 1, q + 3, outward);
    }
  }
}

void BuildTrunk(MeshBuilder& m, const Look& look) {
  const int top = int(look.top), bottom = int(look.skirt ? look.top : look.bottom);
  Loft(m,
       {{-0.13f, {0.02f, 0.02f}, 0, bottom},
        {-0.11f, {0.13f, 0.10f}},
        {-0.03f, {0.172f, 0.122f}},
        {0.05f, {0.168f, 0.118f}},
        {0.05f, {0.170f, 0.120f}, 0, top},
        {0.17f, {0.152f, 0.108f}},
        {0.34f, {0.182f, 0.124f}, 0.008f},
        {0.44f, {0.188f, 0.112f}},
        {0.50f, {0.150f, 0.092f}},
        {0.535f, {0.075f, 0.066f}},
        {0.535f, {0.056f, 0.056f}, 0, int(look.skin)},
        {0.62f, {0.052f, 0.054f}, 0.008f},
        {0.63f, {0.01f, 0.01f}, 0.008f}},
       12);
  if (look.skirt) {
    const float hem = look.style == Hair::Veil ? -0.88f : -0.46f;
    Loft(m,
         {{hem, {0.01f, 0.01f}, 0, int(look.bottom)},
          {hem, {look.style == Hair::Veil ? 0.36f : 0.25f, look.style == Hair::Veil ? 0.34f : 0.22f}},
          {hem * 0.5f, {0.225f, 0.19f}},
          {0.02f, {0.178f, 0.128f}},
          {0.06f, {0.165f, 0.118f}}},
         14);
  }
  if (look.style == Hair::Veil) return;
  // An open collar, and a light shirt below it.
  m.colour = HexColour(white);
  m.Triangle({-0.045f, 0.505f, 0.088f}, {0.045f, 0.505f, 0.088f}, {0, 0.36f, 0.138f}, {0, 0.2f, 1});
}

void BuildHead(MeshBuilder& m, const Look& look) {
  const int skin = int(look.skin), hair = int(look.hair);
  constexpr float middle = 0.155f;   // metres from the neck to the middle of the head
  constexpr float forward = 0.015f;  // metres
  Loft(m,
       {{0.03f, {0.02f, 0.02f}, forward + 0.02f, skin},
        {0.045f, {0.052f, 0.062f}, forward + 0.012f},
        {0.09f, {0.078f, 0.088f}, forward},
        {middle, {0.092f, 0.104f}, forward},
        {0.21f, {0.088f, 0.100f}, forward},
        {0.255f, {0.062f, 0.072f}, forward},
        {0.278f, {0.01f, 0.01f}, forward}},
       12);
  for (const float side : {-1.f, 1.f}) {
    m.colour = HexColour(look.skin) * 0.94f;
    m.Tube({side * 0.088f, middle - 0.01f, 0.005f}, {side * 0.106f, middle, 0}, 0.022f, 0.016f, 6, true);
    const vec3 eye(side * 0.036f, middle + 0.012f, forward + 0.098f);
    m.colour = HexColour(eyes);
    m.Quad(eye + vec3(-0.011f, -0.014f, 0), eye + vec3(0.011f, -0.014f, 0), eye + vec3(0.011f, 0.014f, -0.003f),
           eye + vec3(-0.011f, 0.014f, -0.003f), {0, 0, 1});
    m.colour = HexColour(look.hair) * 0.8f;
    m.Quad(eye + vec3(-0.018f, 0.026f, 0), eye + vec3(0.018f, 0.026f, 0), eye + vec3(0.018f, 0.034f, -0.004f),
           eye + vec3(-0.018f, 0.034f, -0.004f), {0, 0, 1});
  }
  m.colour = HexColour(look.skin) * 0.93f;
  m.Triangle({-0.014f, middle - 0.03f, forward + 0.098f}, {0.014f, middle - 0.03f, forward + 0.098f},
             {0, middle - 0.026f, forward + 0.124f}, {0, -1, 0.3f});
  for (const float side : {-1.f, 1.f})
    m.Triangle({side * 0.014f, middle - 0.03f, forward + 0.098f}, {0, middle + 0.014f, forward + 0.102f},
               {0, middle - 0.026f, forward + 0.124f}, {side, 0, 0.6f});
  m.colour = HexColour(0xb0574a);
  m.Quad({-0.022f, 0.088f, forward + 0.089f}, {0.022f, 0.088f, forward + 0.089f}, {0.017f, 0.098f, forward + 0.096f},
         {-0.017f, 0.098f, forward + 0.096f}, {0, 0, 1});

  // The hair starts further back than the face, and hangs down behind it.
  const float back = -0.018f;
  if (look.style == Hair::Cap) {
    Loft(m, {{0.19f, {0.100f, 0.112f}, 0.006f, hair},
             {0.24f, {0.096f, 0.104f}, 0.004f},
             {0.285f, {0.06f, 0.066f}},
             {0.298f, {0.01f, 0.01f}}});
    m.colour = HexColour(look.hair) * 0.85f;
    m.TurnedBox({0, 0.197f, 0.145f}, {0.074f, 0, 0}, {0, 0.006f, 0}, {0, -0.012f, 0.06f}, true);
    return;
  }
  Loft(m, {{0.195f, {0.103f, 0.098f}, back, hair},
           {0.225f, {0.100f, 0.108f}, back + 0.006f},
           {0.265f, {0.080f, 0.090f}, back + 0.012f},
           {0.298f, {0.01f, 0.01f}, back + 0.014f}});
  const bool veil = look.style == Hair::Veil;
  float lowerEnd = look.style == Hair::Long ? -0.08f : 0.09f;
  if (veil) lowerEnd = -0.5f;
  const float halfWidth = veil ? 0.20f : 0.102f;
  const int hangingColour = veil ? int(white) : hair;
  Loft(m, {{lowerEnd, {0.01f, 0.01f}, -0.07f, hangingColour},
           {lowerEnd, {halfWidth, 0.03f}, veil ? -0.15f : -0.068f},
           {0.10f, {0.100f, 0.058f}, -0.052f},
           {0.20f, {0.104f, 0.080f}, -0.036f},
           {0.25f, {0.086f, 0.070f}, -0.026f},
           {0.28f, {0.01f, 0.01f}, -0.02f}});
  if (look.style == Hair::Bun)
    Loft(m,
         {{0.24f, {0.01f, 0.01f}, -0.11f, hair},
          {0.255f, {0.042f, 0.042f}, -0.11f},
          {0.29f, {0.05f, 0.05f}, -0.11f},
          {0.325f, {0.036f, 0.036f}, -0.11f},
          {0.338f, {0.01f, 0.01f}, -0.11f}},
         8);
}

void BuildLimbs(Body& body, const Look& look) {
  const int skin = int(look.skin), top = int(look.top), bottom = int(look.bottom), shoes = int(look.shoes);
  const bool bare = look.skirt;
  Loft(body.upperArm,
       {{0.045f, {0.01f, 0.01f}, 0, top},
        {0.03f, {0.045f, 0.048f}},
        {-0.03f, {0.058f, 0.060f}},
        {-0.16f, {0.048f, 0.050f}},
        {-0.285f, {0.041f, 0.043f}},
        {-0.30f, {0.01f, 0.01f}}},
       8);
  Loft(body.foreArm,
       {{0.03f, {0.01f, 0.01f}, 0, bare ? skin : top},
        {0.01f, {0.041f, 0.043f}},
        {-0.10f, {0.040f, 0.042f}},
        {-0.215f, {0.033f, 0.034f}},
        {-0.216f, {0.026f, 0.030f}, 0, skin},
        {-0.25f, {0.026f, 0.038f}, 0.004f},
        {-0.30f, {0.024f, 0.036f}, 0.010f},
        {-0.335f, {0.016f, 0.024f}, 0.014f},
        {-0.345f, {0.005f, 0.005f}, 0.014f}},
       8);
  const int leg = bare ? skin : bottom;
  Loft(body.thigh,
       {{0.04f, {0.01f, 0.01f}, 0, leg},
        {0.01f, {0.082f, 0.094f}},
        {-0.12f, {0.084f, 0.092f}},
        {-0.32f, {0.064f, 0.070f}},
        {-0.45f, {0.055f, 0.060f}},
        {-0.47f, {0.01f, 0.01f}}},
       8);
  Loft(body.shin,
       {{0.03f, {0.01f, 0.01f}, 0, leg},
        {0.01f, {0.055f, 0.060f}},
        {-0.12f, {0.056f, 0.064f}, -0.008f},
        {-0.34f, {0.044f, 0.048f}},
        {-0.425f, {0.046f, 0.054f}},
        {-0.43f, {0.01f, 0.01f}}},
       8);
  MeshBuilder& shoe = body.shin;
  Loft(shoe,
       {{-0.50f, {0.01f, 0.01f}, 0.045f, shoes},
        {-0.50f, {0.047f, 0.130f}, 0.045f},
        {-0.47f, {0.048f, 0.128f}, 0.043f},
        {-0.43f, {0.042f, 0.075f}, 0.008f},
        {-0.40f, {0.038f, 0.045f}, 0},
        {-0.40f, {0.01f, 0.01f}, 0}},
       10);
}

void BuildDog(MeshBuilder& m, uint32_t colour) {
  constexpr vec3 at(-0.62f, 0, 0.12f);
  const int fur = int(colour);
  // The trunk is horizontal: y points forward.
  m.place = glm::translate(mat4(1), at) * mat4(1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0.36f, 0, 1);
  Loft(m,
       {{-0.26f, {0.02f, 0.02f}, 0, fur},
        {-0.24f, {0.085f, 0.095f}},
        {-0.05f, {0.095f, 0.105f}},
        {0.16f, {0.105f, 0.125f}},
        {0.24f, {0.07f, 0.085f}},
        {0.26f, {0.02f, 0.02f}}},
       10);
  m.place = glm::translate(mat4(1), at);
  m.colour = HexColour(colour);
  for (const float x : {-0.06f, 0.06f})
    for (const float z : {-0.18f, 0.17f}) m.Tube({x, 0.32f, z}, {x, 0, z + 0.01f}, 0.038f, 0.026f, 6, true);
  m.Tube({0, 0.40f, 0.20f}, {0, 0.56f, 0.30f}, 0.070f, 0.056f, 8);
  Loft(m,
       {{0.51f, {0.01f, 0.01f}, 0.32f, fur},
        {0.53f, {0.060f, 0.075f}, 0.33f},
        {0.59f, {0.068f, 0.082f}, 0.33f},
        {0.65f, {0.05f, 0.06f}, 0.32f},
        {0.66f, {0.01f, 0.01f}, 0.32f}},
       8);
  m.Tube({0, 0.56f, 0.38f}, {0, 0.545f, 0.49f}, 0.042f, 0.032f, 8, true);
  m.Tube({0, 0.42f, -0.24f}, {0, 0.62f, -0.36f}, 0.026f, 0.012f, 6, true);
  m.colour = HexColour(0x3a2a20);
  m.Box({-0.016f, 0.552f, 0.485f}, {0.016f, 0.576f, 0.505f}, true);
  for (const float side : {-1.f, 1.f}) {
    m.TurnedBox({side * 0.068f, 0.58f, 0.30f}, {0.010f, 0, 0}, {side * -0.012f, 0.06f, 0}, {0, 0, 0.032f}, true);
    m.Box({side * 0.030f - 0.010f, 0.600f, 0.395f}, {side * 0.030f + 0.010f, 0.620f, 0.410f}, true);
  }
  m.colour = HexColour(0xe8404a);
  m.Tube({0, 0.475f, 0.245f}, {0, 0.495f, 0.258f}, 0.076f, 0.074f, 8);
  m.Tube({0.02f, 0.50f, 0.26f}, {0.34f, 0.74f, -0.10f}, 0.007f, 0.007f, 4);  // the lead, up to the hand
  m.place = mat4(1);
}

// A box with these half sizes.
void Block(MeshBuilder& m, vec3 middle, vec3 half) {
  m.TurnedBox(middle, {half.x, 0, 0}, {0, half.y, 0}, {0, 0, half.z}, true);
}

// All measures of the things are metres. They hang from the hand or lie in it.
constexpr vec3 hand = Joints::hand;

void BuildSuitcase(MeshBuilder& m, vec3 colour) {
  constexpr vec3 halfCase(0.075f, 0.17f, 0.25f), halfStrap(0.080f, 0.175f, 0.018f);
  constexpr vec3 halfHandle(0.012f, 0.012f, 0.07f), halfPost(0.012f, 0.04f, 0.010f);
  constexpr float caseBelowHand = 0.30f, handleBelowHand = 0.07f, postsBelowHand = 0.10f;
  constexpr float strapAside = 0.13f, postAside = 0.07f;  // from the middle to each end
  m.colour = colour;
  Block(m, hand - vec3(0, caseBelowHand, 0), halfCase);
  m.colour = colour * 0.7f;
  for (const float end : {-1.f, 1.f}) Block(m, hand + vec3(0, -caseBelowHand, end * strapAside), halfStrap);
  m.colour = HexColour(0x2d343f);
  Block(m, hand - vec3(0, handleBelowHand, 0), halfHandle);
  for (const float end : {-1.f, 1.f}) Block(m, hand + vec3(0, -postsBelowHand, end * postAside), halfPost);
}

void BuildBag(MeshBuilder& m, uint32_t colour) {
  constexpr float bottom = hand.y - 0.40f, belly = hand.y - 0.28f, opening = hand.y - 0.16f;
  constexpr float handleRadius = 0.008f;
  Loft(m,
       {{bottom, {0.01f, 0.01f}, 0, int(colour)},
        {bottom, {0.07f, 0.17f}},
        {belly, {0.08f, 0.18f}},
        {opening, {0.045f, 0.14f}},
        {hand.y - 0.15f, {0.01f, 0.01f}}},
       10);
  m.colour = HexColour(colour) * 0.7f;
  for (const float end : {-1.f, 1.f})
    m.Tube({0, opening, end * 0.10f}, {0, hand.y, end * 0.01f}, handleRadius, handleRadius, 4);
}

void BuildFlowers(MeshBuilder& m) {
  constexpr vec3 stalksEnd(0, -0.10f, -0.10f), stalksTop(0, 0.03f, 0.20f);  // from the hand
  constexpr float stalksRadius = 0.016f, wrapRadius = 0.060f;
  m.colour = HexColour(0x3f7d4e);
  m.Tube(hand + stalksEnd, hand + stalksTop, stalksRadius, wrapRadius, 7);

  // Six blossoms around the last one
  constexpr uint32_t petals[] = {0xff6bb8, 0xfdfbf4, 0xffc24d, 0xf5a9bb, 0xe8404a, 0xfdfbf4, 0xff6bb8};
  constexpr float above = 0.04f, ahead = 0.235f;           // from the hand to the middle blossom
  constexpr float ringRadius = 0.062f, ringHeight = 0.8f;  // `ringHeight` is a fraction of its width
  for (int i = 0; i < 7; ++i) {
    const float angle = 2 * pi * float(i) / 6, away = i == 6 ? 0 : ringRadius;
    const vec3 at = hand + vec3(std::cos(angle) * away, above + std::sin(angle) * away * ringHeight, ahead);
    m.place = glm::translate(mat4(1), at);
    Loft(m,
         {{-0.034f, {0.005f, 0.005f}, 0, int(petals[i])},
          {-0.018f, {0.036f, 0.036f}},
          {0.014f, {0.040f, 0.040f}},
          {0.036f, {0.006f, 0.006f}}},
         6);
    m.place = mat4(1);
  }
}

// In its case, on the back.
void BuildCello(MeshBuilder& trunk, uint32_t colour) {
  constexpr vec3 foot(0.02f, -0.36f, -0.27f);
  trunk.place = glm::translate(mat4(1), foot);
  Loft(trunk,
       {{0, {0.01f, 0.01f}, 0, int(colour)},
        {0.01f, {0.16f, 0.09f}},
        {0.14f, {0.225f, 0.115f}},
        {0.36f, {0.165f, 0.105f}},
        {0.56f, {0.190f, 0.110f}},
        {0.68f, {0.12f, 0.09f}},
        {0.78f, {0.065f, 0.065f}},
        {1.16f, {0.058f, 0.058f}},
        {1.22f, {0.01f, 0.01f}}},
       12);
  trunk.place = mat4(1);
  constexpr vec3 strap(0.115f, 0.30f, 0.128f);  // the middle of the right one, on the chest
  constexpr float halfWidth = 0.016f, halfLength = 0.16f, halfDepth = 0.006f;
  constexpr float slope = -0.012f;  // how far its upper end is behind the middle
  trunk.colour = HexColour(colour) * 0.55f;
  for (const float side : {-1.f, 1.f})
    trunk.TurnedBox({side * strap.x, strap.y, strap.z}, {halfWidth, 0, 0}, {0, halfLength, slope}, {0, 0, halfDepth},
                    true);
}

void BuildThing(Body& body, const Look& look) {
  switch (look.thing) {
    case Thing::Suitcase:
      return BuildSuitcase(body.held, HexColour(look.thingColour));
    case Thing::Bag:
      return BuildBag(body.held, look.thingColour);
    case Thing::Flowers:
      return BuildFlowers(body.held);
    case Thing::Cello:
      return BuildCello(body.trunk, look.thingColour);
    case Thing::Dog:
      return BuildDog(body.beside, look.thingColour);
    case Thing::None:
      return;
  }
}

}  // namespace

Body BuildBody(const Look& look) {
  Body body;
  BuildTrunk(body.trunk, look);
  BuildHead(body.head, look);
  BuildLimbs(body, look);
  BuildThing(body, look);
  return body;
}
