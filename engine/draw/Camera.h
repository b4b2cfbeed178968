#pragma once
#include "engine/draw/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {

// The view frustum of a camera.
struct Frustum {
  mat4 view{1};  // world to clip space
  vec3 eye{0};
  float clearDistance = 0;  // see Camera
  vec4 planes[6];

  Frustum() = default;
  Frustum(const mat4& view, vec3 eye);
  Frustum Mirrored(float height) const;  // reflected in a horizontal plane at this height
  bool Intersects(const Bounds& bounds) const;
  bool Faces(const Bounds& bounds) const;  // only checks left and right: lamps above the picture may be reflected in it
};

// Shows the world from its object, looking along the z axis. In the window, the camera with the lowest `depth` draws
// first. The others draw on top of its picture, even things that are further away.
class Camera : public Component {
 public:
  float fieldOfView = 60;                  // vertical, in degrees
  float nearest = 0.25f, farthest = 4500;  // distances of the clip planes, in metres
  float clearDistance = 0;  // metres within which thin obstacles such as posts aren't drawn, see Material::slight
  bool orthographic = false;
  float height = 10;  // of the picture in metres, if orthographic
  int depth = 0;
  uint32_t layers = ~0u;             // bit mask, see SceneObject::layer
  std::shared_ptr<Texture> picture;  // the texture to draw into; null = the window

  Frustum GetFrustum(float aspect) const;
  vec3 ToScreen(vec3 world) const;  // pixels from the lower left; z: metres ahead, negative behind the camera
  vec3 Ray(vec2 pixel) const;       // direction in the world for a pixel

  static Camera* Main();                  // the active camera with the lowest depth that draws to the window
  static std::vector<Camera*> ByDepth();  // all active cameras

  MEMBERS(Camera, Component, fieldOfView, nearest, farthest, orthographic, height, depth, layers)
};

}  // namespace engine
