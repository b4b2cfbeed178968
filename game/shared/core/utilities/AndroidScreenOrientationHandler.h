#pragma once
#include "game/Game.h"

namespace standardmodules::Utils {

// Lets the screen rotate if the system's auto-rotation is on, and keeps it in portrait otherwise. Not used so far.
class AndroidScreenOrientationHandler : public Component {
 public:
  static inline Ref<AndroidScreenOrientationHandler> instance;
  static inline Event<> AndroidScreenOrientationChange;
  bool isAutoRotationOn = false;

  void OnCreate() override;
  void OnFocus(bool focused) override;
  MEMBERS(AndroidScreenOrientationHandler, Component)

 private:
  void Apply();
};

}  // namespace standardmodules::Utils
