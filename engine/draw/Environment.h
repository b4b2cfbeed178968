#pragma once
#include "engine/base/Members.h"

namespace engine {

// The lighting of a scene: content/environments/NAME.json. Colours are linear light. The sky texture
// (pictures/sky_NAME) is painted from the same values when the content is built.
struct Environment {
  std::string name = "day";
  vec3 toSun{-0.74f, 0.47f, 0.36f}, sunColour{1};
  vec3 ambientUp{1}, ambientSide{1}, ambientDown{1};  // on surfaces that face up, sideways and down
  vec3 hazeAway{1}, hazeSun{1};                       // colours of the haze away from the sun, and towards it
  float hazeStart = 140;                              // metres
  float hazeEnd = 5200;                               // metres
  float hazeMost = 0.8f;                              // the largest fraction of haze, reached at hazeEnd
  float exposure = 1;
  vec3 skyMiddle{0.5f}, skyTop{0.2f};
  vec3 street{0.13f, 0.14f, 0.19f};          // reflected by glass and paint below the horizon
  vec3 road{0.17f, 0.14f, 0.14f};            // reflected by car paint, even further down
  vec4 windows{0.85f, 0.85f, 0.85f, 0.05f};  // colour of lit windows, and the fraction that is lit
  float signs = 0.9f;                        // brightness of signs and lamps
  // Warm light above the streets. w: the square of the height in metres at which half of it is left.
  vec4 nightGlow{0, 0, 0, 1};
  float ground = 0;    // height of the streets in metres
  bool lamps = false;  // street lamps are on
  float glow = 0;      // strength of the glow around bright things
  // The texture of the walls, which paint and glass reflect; empty outdoors. Indoors, the sun maps aren't updated.
  std::string room;
  vec3 roomLow{0}, roomHigh{1};  // the box that the walls form
};
FIELDS(Environment, toSun, sunColour, ambientUp, ambientSide, ambientDown, hazeAway, hazeSun, hazeStart, hazeEnd,
       hazeMost, exposure, skyMiddle, skyTop, street, road, windows, signs, nightGlow, ground, lamps, glow, room,
       roomLow, roomHigh)

// Tone mapping from linear light to screen colours, with the same curve as in the shaders.
inline vec3 ToneMapped(vec3 light, float exposure) {
  light *= exposure;
  light = glm::max(glm::mix(vec3(glm::dot(light, vec3(0.30f, 0.59f, 0.11f))), light, 1.22f), vec3(0));
  light = (light * (2.40f * light + 0.05f)) / (light * (2.34f * light + 0.62f) + 0.145f);
  return glm::sqrt(glm::min(light, vec3(1)));
}

}  // namespace engine
