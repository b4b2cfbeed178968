#pragma once
#include "game/Game.h"

struct PlayerInfoStatic;

// Puts one card into the line-up: shows the places it can take, and who would leave.
class RosterSwapWindow : public Component {
 public:
  Ref<Transform> cardContainer;           // shows the card that comes
  Ref<Transform> strikerContainer;        // a place, copied for each
  Ref<Transform> inventoryItemContainer;  // holds the copies
  bool eventWindow = false;               // for the line-up of the event that is open

  void Initialize(const PlayerInfoStatic* playerInfo);
  MEMBERS(RosterSwapWindow, Component, cardContainer, strikerContainer, inventoryItemContainer, eventWindow)

 private:
  const PlayerInfoStatic* playerInfo = nullptr;
};
