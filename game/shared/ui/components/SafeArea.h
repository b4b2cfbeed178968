#pragma once
#include "engine/interface/Rect.h"
#include "engine/platform/Screen.h"
#include "game/Game.h"

// Keeps a full-screen panel inside the area that no camera cutout, rounded corner or system bar covers.
class SafeArea : public Component {
 public:
  static constexpr bool isUI = true;
  bool ConformX = true, ConformY = true;
  bool ConformFoldableY = false;  // like ConformY, but only on foldable displays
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
  ScreenOrientation LastOrientation = ScreenOrientation::AutoRotation;  // never reported: forces the first refresh
  bool lastConformY = false, refreshPending = false;
};
