#pragma once
#include "engine/interface/Rect.h"
#include "game/shared/device/display/DisplayContextService.h"

// The screens of a foldable phone for which a part of the UI is adapted: the narrow outer one, and the inner one while
// it uses the wide layout. Everywhere else, the part keeps its usual layout.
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

namespace duo {

// Converts a width in pixels to units of the parent. Returns 0 without a parent or canvas.
float ParentUnits(const Rect& rect, float pixels);
// The bounding box of a part, in the coordinates of `space`.
Box BoundsIn(const Transform& space, const Rect& rect);

// Whether two values differ by more than a tolerance. Check this before writing: rounding errors cost a new layout.
template <class V>
bool Differs(const V& a, const V& b, float squaredTolerance) {
  return glm::dot(a - b, a - b) > squaredTolerance;
}

}  // namespace duo
