#pragma once
#include "game/driving/garage/shop/CarPreviewItem.h"
#include "game/driving/garage/shop/HorizontalScrollSnapRovanta.h"

// Keeps the carousel of cards and the shop in step, in both directions. A page that code asked for reports when it
// comes to rest, like one that the player turned: by then the shop has that car, so that nothing answers twice.
class UpdateSelectedCar : public Component {
 public:
  enum class UpdateCarMode { MAIN_CAR, DISPLAY_CAR };  // pages choose the player's car, or fill a stand

  Ref<HorizontalScrollSnapRovanta> HSS;
  Ref<SceneObject> dummyCarPreview;  // a card without a car; never a page

  void Initialize();
  void Repopulate();
  void ChangeCarPage(int carID, bool userInitiated);
  void ArmSuppression(int expectedCarId);  // that page's report does not count, for a frame
  void PageChange();
  void SetUpFilteredCarPages();
  void SetUpActiveCarPages(bool myCars, int lastCarId, bool hideEquippedCar);
  void setupCarPages();  // takes all cards out of the carousel; nobody calls it so far
  bool IsOnCar(int carId) const;
  int CurrentCarId() const { return changedPageCarID; }
  const std::map<int, int>& GetCarIdPageMap() const { return carIdPageMap; }
  void ChangeUpdateCarMode(UpdateCarMode mode) { _updateCarMode = mode; }

  void OnCreate() override;
  MEMBERS(UpdateSelectedCar, Component, HSS, dummyCarPreview)

 private:
  CarPreviewItem* ItemOnPage() const;
  void FindCards();  // all below the carousel, shown or hidden
  void populateCarIdMapping();
  void ShowPageOf(int carId);  // at once
  template <class Adds>
  void Rebuild(Adds add);

  int changedPageCarID = -1;  // car of the page last settled on, or asked for
  std::map<int, int> carIdPageMap;
  std::vector<Ref<CarPreviewItem>> allCarPreviews;
  bool _suppressNextPageChange = false, _initialized = false;
  int _suppressExpectedCarId = -1;
  RoutineHandle _suppressResetCoro;
  UpdateCarMode _updateCarMode = UpdateCarMode::MAIN_CAR;
};
