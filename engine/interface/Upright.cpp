#include "engine/interface/Upright.h"

#include "engine/platform/Screen.h"

namespace engine {

REGISTER(Upright)

void Upright::OnCreate() {
  const Rect& rect = *Rect::Of(object);
  landscape = {rect.AnchorMin(), rect.AnchorMax(), rect.Pivot(), rect.At(), rect.Size(), rect.Scale()};
}

void Upright::OnEnable() {
  Screen::changed.Add(this, &Upright::AdaptToScreen);
  AdaptToScreen();
}

void Upright::AdaptToScreen() {
  if (upright == Screen::IsPortrait()) return;
  upright = !upright;
  Rect& rect = *Rect::Of(object);
  rect.SetAnchorMin(landscape.anchorMin);
  rect.SetAnchorMax(landscape.anchorMax);
  rect.SetPivot(landscape.pivot);
  if (upright && anchor) rect.SetAnchor(*anchor);
  if (upright && anchorMin) rect.SetAnchorMin(*anchorMin);
  if (upright && anchorMax) rect.SetAnchorMax(*anchorMax);
  rect.SetAt(upright && at ? *at : landscape.at);
  if (size) rect.SetSize(upright ? *size : landscape.size);  // other code may change what isn't set here
  if (scale != 1) rect.SetScale(upright ? landscape.scale * scale : landscape.scale);
}

}  // namespace engine
