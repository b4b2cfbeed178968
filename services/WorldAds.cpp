#include "services/WorldAds.h"

#include "engine/assets/MeshBuilder.h"
#include "engine/draw/MeshRenderer.h"
#include "services/Settings.h"

namespace services {
namespace {

using namespace engine;

constexpr const char* worldAdsService = "worldAds";
constexpr const char* posters[] = {"Ads/poster_bay", "Ads/poster_car", "Ads/poster_street"};

std::shared_ptr<Mesh> Sheet(ivec2 aspect) {
  constexpr uint8_t glow = 64;  // brightness at night, of 255
  MeshBuilder sheet;
  sheet.data[0] = glow;
  const vec3 right(-0.5f, 0, 0), up(0, 0.5f * float(aspect.y) / float(std::max(1, aspect.x)), 0);  // seen from +z
  sheet.Quad(-right - up, right - up, right + up, up - right, {0, 0, 1}, {0, 0}, {1, 0}, {1, 1}, {0, 1});
  MeshData data;
  AddPart(data, sheet, "sign");
  return std::make_shared<Mesh>(std::move(data));
}

SceneObject* Poster(ivec2 aspect) {
  static size_t next = 0;
  const auto material = std::make_shared<Material>(*Material::Load("sign"));
  material->texture = Texture::Load(posters[next++ % std::size(posters)]);
  SceneObject* poster = new SceneObject("Poster");
  MeshRenderer* sheet = poster->Add<MeshRenderer>();
  sheet->SetMesh(Sheet(aspect));
  sheet->materials = {material};
  return poster;
}

}  // namespace

void WorldAdLoader::Load() {
  Answers::Later(worldAdsService, [self = shared_from_this()](const std::string& failure) {
    if (!failure.empty()) return self->failed.Raise(failure);
    SceneObject* poster = Poster(self->aspect);
    poster->SetActive(false);
    self->loaded.Raise(poster);
    self->seen.Raise();
    self->paid.Raise(int64_t(Settings::Get<double>("ads.revenue") * 1'000'000), "USD");
  });
}

engine::Task<> WorldAds::Start() {
  return Answers::Give<std::monostate>("worldAds.start", [] { return std::monostate(); });
}

}  // namespace services
