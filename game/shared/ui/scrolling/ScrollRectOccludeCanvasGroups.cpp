#include "game/shared/ui/scrolling/ScrollRectOccludeCanvasGroups.h"

REGISTER(ScrollRectOccludeCanvasGroups)

void ScrollRectOccludeCanvasGroups::ScrollRectOccludee::SetVisible(bool visible, bool forceInvoke) {
  if (forceInvoke || visible != isVisible) OnVisible.Raise(visible);
  isVisible = visible;
  if (canvasGroup) canvasGroup->alpha = visible ? 1 : 0;
}

void ScrollRectOccludeCanvasGroups::OnCreate() {
  if (!initByUser) Init();
}

void ScrollRectOccludeCanvasGroups::Init() {
  if (!scrollRect) return LogError("Missing scroll rect");
  scrollRect->onMoved.Add(this, &ScrollRectOccludeCanvasGroups::OnMoved);
  isVertical = scrollRect->vertical;
  isHorizontal = scrollRect->horizontal;
  if (!scrollRect->content || scrollRect->content->Children().empty()) return;

  // Assumes that all items are about as large as the first one. Until the margins are known, everything is visible.
  disableMarginX = disableMarginY = INFINITY;
  const std::vector<SceneObject*>& children = scrollRect->content->Children();
  if (!InitItem(*children.front())) return;
  const vec2 margin = scrollRect->GetRect().Extent() / 2.f + Rect::Of(children.front())->Extent();
  disableMarginX = margin.x;
  disableMarginY = margin.y;
  for (size_t i = 1; i < children.size(); ++i) InitItem(*children[i]);
  Refresh(false);
}

bool ScrollRectOccludeCanvasGroups::InitItem(const SceneObject& child) {
  Group* group = child.Get<Group>();
  Rect* rect = Rect::Of(&child);
  if (!group || !rect) {
    LogError("Child is missing canvas group");
    return false;
  }
  ScrollRectOccludee& item = items.emplace_back();
  item.rectTransform = rect;
  item.canvasGroup = group;
  item.SetVisible(IsItemVisible(*rect), false);
  return true;
}

ScrollRectOccludeCanvasGroups::ScrollRectOccludee* ScrollRectOccludeCanvasGroups::GetOccludee(const Rect* item) {
  const auto found =
      std::find_if(items.begin(), items.end(), [&](const auto& known) { return known.rectTransform.Get() == item; });
  return found == items.end() ? nullptr : &*found;
}

bool ScrollRectOccludeCanvasGroups::IsItemVisible(const Rect& item) const {
  const vec3 position = scrollRect->GetRect().FromWorld(item.WorldPosition());
  return (!isVertical || std::abs(position.y) <= disableMarginY) &&
         (!isHorizontal || std::abs(position.x) <= disableMarginX);
}

void ScrollRectOccludeCanvasGroups::Refresh(bool forceInvoke) {
  if (!scrollRect) return;
  for (ScrollRectOccludee& item : items)
    if (item.rectTransform) item.SetVisible(IsItemVisible(*item.rectTransform), forceInvoke);
}
