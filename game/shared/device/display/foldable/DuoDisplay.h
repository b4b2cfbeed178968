#pragma once
#include "engine/interface/Rect.h"
#include "game/shared/device/display/DisplayContextService.h"

// On which screens of a folding phone a part of the interface is fitted. Everywhere else it keeps its usual layout.
enum class DuoDisplays { None = 0, Outer = 1, InnerExpanded = 2, Both = 3 };
constexpr bool Contains(DuoDisplays all, DuoDisplays one) { return int(all) & int(one); }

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

// What the fitters share
namespace duo {

// A width on the screen in units of the parent; 0 without a parent.
float ParentUnits(const Rect& rect, float pixels);
// The upright box around a part, as `space` sees it.
Box BoundsIn(const Transform& space, const Rect& rect);

// Whether they are farther apart than the root of `squared`. Ask before you write: an untouched layout costs nothing.
template <class V>
bool Differs(const V& a, const V& b, float squared) {
  return glm::dot(a - b, a - b) > squared;
}

}  // namespace duo
