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
  // Set by content; all are optional
  Ref<Image> previewImage, qualityIndicator;
  std::vector<Tint> qualityMaterial;  // colours of the quality indicator, by quality
  Ref<SceneObject> selectedBorder, normalBorder, locked;

  int layoutIndex = 0;  // position in the row, starting at 1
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
  Ref<SkinSelectLayout> skinController;  // the row that contains this swatch
};

// Shows the skins of the focused car. Selecting a skin applies it to the car at once. A locked skin is removed from the
// car when the row closes.
class SkinSelectLayout : public Component {
 public:
  Ref<SkinPreviewItem> skinPreview;  // copied for each item
  Ref<LocalizedText> skinTitleText;
  std::vector<Ref<SkinPreviewItem>> currentPreviews;

  void ResetSkinPreviewList();
  void SetSelectedDisplay(int index);  // starts at 1; if the skin is unlocked, it is saved as the car's skin
  void Next() { Step(1); }             // like pressing its swatch
  void Previous() { Step(-1); }
  bool SkinsAvailable() const { return _currentSkins.size() > 1; }
  static int MaxLevel();

  void OnEnable() override;
  void OnDisable() override;
  MEMBERS(SkinSelectLayout, Component, skinPreview, skinTitleText, Next, Previous)

 private:
  void Step(int direction);
  void CreateSkinPreviewEntry();
  void ShowTitle(const std::string& title);
  std::span<const Skins::SkinInfo> _currentSkins;
  Ref<CarSkinMaterialSwapper> triedOn;  // the car that wears a locked skin while the row is open; null if none
  int triedOnCarId = -1;
};
