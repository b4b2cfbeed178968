#pragma once
#include "engine/interface/Rect.h"
#include "engine/platform/Screen.h"
#include "game/Game.h"

// Keeps a panel that fills the screen inside the part that no camera hole, round corner or system bar covers.
class SafeArea : public Component {
 public:
  static constexpr bool flat = true;
  bool ConformX = true, ConformY = true;
  bool ConformFoldableY = false;  // also up and down, on a display that can be folded
  bool Logging = false;

  void QueueRefresh() { refreshPending = true; }
  void Refresh();

  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void OnLateUpdate() override;
  MEMBERS(SafeArea, Component, ConformX, ConformY, ConformFoldableY, Logging)

 private:
  bool ConformsY() const;
  void ApplySafeArea(ScreenArea area);

  Ref<Rect> Panel;
  ScreenArea LastSafeArea;
  ivec2 LastScreenSize{0};
  ScreenOrientation LastOrientation = ScreenOrientation::AutoRotation;  // never reported: the first refresh applies
  bool lastConformY = false, refreshPending = false;
};
