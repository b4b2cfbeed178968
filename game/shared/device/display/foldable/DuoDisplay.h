#pragma once
#include "engine/interface/Rect.h"
#include "game/shared/device/display/DisplayContextService.h"

// The screens of a foldable phone for which a part of the UI is adapted. Everywhere else it keeps its usual layout.
enum class DuoDisplays { None = 0, Outer = 1, InnerExpanded = 2, Both = 3 };
constexpr bool Contains(DuoDisplays set, DuoDisplays one) { return int(set) & int(one); }

struct DuoDisplay {
  using Service = StandardModules::UI::Orientation::DisplayContextService;
  static bool IsOuter() { return Service::IsFoldable && !Service::IsInnerDisplay(); }
  static bool IsInnerExpanded() {
    return Service::IsFoldable && Service::IsInnerDisplay() && Service::UseExpandedLayout;
  }
  static bool IsActive(DuoDisplays displays) {
    return (Contains(displays, DuoDisplays::Outer) && IsOuter()) ||
           (Contains(displays, DuoDisplays::InnerExpanded) && IsInnerExpanded());
  }
};

// Helpers for adapting the UI
namespace duo {

// Converts a width on the screen to units of the parent; 0 if there is none.
float ParentUnits(const Rect& rect, float pixels);
// The bounding box of a part, in the coordinates of `space`.
Box BoundsIn(const Transform& space, const Rect& rect);

// Whether two values are farther apart than a tolerance. Check this before writing: unchanged layouts cost nothing.
template <class V>
bool Differs(const V& a, const V& b, float squaredTolerance) {
  return glm::dot(a - b, a - b) > squaredTolerance;
}

}  // namespace duo
