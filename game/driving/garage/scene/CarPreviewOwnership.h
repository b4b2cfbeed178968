#pragma once
#include "game/Game.h"

// Returns the car cards from the carousel, which shows them, to the list that owns them, in the list's order.
struct CarPreviewOwnership {
  template <class T>
  static void Reclaim(SceneObject* owner, const std::vector<Ref<T>>& items) {
    int index = 0;
    for (const Ref<T>& item : items) {
      if (!item) continue;
      if (item->object->Parent() != owner) item->object->SetParent(owner, false);
      item->object->SetSiblingIndex(index++);
    }
  }
};
