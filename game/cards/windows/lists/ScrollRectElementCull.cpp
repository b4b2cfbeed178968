#include "game/cards/windows/lists/ScrollRectElementCull.h"

REGISTER(ScrollRectElementCull)

void ScrollRectElementCull::Init() {
  if (scrollRect) return;
  scrollRect = object->GetInParents<ScrollView>();
  if (!scrollRect) return;
  scrollRect->onMoved.Add(this, &ScrollRectElementCull::Moved);  // also raised when the view grows
  CheckScrollPosition(true);
}

// Its position in the list is only known after the next layout.
void ScrollRectElementCull::OnEnable() { Later(0, &ScrollRectElementCull::Moved); }

void ScrollRectElementCull::CheckScrollPosition(bool fromInit) {
  if (!scrollRect) return;
  const Rect &view = scrollRect->GetRect(), &ownRect = static_cast<const Rect&>(*transform);
  const float positionInView = view.FromWorld(ownRect.WorldPosition()).y, height = ownRect.Extent().y;
  const float lowEdge = positionInView + ownRect.Low().y, highEdge = lowEdge + height;
  const bool near = lowEdge <= view.Low().y + view.Extent().y + height && highEdge >= view.Low().y - height;
  if (near)
    On(fromInit);
  else
    Off(fromInit);
}

void ScrollRectElementCull::On(bool fromInit) {
  if (on && !fromInit) return;
  on = true;
  if (group) group->alpha = 1;
  for (const Ref<Widget>& graphic : graphics)
    if (graphic) graphic->SetEnabled(true);
}

void ScrollRectElementCull::Off(bool fromInit) {
  if (!on && !fromInit) return;
  on = false;
  if (group) group->alpha = 0;
  for (const Ref<Widget>& graphic : graphics)
    if (graphic) graphic->SetEnabled(false);
}
