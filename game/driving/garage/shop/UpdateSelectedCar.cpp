#include "game/driving/garage/shop/UpdateSelectedCar.h"

#include "game/driving/garage/scene/DisplayCarsControls.h"
#include "game/driving/garage/shop/CarShopController.h"
#include "game/driving/garage/shop/CarShopModel.h"
#include "game/driving/player/PlayerInfo.h"

REGISTER(UpdateSelectedCar)

using enum GarageCarViewState::GarageViewType;

namespace {

// The display slot selected with the arrows of the display view.
int SelectedDisplaySlot() {
  const auto* controls = DisplayCarsControls::IfAvailable();
  return controls ? controls->GetCurrentlySelectedDisplayCarIndex() : 0;
}

}  // namespace

void UpdateSelectedCar::OnCreate() {
  if (HSS) HSS->onPageChanged.Add(this, &UpdateSelectedCar::PageChange);
}

void UpdateSelectedCar::Initialize() {
  if (!std::exchange(_initialized, true)) Repopulate();
}

void UpdateSelectedCar::FindCards() {
  const auto found = HSS->object->AllInChildren<CarPreviewItem>(Inactive::Include);
  allCarPreviews.assign(found.begin(), found.end());
}

void UpdateSelectedCar::populateCarIdMapping() {
  carIdPageMap.clear();
  int page = 0;
  for (const SceneObject* card : HSS->View().content->Children()) {
    const auto* item = card->Get<CarPreviewItem>();
    if (!item || card == dummyCarPreview.Get() || !card->ActiveSelf()) continue;
    if (carIdPageMap.emplace(item->carId, page).second) ++page;
  }
}

CarPreviewItem* UpdateSelectedCar::ItemOnPage() const {
  const SceneObject* page = HSS ? HSS->PageObject(HSS->CurrentPage()) : nullptr;
  return page ? page->Get<CarPreviewItem>() : nullptr;
}

void UpdateSelectedCar::ShowPageOf(int carId) {
  const auto page = carIdPageMap.find(carId);
  HSS->Initialize(page != carIdPageMap.end() && page->second < HSS->PageCount() ? page->second : 0);
  if (const CarPreviewItem* item = ItemOnPage()) changedPageCarID = item->carId;
}

void UpdateSelectedCar::Repopulate() {
  if (!HSS) return;
  FindCards();
  populateCarIdMapping();
  int carId = 0;
  if (_updateCarMode == UpdateCarMode::DISPLAY_CAR) {
    const std::vector<int> displayed = PlayerInfo::Instance()->CurrentDisplayCarIds();
    const size_t slot = size_t(SelectedDisplaySlot());
    if (slot < displayed.size()) carId = displayed[slot];
  } else if (const CarShopModel* chosen = CarShopController::Instance()->selectedCar.Get()) {
    carId = chosen->carId;
  }
  ShowPageOf(carId);
}

void UpdateSelectedCar::ChangeCarPage(int carID, bool userInitiated) {
  if (carID < 0 || carID == changedPageCarID || !HSS) return;
  populateCarIdMapping();
  if (const auto page = carIdPageMap.find(carID); page != carIdPageMap.end()) {
    if (!userInitiated) ArmSuppression(carID);
    HSS->GoToPage(page->second);
  }
  changedPageCarID = carID;
}

// Called before code requests a page with GoToPage(): the carousel's report must not select the car again or replace it
// in its display slot. One frame is enough, since a later report finds the car already selected.
void UpdateSelectedCar::ArmSuppression(int expectedCarId) {
  _suppressNextPageChange = true;
  _suppressExpectedCarId = expectedCarId;
  _suppressResetCoro.Stop();
  _suppressResetCoro = Run([this]() -> Routine {
    co_await NextFrame();
    _suppressNextPageChange = false;
    _suppressExpectedCarId = -1;
  });
}

void UpdateSelectedCar::PageChange() {
  if (!HSS || HSS->PageCount() == 0) return;
  const SceneObject* page = HSS->PageObject(HSS->CurrentPage());
  const CarPreviewItem* item = ItemOnPage();
  if (_suppressNextPageChange && item && item->carId == _suppressExpectedCarId) {
    changedPageCarID = item->carId;
    _suppressNextPageChange = false;
    return;
  }
  if (!page || !page->ActiveSelf()) return HSS->GoToPage(HSS->LastPage());
  if (!item) return;

  changedPageCarID = item->carId;
  SelectFromPage(item->carId);
}

// Selects a car that the player has scrolled to: as the current car, to look at before buying it, or for the display
// slot.
void UpdateSelectedCar::SelectFromPage(int carId) {
  CarShopController& shop = *CarShopController::Instance();
  PlayerInfo& player = *PlayerInfo::Instance();
  const GarageCarViewState::GarageViewType view = GarageCarViewState::Instance()->CurrentViewType;
  if (view != FullGarage && shop.selectedCar && shop.selectedCar->carId == carId) return;  // already shown
  const bool owned = player.OwnsCar(carId);
  if (GarageCarViewState::IsShopView(view)) {
    if (!owned) return shop.FocusCar(carId);
    shop.SelectCar(carId);
    return Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::MainCarChanged);
  }
  if (view == DisplayCar && owned && carId != player.CurrentCarId())
    player.SetGarageDisplayCar(carId, SelectedDisplaySlot());
  shop.UpdateCarInfo();
}

// Takes out all cards, and lets `add` put those with a page back. The others stay hidden until the next rebuild.
template <class Adds>
void UpdateSelectedCar::Rebuild(Adds add) {
  FindCards();
  ScrollView& view = HSS->View();
  const bool wasEnabled = view.Enabled(), wasSuppressed = HSS->SuppressScrollResetDuringRebuild;
  view.SetEnabled(false);
  HSS->SuppressScrollResetDuringRebuild = true;
  const std::vector<SceneObject*> removed = HSS->RemoveAllChildren();
  add(removed);
  for (SceneObject* card : removed)
    if (!card->Parent()) {
      card->SetActive(false);
      card->SetParent(HSS->object, false);
    }
  HSS->SuppressScrollResetDuringRebuild = wasSuppressed;
  view.SetEnabled(wasEnabled);
  if (dummyCarPreview) dummyCarPreview->SetActive(false);
  populateCarIdMapping();
  changedPageCarID = -1;  // the car that was shown may be on another page now
}

void UpdateSelectedCar::SetUpFilteredCarPages() {
  if (!HSS) return;
  Rebuild([this](const std::vector<SceneObject*>&) {
    for (const auto& item : allCarPreviews)
      if (item && item->object->ActiveSelf()) HSS->AddChild(item->object);
  });
}

void UpdateSelectedCar::SetUpActiveCarPages(bool myCars, int lastCarId, bool hideEquippedCar) {
  Log("[UpdateSelectedCar] SetUpActiveCarPages called - myCars: {}, lastCarId: {}, hideEquippedCar: {}", myCars,
      lastCarId, hideEquippedCar);
  if (!HSS) return;
  const PlayerInfo& player = *PlayerInfo::Instance();
  const auto show = [this](SceneObject* card) {
    card->SetActive(true);
    HSS->AddChild(card);
  };
  const int shownCarId = changedPageCarID;  // Rebuild() resets it
  Rebuild([&](const std::vector<SceneObject*>& removed) {
    if (!myCars) {
      for (const auto& item : allCarPreviews)
        if (item) show(item->object);
      return;
    }
    for (SceneObject* card : removed) {
      const auto* item = card->Get<CarPreviewItem>();
      const bool hidden = item && hideEquippedCar && item->carId == player.CurrentCarId();
      if (item && player.OwnsCar(item->carId) && !hidden) show(card);
    }
  });
  if (HSS->PageCount() == 0 || hideEquippedCar) return;
  ShowPageOf(lastCarId == -1 ? shownCarId : lastCarId);
}

void UpdateSelectedCar::setupCarPages() {
  if (!HSS) return;
  FindCards();
  for (size_t i = allCarPreviews.size(); i-- > 0;)
    if (HSS->PageObject(int(i))) HSS->RemoveChild(int(i))->SetActive(false);
}

bool UpdateSelectedCar::IsOnCar(int carId) const {
  const CarPreviewItem* item = ItemOnPage();
  return item && item->carId == carId;
}
