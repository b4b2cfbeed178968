#include "game/driving/player/cars/SkinDb.h"

#include "engine/assets/Resources.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace Skins {

namespace {

std::unique_ptr<SkinDb> ReadDatabase(const std::string& text) {
  auto read = std::make_unique<SkinDb>();
  FromText(text, "SkinsDatabase", *read);
  return read;
}

}  // namespace

SkinDb* SkinDb::Instance() {
  static std::unique_ptr<SkinDb> instance;
  if (instance) return instance.get();
  const TextAsset text =
      AssetManager::Available() ? AssetManager::Instance()->LoadSkinDb() : Resources::Text("Databases/SkinsDatabase");
  if (text) Guard("[SkinDb] Loading", [&] { instance = ReadDatabase(*text); });
  return instance.get();
}

void SkinDb::MergeRemoteSkins() {
  SkinDb* local = Instance();
  if (!local) return Log("[SkinDb] Local SkinsDatabase not available");
  const TextAsset text = AssetManager::Available() ? AssetManager::Instance()->LoadRemoteSkinDb() : TextAsset();
  if (!text) return Log("[SkinDb] No remote SkinsDatabase in bundle");
  try {
    local->Merge(std::move(*ReadDatabase(*text)));
  } catch (const std::exception& error) {
    LogError("[SkinDb] Error merging remote skins: {}", error.what());
  }
}

// Remote skins replace those with the same guid, and are listed first. Since a car's first skin is its default, remote
// data must begin with it.
void SkinDb::Merge(SkinDb remote) {
  std::map<int, CarSkin*> local;
  for (CarSkin& car : carSkins) local.emplace(car.carId, &car);
  std::vector<CarSkin> added;
  for (CarSkin& car : remote.carSkins) {
    const auto known = local.find(car.carId);
    if (known == local.end()) {
      Log("[SkinDb] Added new car skins entry: {} with {} skins", car.carName, car.skins.size());
      added.push_back(std::move(car));
      continue;
    }
    std::vector<SkinInfo>& skins = known->second->skins;
    std::set<std::string> notReplaced;  // guids; those of replaced skins are erased below
    for (const SkinInfo& skin : skins)
      if (!notReplaced.insert(skin.guid).second) throw std::runtime_error("the guid " + skin.guid + " occurs twice");
    std::vector<SkinInfo> merged = std::move(car.skins);
    size_t updated = 0;
    for (const SkinInfo& skin : merged) updated += notReplaced.erase(skin.guid);
    if (!merged.empty())
      Log("[SkinDb] Car {}: updated {}, added {} skins", car.carName, updated, merged.size() - updated);
    for (const SkinInfo& skin : skins)
      if (notReplaced.count(skin.guid)) merged.push_back(skin);
    replaced.push_back(std::exchange(skins, std::move(merged)));
  }
  for (CarSkin& car : added) carSkins.push_back(std::move(car));
  Log("[SkinDb] Merge complete. Total car skin entries: {}", carSkins.size());
}

const SkinInfo* SkinDb::GetSkinByGuid(std::string_view guid) const {
  if (guid.empty()) return nullptr;
  for (const CarSkin& car : carSkins)
    for (const SkinInfo& skin : car.skins)
      if (skin.guid == guid) return &skin;
  return nullptr;
}

std::span<const SkinInfo> SkinDb::GetSkinsForCar(int carId) const {
  for (const CarSkin& car : carSkins)
    if (car.carId == carId) return car.skins;
  return {};
}

std::span<const SkinInfo> SkinDb::GetSkinsForCar(std::string_view carName) const {
  for (const CarSkin& car : carSkins)
    if (car.carName == carName) return car.skins;
  return {};
}

int SkinDb::GetCarIdForSkin(const SkinInfo& skin) const {
  for (const CarSkin& car : carSkins)
    for (const SkinInfo& candidate : car.skins)
      if (candidate.guid == skin.guid) return car.carId;
  return -1;
}

bool SkinInfo::IsLocked(int currentLevel, int maxLevel) const {
  if (SkinDb::Instance()->IsSkinUnlocked(guid)) return false;
  return (RequiresMaxLevel() && currentLevel != maxLevel) || !unlockSettings.unlockedByDefault;
}

SkinDb::SkinPreview SkinDb::GeneratePreview(const SkinInfo& skin) {
  const SkinDisplayGradient& gradient = skin.displayGradient;
  if (gradient.colors.empty()) return {nullptr, skin.material ? skin.material->MainColour() : Colour()};
  if (skin.previewImageOverride) return {skin.previewImageOverride, Colour()};
  return {SkinDisplayGradient::CreateGradientTexture(100, gradient.colors, gradient.gradientType,
                                                     gradient.gradientOrientation),
          Colour()};
}

namespace {

float Blend(SkinDisplayGradientType type, float t) {
  switch (type) {
    case SkinDisplayGradientType::LINEAR:
      return t;
    case SkinDisplayGradientType::NEAREST_NEIGHBOR:
      return t < 0.5f ? 0 : 1;
    case SkinDisplayGradientType::CUBIC:
      break;
  }
  return glm::smoothstep(0.f, 1.f, t);
}

}  // namespace

std::shared_ptr<Texture> SkinDisplayGradient::CreateGradientTexture(int size, const std::vector<Colour>& colors,
                                                                    SkinDisplayGradientType type, vec2 orientation) {
  // Diagonal gradients are stretched, since a diagonal is longer than a side. For vertical ones, an angle of 0 gives
  // the same `reach` without dividing by 0.
  const float angle = orientation.x == 0 ? 0 : std::atan(orientation.y / orientation.x);
  const float reach = std::max(std::abs(std::sin(angle)), std::abs(std::cos(angle)));
  const vec2 step = glm::normalize(orientation) * reach * float(colors.size() - 1) / float(size);
  const int last = int(colors.size()) - 1;
  Picture picture(size, size);
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x) {
      Colour c = colors[0];
      if (last > 0) {
        const float t = step.x * float(x) + step.y * float(y);  // position in `colors`
        const int i = int(std::floor(t));
        const auto at = [&](int index) { return colors[std::clamp(index, 0, last)]; };
        c = Lerp(at(i), at(i + 1), Clamp01(Blend(type, t - float(i)))).WithAlpha(1);
      }
      uint8_t* pixel = picture.At(x, size - 1 - y);
      for (const float channel : {c.r, c.g, c.b, c.a}) *pixel++ = uint8_t(Clamp01(channel) * 255 + 0.5f);
    }
  return std::make_shared<Texture>(std::move(picture));
}

}  // namespace Skins
