#include "game/shared/ui/components/SafeArea.h"

#include "game/shared/device/display/DisplayContextService.h"

REGISTER(SafeArea)

using StandardModules::UI::Orientation::DisplayContextService;

void SafeArea::OnCreate() {
  Panel = Rect::Of(object);
  if (Panel) return;
  LogError("Cannot apply safe area - no RectTransform found on {}", object->name);
  Destroy(object);
}

void SafeArea::OnEnable() {
  DisplayContextService::Changed.Add(this, &SafeArea::QueueRefresh);
  refreshPending = true;
}
void SafeArea::OnDisable() { DisplayContextService::Changed.Remove(this, &SafeArea::QueueRefresh); }

void SafeArea::OnLateUpdate() {
  if (std::exchange(refreshPending, false)) Refresh();
}

bool SafeArea::ConformsY() const { return ConformY || (ConformFoldableY && DisplayContextService::IsFoldable); }

void SafeArea::Refresh() {
  const ivec2 size = Screen::Size();
  if (size.x <= 0 || size.y <= 0) return;
  const ScreenArea area = Screen::SafeArea();
  if (area == LastSafeArea && size == LastScreenSize && Screen::Orientation() == LastOrientation &&
      ConformsY() == lastConformY)
    return;
  LastScreenSize = size;
  LastOrientation = Screen::Orientation();
  lastConformY = ConformsY();
  ApplySafeArea(area);
}

void SafeArea::ApplySafeArea(ScreenArea area) {
  LastSafeArea = area;
  const vec2 screen = LastScreenSize;
  const bool conforms[] = {ConformX, ConformsY()};
  for (const int axis : {0, 1})
    if (!conforms[axis]) {
      area.at[axis] = 0;
      area.size[axis] = screen[axis];
    }
  Panel->SetAnchorMin(area.at / screen);
  Panel->SetAnchorMax((area.at + area.size) / screen);
  if (Logging)
    Log("New safe area applied to {}: x={}, y={}, w={}, h={} on full extents w={}, h={}", object->name, area.at.x,
        area.at.y, area.size.x, area.size.y, screen.x, screen.y);
}
