#pragma once
#include "engine/interface/ScrollView.h"
#include "game/Game.h"

namespace UI {

// Beside a ScrollView of the garage: the camera holds still while the player drags it.
class CarDragDisabler : public Component {
 public:
  static inline bool IsDragging = false;
  void OnCreate() override;
  void OnDisable() override { OnDragEnded(); }
  MEMBERS(CarDragDisabler, Component)

 private:
  void OnDragBegan() { IsDragging = dragged = true; }
  void OnDragEnded() {
    if (std::exchange(dragged, false)) IsDragging = false;
  }
  bool dragged = false;
};

}  // namespace UI
