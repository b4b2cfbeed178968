#include "game/shared/ui/components/ScreenBackdrop.h"

#include "engine/interface/Canvas.h"
#include "engine/platform/Screen.h"

REGISTER(ScreenBackdrop)

void ScreenBackdrop::FitToScreen() {
  const Rect* parent = Rect::Of(object->Parent());
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  const vec2 screen = Screen::Size();
  if (!parent || !canvas || screen.x < 1 || screen.y < 1) return;
  const auto inParent = [&](vec2 pixel) { return vec2(parent->FromWorld(vec3(canvas->FromPixels(pixel), 0))); };
  const vec2 low = inParent(vec2(-EdgeBleedPixels)), high = inParent(screen + EdgeBleedPixels);
  Rect& rect = static_cast<Rect&>(*transform);
  rect.SetAnchorMin({0, 0});
  rect.SetAnchorMax({0, 0});
  rect.SetPivot({0, 0});
  rect.SetScale(vec3(1));
  rect.SetRotation(quat(1, 0, 0, 0));
  rect.SetSize(high - low);
  rect.SetAt(low - parent->Low());
}
