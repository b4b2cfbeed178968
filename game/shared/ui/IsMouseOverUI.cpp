#include "game/shared/ui/IsMouseOverUI.h"

#include "engine/interface/Pointer.h"
#include "engine/platform/Input.h"
#include "engine/scene/Layers.h"

bool IsMouseOverUI::IsPointerOverUIElement() { return IsPointerOverUIElement(GetEventSystemRaycastResults()); }

bool IsMouseOverUI::IsPointerOverUIElement(const std::vector<SceneObject*>& results) {
  static const int UILayer = Layers::Named("UI");
  return std::any_of(results.begin(), results.end(), [](const SceneObject* o) { return o->layer == UILayer; });
}

std::vector<SceneObject*> IsMouseOverUI::GetEventSystemRaycastResults() {
  SceneObject* top = BelowPointer(Input::PointerPosition());
  return top ? std::vector{top} : std::vector<SceneObject*>{};
}
