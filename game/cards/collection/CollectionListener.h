#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The header of the collection. Shows how many cards were found, and how they are sorted.
class CollectionListener : public Component {
 public:
  Ref<Text> collectionCount, sortModeText;

  void UpdateCollectionDisplay();
  void ChangeSortMode();
  void OnStart() override;
  MEMBERS(CollectionListener, Component, collectionCount, sortModeText, ChangeSortMode)

 private:
  void ShowSortMode();
};
