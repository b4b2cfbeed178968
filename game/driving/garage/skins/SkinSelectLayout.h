#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "game/driving/player/cars/SkinDb.h"
#include "game/driving/vehicles/CarSkinMaterialSwapper.h"
#include "game/shared/core/text/LocalizedText.h"

class SkinSelectLayout;

// A swatch in the row of skins.
class SkinPreviewItem : public Component {
 public:
  // What content sets; anything may be missing
  Ref<Image> previewImage, qualityIndicator;
  std::vector<Tint> qualityMaterial;  // colours of the mark, by quality
  Ref<SceneObject> selectedBorder, normalBorder, locked;

  int layoutIndex = 0;  // its place in the row, from 1
  bool isSelected = false;
  Quality currentSelectedSkinQuality = Quality::Common;

  void SetPreview(const Skins::SkinDb::SkinPreview& preview);
  void ClearPreview();
  void SetQuality(Quality quality);
  void SetLocked(bool on);
  void SetSelected(bool on);
  void onButtonClicked();
  void OnCreate() override;
  MEMBERS(SkinPreviewItem, Component, previewImage, qualityIndicator, qualityMaterial, selectedBorder, normalBorder,
          locked, onButtonClicked)

 private:
  Ref<SkinSelectLayout> skinController;  // above it
};

// The skins of the car in focus. A player who picks one sees it on the car at once; a locked one can be tried on, not
// kept.
class SkinSelectLayout : public Component {
 public:
  Ref<SkinPreviewItem> skinPreview;  // original of the items
  Ref<LocalizedText> skinTitleText;
  std::vector<Ref<SkinPreviewItem>> currentPreviews;

  void ResetSkinPreviewList();
  void SetSelectedDisplay(int index);  // from 1; a skin that is not locked is stored as the one that the car wears
  void Next() { Step(1); }             // as if its swatch were pressed
  void Previous() { Step(-1); }
  bool SkinsAvailable() const { return _currentSkins.size() > 1; }
  static int MaxLevel();

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(SkinSelectLayout, Component, skinPreview, skinTitleText, Next, Previous)

 private:
  void Step(int way);
  void CreateSkinPreviewEntry();
  void ShowTitle(const std::string& title);
  std::span<const Skins::SkinInfo> _currentSkins;
  Ref<CarSkinMaterialSwapper> triedOn;  // wears a locked skin as long as the row is open
  int triedOnCar = -1;
};
