#pragma once
#include "engine/motion/Tween.h"
#include "game/Game.h"

namespace StandardModules::Scripts {

// Keeps the frame rate up while the UI is animated.
class TweenFramerateBridge : public Component {
 public:
  static constexpr int AMBIENT_INT_ID = -77701;
  static void MarkAmbient(Tween& tween);  // for decorative tweens, which don't need a high frame rate

  static void Bootstrap();
  void OnUpdate() override;
  MEMBERS(TweenFramerateBridge, Component)
};

}  // namespace StandardModules::Scripts
