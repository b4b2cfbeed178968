#pragma once
#include "engine/assets/MeshBuilder.h"
#include "tools/Table.h"

enum class Hair { Short, Long, Bun, Cap, Veil };
enum class Thing { None, Suitcase, Flowers, Dog, Cello, Bag };

// The appearance of a person. content/people/passengers.json explains the fields.
struct Look {
  Rgb skin, hair, top, bottom, shoes;
  Hair style = Hair::Short;
  bool skirt = false;
  Thing thing = Thing::None;
  Rgb thingColour{0xffffff};
  float size = 1;
};
FIELDS(Look, skin, hair, top, bottom, shoes, style, skirt, thing, thingColour, size)

// The parts of a body. The origin of each part is the joint that turns it. Limbs hang down from there; head and trunk
// point up.
struct Body {
  engine::MeshBuilder trunk, head, upperArm, foreArm, thigh, shin;
  engine::MeshBuilder held;    // in the left hand
  engine::MeshBuilder beside;  // on the ground, beside the person
};

// The positions of the joints in metres, each relative to the joint above it. x is for the right side. person.glsl also
// contains the heights of the joints that bend, and content/clips/person.json that of the hips.
struct Joints {
  static constexpr engine::vec3 hips{0, 0.93f, 0}, neck{0, 0.56f, 0}, shoulder{0.205f, 0.47f, 0}, elbow{0, -0.27f, 0},
      hand{0, -0.27f, 0.01f}, hip{0.088f, -0.03f, 0}, knee{0, -0.43f, 0};
};

Body BuildBody(const Look& look);
