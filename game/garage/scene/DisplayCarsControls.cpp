/*
 * Moves the garage view through the display slots and shows the arrows only where they are of use.
 * A click changes the slot here, then hands it to GarageCarViewState, whose change event comes
 * back to OnViewChanged while this component is enabled.
 */
#include "game/garage/scene/DisplayCarsControls.h"

#include "game/save/player/PlayerInfo.h"

REGISTER(DisplayCarsControls)

void DisplayCarsControls::OnEnable() {
  StrictSingleton::OnEnable();
  if (displayCarFTUE) displayCarFTUE->SetActive(true);
  GarageCarViewState& state = *GarageCarViewState::Instance();
  state.OnGarageViewTypeChanged.Add(this, &DisplayCarsControls::OnViewChanged);
  // The subscription reports only later changes, so the present view is applied by hand. This must
  // follow the hint's activation above, since it hides the hint again in any other view.
  OnViewChanged(GarageViewType::MainCar, state.CurrentViewType, state.CurrentlyFocusedDisplayCar);
}

void DisplayCarsControls::OnDisable() {
  // The view state may already be gone when this is disabled.
  if (GarageCarViewState::Available())
    GarageCarViewState::Instance()->OnGarageViewTypeChanged.Remove(this, &DisplayCarsControls::OnViewChanged);
}

void DisplayCarsControls::StepBy(int way, const char* button) {
  const std::vector<int> cars = PlayerInfo::Instance()->CurrentDisplayCarIds();
  const int count = PlayerInfo::NUM_DISPLAY_CAR_SLOTS;
  int& slot = _currentlySelectedDisplayCarIndex;
  // At most one full round: if no other slot holds a car, the last try lands on the slot where it
  // began.
  for (int tries = 0; tries < count; ++tries) {
    // Adding count keeps the remainder from going negative: with four slots, a step of -1 from
    // slot 0 gives (0 - 1 + 4) % 4 = 3.
    slot = (slot + way + count) % count;
    if (cars[size_t(slot)] != -1) break;
  }
  Log("[DisplayCarsControls] {} click -> index={}, carId={}", button, slot, cars[size_t(slot)]);
  GarageCarViewState::Instance()->ChangeCurrentViewType(GarageViewType::DisplayCar, slot);
  Tandrel::EventManager::Instance()->PropagateEvent(Tandrel::EventType::DisplayCarsScreenCarChanged);
  NotBuilt("CarShopController::UpdateCarInfo");
}

void DisplayCarsControls::OnViewChanged(GarageViewType, GarageViewType newType, int) {
  const auto show = [](const Ref<SceneObject>& object, bool on) {
    if (object) object->SetActive(on);
  };
  const bool here = newType == GarageViewType::DisplayCar || newType == GarageViewType::DisplayCarCustomize;
  if (!here) show(displayCarFTUE, false);
  const std::vector<int> cars = here ? PlayerInfo::Instance()->CurrentDisplayCarIds() : std::vector<int>();
  // An id of -1 marks an empty slot. Outside the display views the list stays empty, which hides
  // both arrows too.
  const bool several = std::count_if(cars.begin(), cars.end(), [](int id) { return id != -1; }) > 1;
  show(previousCarButton, several);
  show(nextCarButton, several);
  if (here) NotBuilt("CarShopController::SelectCarPage");
}
