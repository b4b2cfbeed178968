#include "engine/draw/Material.h"

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/assets/Shared.h"
#include "engine/base/Log.h"
#include "engine/draw/View.h"
#include "engine/draw/inside/Shader.h"

namespace engine {

std::shared_ptr<Material> Material::Load(std::string_view name) {
  static SharedAssets<Material> loaded;
  return loaded.Get(name, [](std::string_view path) {
    auto material = std::make_shared<Material>();
    material->path = path;
    const std::string file = Resources::FileOf(path, "material");
    FromText(Content::ReadOrThrow(file), file, *material);
    return material;
  });
}

const Shader& Material::GetShader(bool moves) const {
  return Shader::Named(shader, defines + View::IndoorDefine() + (moves ? " INSTANCED" : "") + (plain ? " PLAIN" : ""));
}

float Material::Glow() const { return Clamp01(0.4f * (std::max({colour.r, colour.g, colour.b}) - 1)); }

}  // namespace engine
