#include "game/driving/garage/scene/CarDragDisabler.h"

namespace UI {

REGISTER(CarDragDisabler)

void CarDragDisabler::OnCreate() {
  ScrollView* view = Get<ScrollView>();
  if (!view) return LogError("[CarDragDisabler] {} has no ScrollView", object->name);
  view->onBeginDrag.Add(this, &CarDragDisabler::OnDragBegan);
  view->onEndDrag.Add(this, &CarDragDisabler::OnDragEnded);
}

}  // namespace UI
