#pragma once
#include "game/shared/core/EventManager.h"

// Keeps track of what the garage shows: the player's current car, a car that they don't own, or one of the cars on
// display. Screens change the view; the cameras and cars adapt to it.
class GarageCarViewState : public StrictSingleton<GarageCarViewState>, public Tandrel::IEventNotifiable {
 public:
  enum class GarageViewType { MainCar, UnownedCar, DisplayCar, DisplayCarCustomize, Upgrade, Customize, FullGarage };
  static constexpr int views = int(CountUpTo<GarageViewType::FullGarage>());
  static constexpr int noSlot = -1;

  GarageViewType CurrentViewType = GarageViewType::MainCar;
  int CurrentlyFocusedDisplayCar = 0;   // display slot, or noSlot
  float mainCarViewTimeoutSeconds = 3;  // without input, until the camera starts to tour the whole garage
  // Passes the old view, the new one and the display slot. If a listener changes the view again, the listeners after it
  // are told about the newer change first.
  Event<GarageViewType, GarageViewType, int> OnGarageViewTypeChanged;

  static GarageViewType CurrentView() { return Available() ? Instance()->CurrentViewType : GarageViewType::MainCar; }
  static bool IsDisplayView(GarageViewType type) {  // the cars on display
    return type == GarageViewType::DisplayCar || type == GarageViewType::DisplayCarCustomize;
  }
  static bool IsMainView(GarageViewType type) {  // the player's current car, alone or on the tour of the whole garage
    return type == GarageViewType::MainCar || type == GarageViewType::FullGarage;
  }
  static bool IsShopView(GarageViewType type) {  // the cars to drive or to buy, in tabs
    return IsMainView(type) || type == GarageViewType::UnownedCar;
  }
  void ChangeCurrentViewType(GarageViewType newType, int displaySlot);
  bool ShouldUseUnownedCarView() const;
  void OnEventHappend(Tandrel::EventType eventType) override;

  GarageCarViewState() { autoFlagDDOL = false; }  // destroyed with the garage
  void OnStart() override;
  MEMBERS(GarageCarViewState, Component, mainCarViewTimeoutSeconds)

 private:
  void SwitchTo(GarageViewType type) { ChangeCurrentViewType(type, noSlot); }
  void OnCarAcquired() { SwitchTo(GarageViewType::MainCar); }
  void RestartFullGarageTimeout();
  RoutineHandle timeout;
};
