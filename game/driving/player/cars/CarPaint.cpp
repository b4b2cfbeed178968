#include "game/driving/player/cars/CarPaint.h"

#include "engine/assets/Content.h"

namespace {

std::map<std::string, std::shared_ptr<CarPaint>, std::less<>> ReadPaints() {
  std::map<std::string, std::shared_ptr<CarPaint>, std::less<>> paints;
  std::vector<CarPaint> read;
  FromText(Content::ReadOrThrow("cars/paints.json"), "paints.json", read);
  for (CarPaint& paint : read) paints.emplace(paint.path, std::make_shared<CarPaint>(paint));
  return paints;
}

}  // namespace

std::shared_ptr<CarPaint> CarPaint::Load(std::string_view path) {
  static const auto paints = ReadPaints();
  const auto found = paints.find(path);
  if (found == paints.end()) throw std::runtime_error(fmt::format("no paint is called {}", path));
  return found->second;
}

void CarPaint::Cover(MeshRenderer& body) const {
  const std::string variant = driver.empty() ? pattern : pattern + "_" + driver;
  for (MeshLevel& level : body.levels) {
    if (!level.mesh) continue;
    const std::string& baseMaterial = level.mesh->Parts().front().material;
    level.material = variant.empty() ? nullptr : Material::Load(baseMaterial + "_" + variant);
  }
  const Colour main = MainColour();
  // Squaring converts the colour to linear space. The shader does this itself for the packed colours.
  body.values0 = {main.r * main.r, main.g * main.g, main.b * main.b, body.values0.w};
  const auto packed = [&](size_t i) { return i < colours.size() ? PackColour(colours[i]) : 0; };
  body.values1 = {body.values1.x, float(finish), packed(1), packed(2)};
}
