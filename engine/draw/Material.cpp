#include "engine/draw/Material.h"

#include "engine/assets/Content.h"
#include "engine/assets/Shared.h"
#include "engine/base/Log.h"
#include "engine/draw/View.h"
#include "engine/draw/inside/Shader.h"

namespace engine {

std::shared_ptr<Material> Material::Load(std::string_view name) {
  static SharedAssets<Material> loaded;
  return loaded.Get(name, [](std::string_view file) {
    auto material = std::make_shared<Material>();
    material->path = file;
    const std::string path = fmt::format("materials/{}.json", file);
    FromText(Content::Need(path), path, *material);
    return material;
  });
}

const Shader& Material::GetShader(bool moves) const {
  return Shader::Named(shader, defines + View::PlaceDefine() + (moves ? " INSTANCED" : "") + (plain ? " PLAIN" : ""));
}

}  // namespace engine
