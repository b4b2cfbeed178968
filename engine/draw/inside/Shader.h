#pragma once
#include <string_view>

#include "engine/base/Math.h"

namespace engine {

// A shader program from content/shaders/NAME.glsl. The sections of the file begin with "#vertex" and "#fragment";
// "#include other" inserts those of another file. All shaders begin with common.glsl.
class Shader {
 public:
  // `defines` are separated by spaces. Each combination is compiled once; throws with the compiler's message.
  static Shader& Named(std::string_view name, std::string_view defines = {});

  void Use() const;
  // For the shader in use. Uniforms that this variant doesn't have are ignored.
  void Set(const char* uniform, const mat4& value) const;
  void Set(const char* uniform, vec4 value) const;
  void Set(const char* uniform, vec2 value) const;

  unsigned program = 0;

 private:
  int Place(const char* uniform) const;  // its location; −1 = none
};

// All shaders use the same texture units, so that textures stay bound when the shader changes. The sampler of Main is
// called tMain, and so on. Shadow, Page, Above and Ground are for the textures of a SunMap.
enum class TextureUnit { Main, Detail, Sky, Shadow, Page, Noise, Above, Ground, Count };

}  // namespace engine
