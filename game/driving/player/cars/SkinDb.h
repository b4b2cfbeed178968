#pragma once
#include <deque>

#include "game/driving/player/cars/CarData.h"
#include "game/driving/player/cars/CarPaint.h"

namespace Skins {

enum class SkinDisplayGradientType { NEAREST_NEIGHBOR, LINEAR, CUBIC };

// How the swatch of a skin is drawn. Without colours it shows the paint itself.
struct SkinDisplayGradient {
  std::vector<Colour> colors;
  SkinDisplayGradientType gradientType = SkinDisplayGradientType::NEAREST_NEIGHBOR;
  vec2 gradientOrientation{1, 0};  // the direction of the colours; with a part below 0 some are missing

  static std::shared_ptr<Texture> CreateGradientTexture(int texSize, const std::vector<Colour>& colors,
                                                        SkinDisplayGradientType type, vec2 orientation);
};
FIELDS(SkinDisplayGradient, colors, gradientType, gradientOrientation)

struct SkinUnlockSettings {
  bool unlockedByDefault = true;
  bool isPurchasable = false;     // for sale, but only while it is locked
  bool requiresMaxLevel = false;  // locked until the car has all its stars; those of mods count
};
FIELDS(SkinUnlockSettings, unlockedByDefault, isPurchasable, requiresMaxLevel)

// One skin of one car. Its guid stands for it everywhere: in what the player owns, in rewards and online.
struct SkinInfo {
  std::string name;
  Quality quality = Quality::Common;
  std::shared_ptr<CarPaint> material;
  SkinUnlockSettings unlockSettings;
  SkinDisplayGradient displayGradient;
  std::shared_ptr<Texture> previewImageOverride;  // in place of the gradient; not shown if that has no colours
  std::string guid;

  bool RequiresMaxLevel() const { return unlockSettings.requiresMaxLevel; }
  bool IsLocked(int currentLevel, int maxLevel) const;
};
FIELDS(SkinInfo, name, quality, material, unlockSettings, displayGradient, previewImageOverride, guid)

// The skins that exist, car by car; a car's first one is its default. What the player owns and has chosen is kept in
// the player's record.
class SkinDb {
 public:
  struct CarSkin {
    std::string carName;
    int carId = -1;
    std::vector<SkinInfo> skins;
  };
  struct SkinPreview {  // a swatch; it lives as long as somebody holds it
    std::shared_ptr<Texture> Sprite;
    Colour Color;  // where there is no picture
  };

  std::vector<CarSkin> carSkins;
  static inline Event<int, std::string> OnSelectedSkinChanged;  // car id, guid

  static SkinDb* Instance();  // none when it cannot be read; tried again next time
  static void MergeRemoteSkins();
  void Merge(SkinDb remote);

  // Records stay good for the whole run, also after a merge has replaced them.
  const SkinInfo* GetSkinByGuid(std::string_view guid) const;
  std::span<const SkinInfo> GetSkinsForCar(int carId) const;
  std::span<const SkinInfo> GetSkinsForCar(std::string_view carName) const;
  int GetCarIdForSkin(const SkinInfo& skin) const;  // −1 when no car has it

  const SkinInfo* GetSelectedSkinByCarID(int carId) const;
  void SetSelectedSkinForCar(int carId, const std::string& guid);
  void UnlockSkin(const std::string& guid);
  bool IsSkinUnlocked(std::string_view guid) const;

  static SkinPreview GeneratePreview(const SkinInfo& skin);

 private:
  std::deque<std::vector<SkinInfo>> replaced;  // by a merge; others may still hold these records
};
FIELDS(SkinDb::CarSkin, carName, carId, skins)
FIELDS(SkinDb, carSkins)

}  // namespace Skins
