#pragma once
#include "game/shared/device/display/OrientationPolicy.h"

namespace StandardModules::UI::Orientation {

// What the system reports about a display that can be folded, while the game manages that display.
struct FoldableDisplay {
  bool inner = false;     // the wide screen inside; else the narrow one outside
  bool expanded = false;  // the wide, tablet-like layout is wanted
  DisplayOrientation orientation = DisplayOrientation::Unknown;
  vec2 viewSize{0};  // pixels
};

// Tells layouts what kind of display the game is shown on, and when that or its shape changes. It looks once a frame,
// before the components that ask.
class DisplayContextService : public Component {
 public:
  static inline Event<> Changed;  // the kind of display, its size or its safe area

  static inline DisplayContext Current = DisplayContext::Phone;
  static inline bool IsFoldable = false, UseExpandedLayout = false;
  static inline DisplayOrientation InterfaceOrientation = DisplayOrientation::Unknown;  // of a foldable display
  static inline vec2 NativeViewSize{0};                                                 // of a foldable display
  static bool IsInnerDisplay() { return Current == DisplayContext::FoldableInner; }
  static bool ManagesCurrentDisplay() { return IsFoldable; }

  static inline std::optional<FoldableDisplay> foldable;  // none on the systems that the game runs on so far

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
  bool initialized = false;
};

}  // namespace StandardModules::UI::Orientation
