#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

class StandardMenuPageToggle;

// A badge with the number of new cards, on the tab of the collection.
class NewCardListener : public Component {
 public:
  Ref<StandardMenuPageToggle> PageToggle;  // locking this tab hides the badge until the number of new cards changes
  Ref<SceneObject> newCardnotificationObject;
  Ref<Text> newCardText;
  int newCardCount = 0;

  void Count(int count);  // sets the number of new cards
  void ShowBadge(bool pageAvailable);
  void OnEnable() override;
  void OnStart() override;
  MEMBERS(NewCardListener, Component, PageToggle, newCardnotificationObject, newCardText)
};
