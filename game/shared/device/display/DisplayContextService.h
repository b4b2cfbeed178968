#pragma once
#include "game/shared/device/display/OrientationPolicy.h"

namespace StandardModules::UI::Orientation {

// What the system reports about a foldable display, while the game manages that display.
struct FoldableDisplay {
  bool inner = false;     // the wide inner screen, not the narrow outer one
  bool expanded = false;  // use the wide, tablet-like layout
  DisplayOrientation orientation = DisplayOrientation::Unknown;
  vec2 viewSize{0};  // pixels
};

// Tells layouts on what kind of display the game is shown, and raises an event when that or its shape changes. Updates
// once per frame, before the components that use it.
class DisplayContextService : public Component {
 public:
  static inline Event<> Changed;  // the kind of display, its size or its safe area

  static inline DisplayContext Current = DisplayContext::Phone;
  static inline bool IsFoldable = false, UseExpandedLayout = false;
  static inline DisplayOrientation InterfaceOrientation = DisplayOrientation::Unknown;  // only for foldable displays
  static inline vec2 NativeViewSize{0};                                                 // only for foldable displays
  static bool IsInnerDisplay() { return Current == DisplayContext::FoldableInner; }
  static bool ManagesCurrentDisplay() { return IsFoldable; }

  static inline std::optional<FoldableDisplay> foldable;  // empty on all platforms so far

  static void EnsureInstance();
  static void ResetStatics();

  void OnUpdate() override { Refresh(); }
  void OnFocus(bool focused) override;
  void OnPause(bool paused) override;
  static constexpr int order = -900;
  MEMBERS(DisplayContextService, Component)

 private:
  struct Facts;
  static Facts Read();
  static bool Publish(const Facts& facts);
  void Refresh();

  static inline Ref<DisplayContextService> instance;
  ivec2 lastSize{0};
  ScreenArea lastSafeArea;
};

}  // namespace StandardModules::UI::Orientation
