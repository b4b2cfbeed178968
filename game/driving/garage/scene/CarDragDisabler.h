#pragma once
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

namespace UI {

// Keeps the garage camera still while the player drags the ScrollView on the same object. Not used so far: the car
// carousel does this itself, with HorizontalScrollSnapRovanta::BeingDragged.
class CarDragDisabler : public Component {
 public:
  static inline bool IsDragging = false;
  void OnCreate() override;
  void OnDisable() override { OnDragEnded(); }
  MEMBERS(CarDragDisabler, Component)

 private:
  void OnDragBegan() { IsDragging = dragged = true; }
  void OnDragEnded() {
    if (dragged) IsDragging = false;
    dragged = false;
  }
  // Whether this object has set IsDragging, which all objects of this class share.
  bool dragged = false;
};

}  // namespace UI
