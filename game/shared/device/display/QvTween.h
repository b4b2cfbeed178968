#pragma once
#include "game/Game.h"

// A UI animation that can be played and undone, often together with others.
class QvTween : public Component {
 public:
  bool delayAnim = false;  // play only after `delayTime`
  float delayTime = 0;     // seconds

  virtual void StartTween() = 0;
  virtual void UndoTween() = 0;
  virtual float GetTweenDuration() = 0;  // seconds
  MEMBERS(QvTween, Component, delayAnim, delayTime, StartTween, UndoTween)
};
