#pragma once
#include "engine/draw/Camera.h"
#include "engine/draw/Environment.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/inside/Shader.h"
#include "engine/draw/inside/Target.h"

// What the files that draw the world share among themselves.
namespace engine {

// The uniform block that all shaders read (content/shaders/common.glsl).
void SendFrame(const Environment& environment, const Sight& sight, vec3 right, vec3 up);
void SendFrameLight(const Environment& environment);  // keeps the camera

void BindTarget(TextureUnit unit, const Target& target);
void BindNoise();
void BindShadow(const Target& depths);  // for comparing depths, with smooth edges
void BindNothing();                     // for triangles that a shader makes up itself
void DrawSprites(const std::vector<DrawInstance>& sprites);

// What has no triangles, and lamps, which are only light, is not drawn as a mesh and casts no shadow.
inline bool IsDrawn(const MeshPart& part) { return part.count && part.material != "lamp"; }

// Lamps are triangles without extent in mesh parts with the material "lamp". Their vertex holds the place, the square
// root of the colour, and as uv the size of the light seen and the radius of the pool on the ground. Without a sight
// only lamps that always shine at the same place are visited.
constexpr float smallLampsUntil = 420;  // metres from the camera: cars' lamps, and those along the streets
void EachLamp(const std::function<void(const Vertex&)>& visit, const Sight* ahead = nullptr);
vec4 LampColour(const Vertex& lamp, float fourth);

}  // namespace engine
