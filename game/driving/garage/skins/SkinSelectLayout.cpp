#include "game/driving/garage/skins/SkinSelectLayout.h"

#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/vehicles/kit/VKX_CarControllerV3.h"

REGISTER(SkinPreviewItem)
REGISTER(SkinSelectLayout)

using Skins::SkinDb;
using Skins::SkinInfo;

// One swatch

void SkinPreviewItem::OnCreate() { skinController = object->GetInParents<SkinSelectLayout>(Inactive::Include); }

void SkinPreviewItem::SetPreview(const SkinDb::SkinPreview& preview) {
  if (!previewImage) return;
  previewImage->picture = preview.Sprite;
  previewImage->colour = preview.Color;
}

void SkinPreviewItem::ClearPreview() {
  if (previewImage) previewImage->picture = nullptr;
}

void SkinPreviewItem::SetQuality(Quality quality) {
  currentSelectedSkinQuality = quality;
  if (!qualityIndicator) return;
  qualityIndicator->object->SetActive(quality != Quality::Common);
  const size_t kind = size_t(quality);
  if (kind < qualityMaterial.size()) qualityIndicator->colour = qualityMaterial[kind];
}

void SkinPreviewItem::SetLocked(bool on) { ShowPart(locked, on); }

void SkinPreviewItem::SetSelected(bool on) {
  isSelected = on;
  ShowPart(selectedBorder, on);
  if (Button* button = Get<Button>()) button->next = on;  // keyboard focus starts at the current skin
}

void SkinPreviewItem::onButtonClicked() {
  if (isSelected || !skinController) return;
  skinController->SetSelectedDisplay(layoutIndex);
  if (CarShopController* shop = CarShopController::IfAvailable()) shop->OnSkinSwitched(currentSelectedSkinQuality);
}

// The row

namespace {

SceneObject* FocusedCar() {
  const auto* cars = GarageCarPreviews::IfAvailable();
  return cars && GarageCarViewState::Available() ? cars->GetCurrentFocusedCar() : nullptr;
}

int SelectedCarLevel() {
  const CarShopController* shop = CarShopController::IfAvailable();
  return shop && shop->selectedCar ? shop->selectedCar->CurrentLevel() : 0;
}

}  // namespace

int SkinSelectLayout::MaxLevel() {
  const CarStaticData* catalogue = CarDataManager::Catalogue();
  return catalogue ? catalogue->MaxLevel() : 0;
}

void SkinSelectLayout::OnEnable() {
  Subscribe(CarShopController::onCarChanged, &SkinSelectLayout::ResetSkinPreviewList);
  ResetSkinPreviewList();
  for (const auto& item : currentPreviews)
    if (item->qualityIndicator) item->qualityIndicator->SetEnabled(true);
}

void SkinSelectLayout::OnDisable() {
  const SkinInfo* savedSkin = triedOn ? SkinDb::Instance()->GetSelectedSkinByCarID(triedOnCarId) : nullptr;
  if (savedSkin) triedOn->SwitchSkin(savedSkin->material);
  triedOn = nullptr;
  for (const auto& item : currentPreviews) {
    if (!item) continue;
    if (item->qualityIndicator) item->qualityIndicator->SetEnabled(false);
    item->ClearPreview();
  }
}

void SkinSelectLayout::ResetSkinPreviewList() {
  const CarShopController* shop = CarShopController::IfAvailable();
  const SceneObject* focused = FocusedCar();
  const auto* car = focused ? focused->GetInChildren<VKX_CarControllerV3>(Inactive::Include) : nullptr;
  if (!shop || !shop->selectedCar || !car) return;
  _currentSkins = SkinDb::Instance()->GetSkinsForCar(car->carId);
  const SkinInfo* selected = SkinDb::Instance()->GetSelectedSkinByCarID(car->carId);
  if (!selected && !_currentSkins.empty()) selected = &_currentSkins.front();

  for (size_t i = 0; i < std::max(currentPreviews.size(), _currentSkins.size()); ++i) {
    if (i >= _currentSkins.size()) {
      currentPreviews[i]->ClearPreview();
      currentPreviews[i]->object->SetActive(false);
      continue;
    }
    const SkinInfo& skin = _currentSkins[i];
    if (i == currentPreviews.size()) CreateSkinPreviewEntry();
    SkinPreviewItem& item = *currentPreviews[i];
    item.object->name = skin.guid;
    item.SetPreview(SkinDb::GeneratePreview(skin));
    item.SetQuality(skin.quality);
    item.SetLocked(skin.IsLocked(SelectedCarLevel(), MaxLevel()));
    item.object->SetActive(true);
    if (selected && skin.guid == selected->guid) SetSelectedDisplay(int(i) + 1);
  }
  ShowTitle(selected ? selected->name : "No skins available");
}

void SkinSelectLayout::CreateSkinPreviewEntry() {
  SkinPreviewItem* item = Copy(skinPreview.Get(), object)->Get<SkinPreviewItem>();
  currentPreviews.push_back(item);
  item->layoutIndex = int(currentPreviews.size());
}

void SkinSelectLayout::Step(int direction) {
  const auto chosen =
      std::ranges::find_if(currentPreviews, [](const Ref<SkinPreviewItem>& item) { return item && item->isSelected; });
  const int wanted = chosen == currentPreviews.end() ? 0 : int(chosen - currentPreviews.begin()) + direction;
  if (wanted >= 0 && wanted < int(_currentSkins.size())) currentPreviews[wanted]->onButtonClicked();
}

void SkinSelectLayout::ShowTitle(const std::string& title) {
  if (!skinTitleText) return;
  skinTitleText->SetTxtTag(title);
  skinTitleText->SetWords(title);
}

void SkinSelectLayout::SetSelectedDisplay(int index) {
  if (index < 1 || size_t(index) > _currentSkins.size() || size_t(index) > currentPreviews.size()) return;
  for (const auto& item : currentPreviews) item->SetSelected(item->layoutIndex == index);
  const SkinInfo& skin = _currentSkins[size_t(index) - 1];
  if (CarShopController* shop = CarShopController::IfAvailable()) shop->SelectSkin(skin);
  ShowTitle(skin.name);

  const SceneObject* focused = FocusedCar();
  if (!focused) return;
  auto* swapper = focused->GetInChildren<CarSkinMaterialSwapper>(Inactive::Include);
  const auto* car = focused->GetInChildren<VKX_CarControllerV3>(Inactive::Include);
  const bool unlocked = !skin.IsLocked(SelectedCarLevel(), MaxLevel());
  if (swapper) swapper->SwitchSkin(skin.material);
  if (car && unlocked) SkinDb::Instance()->SetSelectedSkinForCar(car->carId, skin.guid);
  triedOn = unlocked ? nullptr : swapper;
  if (car) triedOnCarId = car->carId;
}
