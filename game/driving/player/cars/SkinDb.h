#pragma once
#include <deque>

#include "game/driving/player/cars/CarData.h"
#include "game/driving/player/cars/CarPaint.h"

namespace Skins {

enum class SkinDisplayGradientType { NEAREST_NEIGHBOR, LINEAR, CUBIC };

// The colour swatch that stands for a skin in lists. Without colours, it shows the main colour of the paint.
struct SkinDisplayGradient {
  std::vector<Colour> colors;
  SkinDisplayGradientType gradientType = SkinDisplayGradientType::NEAREST_NEIGHBOR;
  vec2 gradientOrientation{1, 0};  // direction of the gradient; with a negative component, some colours are missing

  static std::shared_ptr<Texture> CreateGradientTexture(int texSize, const std::vector<Colour>& colors,
                                                        SkinDisplayGradientType type, vec2 orientation);
};
FIELDS(SkinDisplayGradient, colors, gradientType, gradientOrientation)

struct SkinUnlockSettings {
  bool unlockedByDefault = true;
  bool isPurchasable = false;     // for sale, but only while it is locked
  bool requiresMaxLevel = false;  // locked until the car has its maximum number of stars; those of mods count
};
FIELDS(SkinUnlockSettings, unlockedByDefault, isPurchasable, requiresMaxLevel)

// One skin of one car. Save data, rewards and online rooms identify it by its guid.
struct SkinInfo {
  std::string name;
  Quality quality = Quality::Common;
  std::shared_ptr<CarPaint> material;
  SkinUnlockSettings unlockSettings;
  SkinDisplayGradient displayGradient;
  std::shared_ptr<Texture> previewImageOverride;  // replaces the gradient, but only if displayGradient has colours
  std::string guid;

  bool RequiresMaxLevel() const { return unlockSettings.requiresMaxLevel; }
  bool IsLocked(int currentLevel, int maxLevel) const;
};
FIELDS(SkinInfo, name, quality, material, unlockSettings, displayGradient, previewImageOverride, guid)

// All skins, by car. The first one of each car is its default. The skins that the player owns and has selected are in
// the save data.
class SkinDb {
 public:
  struct CarSkin {
    std::string carName;
    int carId = -1;
    std::vector<SkinInfo> skins;
  };
  struct SkinPreview {  // a swatch
    std::shared_ptr<Texture> Sprite;
    Colour Color;  // used if there is no Sprite
  };

  std::vector<CarSkin> carSkins;
  static inline Event<int, std::string> OnSelectedSkinChanged;  // car id, guid

  static SkinDb* Instance();       // null if it can't be read; the next call tries again
  static void MergeRemoteSkins();  // from the content bundles
  void Merge(SkinDb remote);

  // The results stay valid for the whole run, even if a merge replaces the data.
  const SkinInfo* GetSkinByGuid(std::string_view guid) const;
  std::span<const SkinInfo> GetSkinsForCar(int carId) const;
  std::span<const SkinInfo> GetSkinsForCar(std::string_view carName) const;
  int GetCarIdForSkin(const SkinInfo& skin) const;  // −1 if no car has it

  const SkinInfo* GetSelectedSkinByCarID(int carId) const;
  void SetSelectedSkinForCar(int carId, const std::string& guid);
  void UnlockSkin(const std::string& guid);
  bool IsSkinUnlocked(std::string_view guid) const;

  static SkinPreview GeneratePreview(const SkinInfo& skin);

 private:
  std::deque<std::vector<SkinInfo>> replaced;  // by a merge; kept because pointers to these skins must stay valid
};
FIELDS(SkinDb::CarSkin, carName, carId, skins)
FIELDS(SkinDb, carSkins)

}  // namespace Skins
