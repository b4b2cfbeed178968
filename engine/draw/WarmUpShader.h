#pragma once

namespace engine {

class Material;

// Warms up the shader of a material, for moving or static objects, by drawing it once off-screen. Graphics drivers only
// finish compiling a shader when it first draws, which would make the game stutter.
void WarmUpShader(const Material& material, bool moves);

}  // namespace engine
