#pragma once
#include "engine/interface/Rect.h"
#include "game/Game.h"

// Gives `baseRect` the size and position of `targetRect` if their sizes differ. The size is measured when this
// component is enabled and when its object is resized, so a target that moves or grows later isn't followed.
class RectTransformMatcher : public Component {
 public:
  Ref<Rect> targetRect, baseRect, baseParentRect;
  void OnEnable() override { Measure(); }
  void OnResize() override { Measure(); }
  void OnUpdate() override;
  MEMBERS(RectTransformMatcher, Component, targetRect, baseRect, baseParentRect)

 private:
  void Measure();
  vec2 targetSize{0};
};
