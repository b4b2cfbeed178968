#pragma once
#include "game/Game.h"

// Car cards move between the list that owns them and the carousel that shows them.
struct CarPreviewOwnership {
  // Moves the cards back under their owner, in order.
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
