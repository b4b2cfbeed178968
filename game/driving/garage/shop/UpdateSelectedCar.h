#pragma once
#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"

// Keeps the car carousel and the shop in sync, in both directions. The carousel also reports pages that were requested
// by code, once it comes to rest. By then the shop has already selected that car, so nothing happens twice.
class UpdateSelectedCar : public Component {
 public:
  // Which car Repopulate() shows: the selected one, or the one in the current display slot.
  enum class UpdateCarMode { MAIN_CAR, DISPLAY_CAR };

  Ref<HorizontalScrollSnapRovanta> HSS;
  Ref<SceneObject> dummyCarPreview;  // a card without a car, which is never a page

  void Initialize();
  void Repopulate();
  void ChangeCarPage(int carID, bool userInitiated);
  void ArmSuppression(int expectedCarId);  // ignores the report about that car's page, for one frame
  void PageChange();
  void SetUpFilteredCarPages();  // the cards that the shop has left active
  // All cards or only the player's. Shows the page of `lastCarId`, unless the equipped car is hidden.
  void SetUpActiveCarPages(bool myCars, int lastCarId, bool hideEquippedCar);
  void setupCarPages();  // removes all cards from the carousel; never called so far
  bool IsOnCar(int carId) const;
  int CurrentCarId() const { return changedPageCarID; }
  const std::map<int, int>& GetCarIdPageMap() const { return carIdPageMap; }
  void ChangeUpdateCarMode(UpdateCarMode mode) { _updateCarMode = mode; }

  void OnCreate() override;
  void OnEnable() override { changedPageCarID = -1; }  // while the shop was hidden, its list may have changed
  MEMBERS(UpdateSelectedCar, Component, HSS, dummyCarPreview)

 private:
  CarPreviewItem* ItemOnPage() const;
  void SelectFromPage(int carId);
  void FindCards();  // all cards in the carousel, including hidden ones
  void populateCarIdMapping();
  void ShowPageOf(int carId);  // without scrolling
  template <class Adds>
  void Rebuild(Adds add);

  int changedPageCarID = -1;  // the car on the last page that was shown or requested
  std::map<int, int> carIdPageMap;
  std::vector<Ref<CarPreviewItem>> allCarPreviews;
  bool _suppressNextPageChange = false, _initialized = false;
  int _suppressExpectedCarId = -1;
  RoutineHandle _suppressResetCoro;
  UpdateCarMode _updateCarMode = UpdateCarMode::MAIN_CAR;
};
