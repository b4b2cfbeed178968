#include "game/shared/device/display/foldable/DuoEdges.h"

#include "engine/interface/Canvas.h"

REGISTER(DuoCameraCornerClearance)
REGISTER(DuoEdgeFit)
REGISTER(DuoSafeAreaPadding)
REGISTER(DuoFollowTarget)
REGISTER(DuoOuterTabletLayout)

namespace {

constexpr float positionTolerance = 1e-10f, layoutTolerance = 1e-8f;  // squared tolerances

bool FoldableShown() { return DuoDisplay::Service::IsFoldable && Screen::Size().x > 0; }

float RightInset(const ScreenArea& safe, float screenWidth) { return screenWidth - safe.at.x - safe.size.x; }

Box PixelBounds(const Rect& rect) {
  Box box;
  const Canvas* canvas = rect.object->GetInParents<Canvas>(Inactive::Include);
  if (!canvas) return {vec2(0), vec2(0)};
  vec3 corners[4];
  rect.Corners(corners);
  for (const vec3& corner : corners) box.Add(canvas->ToPixels(vec2(corner)));
  return box;
}

void SetIfDifferent(Rect& rect, vec2 (Rect::*get)() const, void (Rect::*set)(vec2), vec2 value) {
  if (duo::Differs((rect.*get)(), value, layoutTolerance)) (rect.*set)(value);
}

}  // namespace

void DuoCameraCornerClearance::OnLateUpdate() {
  Rect& rect = *Rect::Of(object);
  if (!lastWritten || duo::Differs(rect.At(), *lastWritten, positionTolerance)) basePosition = rect.At();
  const float inset = FoldableShown() ? std::max(Screen::SafeArea().at.x, 0.f) : 0;
  const vec2 wanted = basePosition + vec2(duo::ParentUnits(rect, inset), 0);
  if (duo::Differs(rect.At(), wanted, positionTolerance)) rect.SetAt(wanted);
  lastWritten = wanted;
}

void DuoCameraCornerClearance::OnDisable() {
  Rect& rect = *Rect::Of(object);
  if (lastWritten && !duo::Differs(rect.At(), *lastWritten, positionTolerance)) rect.SetAt(basePosition);
  lastWritten.reset();
}

float DuoEdgeFit::ShiftPixels(float inset, float screenWidth, bool reachesCameraBand) {
  return std::max(inset - (reachesCameraBand ? CameraZoneWidth * screenWidth : 0), 0.f);
}

float DuoEdgeFit::RightEdgeShiftPixels(const Box& referenceBounds, const ScreenArea& safe, vec2 screen) {
  return ShiftPixels(RightInset(safe, screen.x), screen.x, referenceBounds.low.y < CameraZoneHeight * screen.y);
}

float DuoEdgeFit::LeftEdgeShiftPixels(const Box& referenceBounds, const ScreenArea& safe, vec2 screen) {
  return ShiftPixels(safe.at.x, screen.x, referenceBounds.high.y > (1 - CameraZoneHeight) * screen.y);
}

void DuoEdgeFit::OnCreate() { authoredPosition = Rect::Of(object)->At(); }

void DuoEdgeFit::OnEnable() {
  DuoDisplay::Service::Changed.Add(this, &DuoEdgeFit::QueueRefresh);
  QueueRefresh();
}

void DuoEdgeFit::OnDisable() {
  DuoDisplay::Service::Changed.Remove(this, &DuoEdgeFit::QueueRefresh);
  Rect::Of(object)->SetAt(authoredPosition);
}

void DuoEdgeFit::OnLateUpdate() {
  if (!std::exchange(refreshPending, false)) return;
  Rect& rect = *Rect::Of(object);
  rect.SetAt(authoredPosition);
  if (!FoldableShown()) return;
  const Box referenceBounds = PixelBounds(cameraBandReference ? *cameraBandReference : rect);
  const auto shiftOf = edge == Edge::Left ? LeftEdgeShiftPixels : RightEdgeShiftPixels;
  const float shift = shiftOf(referenceBounds, Screen::SafeArea(), Screen::Size());
  if (shift > 0) rect.SetAt(authoredPosition + vec2(duo::ParentUnits(rect, SignedShift(shift)), 0));
}

void DuoSafeAreaPadding::OnCreate() {
  layoutGroup = Get<StackLayout>();
  if (layoutGroup) authoredPadding = layoutGroup->padding;
}

void DuoSafeAreaPadding::OnEnable() {
  DuoDisplay::Service::Changed.Add(this, &DuoSafeAreaPadding::QueueRefresh);
  QueueRefresh();
}

void DuoSafeAreaPadding::OnDisable() {
  DuoDisplay::Service::Changed.Remove(this, &DuoSafeAreaPadding::QueueRefresh);
  if (layoutGroup) layoutGroup->padding = authoredPadding;
}

vec4 DuoSafeAreaPadding::WantedPadding() const {
  if (!FoldableShown()) return authoredPadding;
  const Canvas* canvas = object->GetInParents<Canvas>(Inactive::Include);
  const float scale = canvas && canvas->Scale() > 0 ? canvas->Scale() : 1;
  const ScreenArea safe = Screen::SafeArea();
  const auto extra = [&](bool enabled, float inset) {
    return enabled ? std::nearbyint(std::max(inset, 0.f) / scale) : 0;
  };
  return authoredPadding + vec4(extra(padLeft, safe.at.x), extra(padBottom, safe.at.y),
                                extra(padRight, RightInset(safe, float(Screen::Size().x))), 0);
}

void DuoSafeAreaPadding::OnLateUpdate() {
  if (std::exchange(refreshPending, false) && layoutGroup) layoutGroup->padding = WantedPadding();
}

void DuoFollowTarget::OnCreate() { authoredPosition = Rect::Of(object)->At(); }

const Rect* DuoFollowTarget::Followed() const {
  if (!target || targetChildIndex < 0) return target.Get();
  const std::vector<SceneObject*>& children = target->object->Children();
  return targetChildIndex < int(children.size()) ? Rect::Of(children[targetChildIndex]) : nullptr;
}

void DuoFollowTarget::Restore() {
  if (std::exchange(applied, false)) Rect::Of(object)->SetAt(authoredPosition);
}

void DuoFollowTarget::OnLateUpdate() {
  const Rect* followed = DuoDisplay::IsActive(displays) ? Followed() : nullptr;
  const SceneObject* parent = object->Parent();
  if (!followed || !followed->object->Active() || !parent) return Restore();
  Rect& rect = *Rect::Of(object);
  rect.SetAt(authoredPosition);
  const Box targetBounds = duo::BoundsIn(*parent->transform, *followed),
            ownBounds = duo::BoundsIn(*parent->transform, rect);
  const vec2 offset = (targetBounds.low + targetBounds.high - ownBounds.low - ownBounds.high) * 0.5f;
  rect.SetAt(authoredPosition + offset * vec2(followX, followY));
  applied = true;
}

// Doesn't restore the usual layout: OrientationUpdater applies that again when the display changes.
void DuoOuterTabletLayout::OnLateUpdate() {
  const OrientationUpdater* updater = Get<OrientationUpdater>();
  const ivec2 screen = Screen::Size();
  if (!updater || !DuoDisplay::IsOuter() || screen.x <= 0) return;
  const OrientationUpdater::RectLayout layout = updater->GetRectLayout(screen.x < screen.y, true, {});
  Rect& rect = *Rect::Of(object);
  if (updater->useAnchors) {
    SetIfDifferent(rect, &Rect::AnchorMin, &Rect::SetAnchorMin, layout.anchorMin);
    SetIfDifferent(rect, &Rect::AnchorMax, &Rect::SetAnchorMax, layout.anchorMax);
  }
  if (!updater->useAnchoredPositionAndSize) return;
  SetIfDifferent(rect, &Rect::At, &Rect::SetAt, layout.anchoredPosition);
  SetIfDifferent(rect, &Rect::Size, &Rect::SetSize, layout.sizeDelta);
}
