#include "game/driving/garage/scene/GarageCarViewState.h"

#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/garage/scene/DisplayCarsControls.h"
#include "game/driving/garage/scene/GarageCarPreviews.h"
#include "game/driving/player/PlayerInfo.h"

REGISTER(GarageCarViewState)

using Tandrel::EventManager;
using Tandrel::EventType;
using enum GarageCarViewState::GarageViewType;

void GarageCarViewState::OnStart() {
  StrictSingleton::OnStart();
  if (PlayerInfo::Available()) PlayerInfo::Instance()->OnCarAcquired.Add(this, &GarageCarViewState::OnCarAcquired);
  SwitchTo(ShouldUseUnownedCarView() ? UnownedCar : MainCar);
  EventManager::Instance()->AddListener(this);
}

void GarageCarViewState::ChangeCurrentViewType(GarageViewType newType, int displaySlot) {
  if (newType == CurrentViewType && (displaySlot == noSlot || displaySlot == CurrentlyFocusedDisplayCar)) return;
  const GarageViewType old = std::exchange(CurrentViewType, newType);
  CurrentlyFocusedDisplayCar = displaySlot;
  if (newType == MainCar) RestartFullGarageTimeout();
  OnGarageViewTypeChanged(old, CurrentViewType, CurrentlyFocusedDisplayCar);
}

bool GarageCarViewState::ShouldUseUnownedCarView() const {
  if (!PlayerInfo::Available()) return false;
  const PlayerInfo& player = *PlayerInfo::Instance();
  return player.CurrentCarId() == -1 || !player.OwnsCar(player.CurrentCarId());
}

void GarageCarViewState::OnEventHappend(EventType eventType) {
  switch (eventType) {
    case EventType::GarageLoaded:
      if (!GameplayManager::IsAvailable() || !GameplayManager::IsTutorialShown()) return;
      SwitchTo(ShouldUseUnownedCarView() ? UnownedCar : MainCar);
      return RestartFullGarageTimeout();
    case EventType::UpgradeScreenOpened:
      return SwitchTo(Upgrade);
    case EventType::CustomizeScreenOpened:
      if (CurrentViewType == DisplayCarCustomize) return;
      if (CurrentViewType == DisplayCar) return ChangeCurrentViewType(DisplayCarCustomize, CurrentlyFocusedDisplayCar);
      return SwitchTo(Customize);
    case EventType::MainGarageScreenOpened:
      return SwitchTo(ShouldUseUnownedCarView() ? UnownedCar : MainCar);
    case EventType::DisplayCarsScreenOpened:
    case EventType::DisplayCarsScreenCarChanged:
      return ChangeCurrentViewType(DisplayCar, DisplayCarsControls::Instance()->GetCurrentlySelectedDisplayCarIndex());
    case EventType::MainCarChanged: {
      const bool owned = PlayerInfo::Instance()->OwnsCar(GarageCarPreviews::Instance()->LastDisplayedMainCarId);
      SwitchTo(owned ? MainCar : UnownedCar);
      return RestartFullGarageTimeout();
    }
    case EventType::GarageCameraInputRecieved:
      if (CurrentViewType == FullGarage) SwitchTo(MainCar);
      return RestartFullGarageTimeout();
    default:
      return;
  }
}

void GarageCarViewState::RestartFullGarageTimeout() {
  timeout.Stop();
  if (!PlayerInfo::Available()) return;
  // There is no tour of the garage without cars on display.
  const std::vector<int> displayed = PlayerInfo::Instance()->CurrentDisplayCarIds();
  if (std::all_of(displayed.begin(), displayed.end(), [](int id) { return id == -1; })) return;
  timeout = Run([this]() -> Routine {
    co_await Seconds(mainCarViewTimeoutSeconds);
    if (CurrentViewType == MainCar) SwitchTo(FullGarage);
  });
}
