#include "engine/interface/Upright.h"

#include "engine/platform/Screen.h"

namespace engine {

REGISTER(Upright)

void Upright::OnCreate() {
  const Rect& rect = *Rect::Of(object);
  beside = {rect.AnchorMin(), rect.AnchorMax(), rect.Pivot(), rect.At(), rect.Size(), rect.Scale()};
}

void Upright::OnEnable() {
  Screen::changed.Add(this, &Upright::Follow);
  Follow();
}

void Upright::Follow() {
  if (upright == Screen::Upright()) return;
  upright = !upright;
  Rect& rect = *Rect::Of(object);
  rect.SetAnchorMin(beside.anchorMin);
  rect.SetAnchorMax(beside.anchorMax);
  rect.SetPivot(beside.pivot);
  if (upright && anchor) rect.SetAnchor(*anchor);
  if (upright && anchorMin) rect.SetAnchorMin(*anchorMin);
  if (upright && anchorMax) rect.SetAnchorMax(*anchorMax);
  rect.SetAt(upright && at ? *at : beside.at);
  if (size) rect.SetSize(upright ? *size : beside.size);                         // else others may change it
  if (scale != 1) rect.SetScale(upright ? beside.scale * scale : beside.scale);  // else others may scale it
}

}  // namespace engine
