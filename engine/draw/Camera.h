#pragma once
#include "engine/draw/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// What a camera sees: six planes and its place.
struct Sight {
  mat4 view{1};  // world to picture
  vec3 eye{0};
  float clear = 0;  // see Camera
  vec4 planes[6];

  Sight() = default;
  Sight(const mat4& view, vec3 eye);
  Sight Mirrored(float height) const;  // as seen in a level mirror
  bool Sees(const Bounds& bounds) const;
  bool Faces(const Bounds& bounds) const;  // however high or far away it is
};

// Looks along its object's z. The camera with the lowest `depth` draws the world; what others see is drawn over it,
// however far away it is.
class Camera : public Component {
 public:
  float fieldOfView = 60;  // degrees, from top to bottom
  float nearest = 0.25f, farthest = 4500;
  float clear = 0;  // metres ahead, as far as trunks, posts and other slight things are not drawn
  bool orthographic = false;
  float height = 10;  // of the picture, when orthographic
  int depth = 0;
  uint32_t layers = ~0u;             // those it sees
  std::shared_ptr<Texture> picture;  // it draws into this one instead of the window

  Sight Look(float aspect) const;
  vec3 ToScreen(vec3 world) const;  // pixels from the lower left; z: metres ahead, negative behind
  vec3 Ray(vec2 pixel) const;       // direction into the world below a pixel

  static Camera* Main();                  // the active one with the lowest depth that draws to the window
  static std::vector<Camera*> ByDepth();  // active ones

  MEMBERS(Camera, Component, fieldOfView, nearest, farthest, orthographic, height, depth, layers)
};

}  // namespace engine
