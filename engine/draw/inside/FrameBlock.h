#pragma once
#include "engine/draw/Camera.h"
#include "engine/draw/Environment.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/inside/Shader.h"
#include "engine/draw/inside/Target.h"

// Shared by the files that draw the world.
namespace engine {

// Uploads the uniform block that all shaders share, see content/shaders/common.glsl. `right`, `up`: of the camera.
void SendFrame(const Environment& environment, const Frustum& frustum, vec3 right, vec3 up);
void SendFrameLight(const Environment& environment);  // keeps the current camera

void BindTarget(TextureUnit unit, const Target& target);
void BindNoise();
void BindShadow(const Target& depths);  // with filtered depth comparison
void BindEmptyVertexArray();            // for shaders that generate their own vertices
void DrawSprites(const std::vector<DrawInstance>& sprites);

// Parts without triangles, and lamps, which are only light, aren't drawn as meshes and cast no shadows.
inline bool IsDrawn(const MeshPart& part) { return part.count && part.material != "lamp"; }

// Lamps are triangles without an area, in mesh parts with the material "lamp". Each corner contains the position, the
// square root of the colour, and in `uv` the size of the visible light and the radius of the light on the ground.
constexpr float smallLampsUntil = 420;  // metres up to which the lamps of cars and streets are drawn
// Visits the lamps that `viewer` may see. If it is null, visits all static lamps, which are always on.
void EachLamp(const std::function<void(const Vertex&)>& visit, const Frustum* viewer = nullptr);
vec4 LampColour(const Vertex& lamp, float alpha);  // as linear light; the shader decides what `alpha` means

}  // namespace engine
