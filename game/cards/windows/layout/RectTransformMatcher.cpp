#include "game/cards/windows/layout/RectTransformMatcher.h"

REGISTER(RectTransformMatcher)

void RectTransformMatcher::Measure() {
  if (targetRect) targetSize = targetRect->Extent();
}

void RectTransformMatcher::OnUpdate() {
  if (!targetRect || !baseRect || !baseParentRect || glm::distance(baseRect->Extent(), targetSize) < 1e-5f) return;
  baseRect->SetPivot(targetRect->Pivot());
  baseRect->SetSize(targetSize);
  baseRect->SetScale(targetRect->Scale());
  baseRect->SetPosition(vec3(vec2(baseParentRect->FromWorld(targetRect->WorldPosition())), 0));
}
