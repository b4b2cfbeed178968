#pragma once
#include "engine/assets/MeshBuilder.h"

enum class Hair { Short, Long, Bun, Cap, Veil };
enum class Thing { None, Suitcase, Flowers, Dog, Cello, Bag };

// How somebody looks. Colours are sRGB.
struct Look {
  const char* name;
  uint32_t skin, hair, top, bottom, shoes;
  Hair style = Hair::Short;
  bool skirt = false;  // down to the knees; a long one for a veil
  Thing thing = Thing::None;
  uint32_t thingColour = 0xffffff;
  float size = 1;  // 1: 1.78 m
};

// Parts of a body, each around the joint that turns it and hanging down from there; the head and the trunk stand up.
struct Body {
  engine::MeshBuilder trunk, head, upperArm, foreArm, thigh, shin;
  engine::MeshBuilder held;    // in the left hand
  engine::MeshBuilder beside;  // on the ground
};

// Where the joints are, in metres; x for the right side. person.glsl has the heights of those that bend, too, and
// content/clips/person.json that of the hips.
struct Joints {
  static constexpr engine::vec3 hips{0, 0.93f, 0}, neck{0, 0.56f, 0}, shoulder{0.205f, 0.47f, 0}, elbow{0, -0.27f, 0},
      hand{0, -0.27f, 0.01f}, hip{0.088f, -0.03f, 0}, knee{0, -0.43f, 0};
};

Body BuildBody(const Look& look);
