#pragma once
#include "engine/base/Members.h"
#include "engine/draw/Texture.h"

namespace engine {

class Shader;

// Mirror: a level floor that shows the scene upside down below it; its alpha says how strongly.
enum class Blend { None, Alpha, Add, Multiply, Mirror };

// How a surface is drawn: content/materials/NAME.json. Shared by all that name it; copy it to change only one.
class Material {
 public:
  std::string path;
  std::string shader = "solid";
  std::string defines;
  int order = 50;  // lower first
  Blend blend = Blend::None;
  bool twoSided = false;
  bool ground = false;        // lit by the ground's light page
  bool wet = false;           // mirrors lamps
  bool slight = false;        // hides nothing that matters: not drawn right before the camera, see Camera::clear
  bool casts = true;          // throws a shadow
  float farthest = INFINITY;  // metres from the camera
  bool plain = false;         // drawn with less detail, where its shader knows a plain form
  std::shared_ptr<Texture> texture, detail;
  // For the shader "plain", which code may change at any time. A part of the colour may be above 1: that glows.
  Colour colour{1, 1, 1, 1};
  float smoothness = 0;  // 0 to 1

  static std::shared_ptr<Material> Load(std::string_view name);  // throws when it does not exist
  // Its shader in the present surroundings, for what moves or for what stands still.
  const Shader& GetShader(bool moves) const;
  float Glow() const;  // 0 to 1, by its colour
};
FIELDS(Material, shader, defines, order, blend, twoSided, ground, wet, slight, casts, farthest, texture, detail, colour,
       smoothness)

}  // namespace engine
