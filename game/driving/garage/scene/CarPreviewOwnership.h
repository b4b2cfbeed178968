#pragma once
#include "game/Game.h"

// Cards travel between the list that owns them and the carousel that shows them.
struct CarPreviewOwnership {
  // Brings them back below their owner, in their order.
  template <class T>
  static void Reclaim(SceneObject* owner, const std::vector<Ref<T>>& items) {
    int place = 0;
    for (const Ref<T>& item : items) {
      if (!item) continue;
      if (item->object->Parent() != owner) item->object->SetParent(owner, false);
      item->object->SetSiblingIndex(place++);
    }
  }
};
