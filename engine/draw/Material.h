#pragma once
#include "engine/base/Members.h"
#include "engine/draw/Texture.h"

namespace engine {

class Shader;

// Mirror is for horizontal floors that reflect the scene; alpha is the strength of the reflection.
enum class Blend { None, Alpha, Add, Multiply, Mirror };

// How a surface is drawn: content/materials/NAME.json. Materials are shared by name: copy one to change it for a single
// object.
class Material {
 public:
  std::string path;
  std::string shader = "solid";
  std::string defines;  // for the shader, separated by spaces
  int order = 50;       // lower is drawn first
  Blend blend = Blend::None;
  bool twoSided = false;
  bool ground = false;  // lit by the ground lightmap, see SunMap
  bool wet = false;     // reflects lamps
  bool slight = false;  // a thin obstacle such as a post: not drawn close to the camera, see Camera::clearDistance
  bool casts = true;    // casts shadows
  float farthest = INFINITY;  // metres from the camera up to which it is drawn
  bool plain = false;         // defines PLAIN, for which some shaders have a simpler variant
  std::shared_ptr<Texture> texture, detail;
  // Only for the shader "plain"; code can change them at any time. Colours above 1 glow.
  Colour colour{1, 1, 1, 1};
  float smoothness = 0;  // 0 to 1

  static std::shared_ptr<Material> Load(std::string_view name);  // throws if it doesn't exist
  const Shader& GetShader(bool moves) const;  // the variant for moving or static objects in the current environment
  float Glow() const;                         // how strongly it glows, from 0 to 1; only colours above 1 do
};
FIELDS(Material, shader, defines, order, blend, twoSided, ground, wet, slight, casts, farthest, texture, detail, colour,
       smoothness)

}  // namespace engine
