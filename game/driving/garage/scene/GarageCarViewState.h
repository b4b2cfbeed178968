#pragma once
#include "game/shared/core/EventManager.h"

// What the garage shows. Screens change it, cameras and cars follow.
class GarageCarViewState : public StrictSingleton<GarageCarViewState>, public Tandrel::IEventNotifiable {
 public:
  enum class GarageViewType { MainCar, UnownedCar, DisplayCar, DisplayCarCustomize, Upgrade, Customize, FullGarage };
  static constexpr int views = int(CountUpTo<GarageViewType::FullGarage>());

  GarageViewType CurrentViewType = GarageViewType::MainCar;
  int CurrentlyFocusedDisplayCar = 0;   // the slot, or −1
  float mainCarViewTimeoutSeconds = 3;  // left alone that long, the view wanders through the whole garage
  // Old, new, display slot. If a handler changes the view again, those behind it hear of the older change last.
  Event<GarageViewType, GarageViewType, int> OnGarageViewTypeChanged;

  static GarageViewType Shown() { return Available() ? Instance()->CurrentViewType : GarageViewType::MainCar; }
  static bool IsStand(GarageViewType type) {  // of the cars on display
    return type == GarageViewType::DisplayCar || type == GarageViewType::DisplayCarCustomize;
  }
  static bool IsRoom(GarageViewType type) {  // the car that he drives, with or without the others around it
    return type == GarageViewType::MainCar || type == GarageViewType::FullGarage;
  }
  void ChangeCurrentViewType(GarageViewType newType, int displaySlot);
  bool ShouldUseUnownedCarView() const;
  void OnEventHappend(Tandrel::EventType eventType) override;

  GarageCarViewState() { autoFlagDDOL = false; }  // destroyed with the garage
  void OnStart() override;
  MEMBERS(GarageCarViewState, Component, mainCarViewTimeoutSeconds)

 private:
  void SwitchTo(GarageViewType type) { ChangeCurrentViewType(type, -1); }
  void OnCarAcquired() { SwitchTo(GarageViewType::MainCar); }
  void RestartFullGarageTimeout();
  RoutineHandle timeout;
};
