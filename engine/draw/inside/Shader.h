#pragma once
#include <string_view>

#include "engine/base/Math.h"

namespace engine {

// A program from content/shaders/NAME.glsl: parts "#vertex" and "#fragment"; "#include other" puts another file's parts
// first. common.glsl comes before every one of them.
class Shader {
 public:
  // `defines` lists words separated by blanks. Compiled once; throws with the compiler's message.
  static Shader& Named(std::string_view name, std::string_view defines = {});

  void Use() const;
  // Of the shader in use. A name that it does not know, or does not need with its defines, is passed over.
  void Set(const char* uniform, const mat4& value) const;
  void Set(const char* uniform, vec4 value) const;
  void Set(const char* uniform, vec2 value) const;

  unsigned program = 0;

 private:
  int Place(const char* uniform) const;
};

// Textures have fixed places, so that they stay bound from one shader to the next. Shaders call them tMain, tDetail, …
enum class TextureUnit { Main, Detail, Sky, Shadow, Page, Noise, Above, Ground, Count };

}  // namespace engine
