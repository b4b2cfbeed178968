#pragma once
#include "game/Game.h"

class RosterCardContainer;
struct PlayerInfoStatic;

// Puts one card into the line-up: shows the places it can take, and who would leave. A tap on one of them does it.
class RosterSwapWindow : public Component {
 public:
  Ref<SceneObject> cardContainer;           // shows the card that comes
  Ref<SceneObject> strikerContainer;        // a place, copied for each
  Ref<SceneObject> inventoryItemContainer;  // holds the copies
  bool eventWindow = false;                 // for the line-up of the event that is open

  void Initialize(const PlayerInfoStatic* playerInfo);

  void OnStart() override;
  MEMBERS(RosterSwapWindow, Component, cardContainer, strikerContainer, inventoryItemContainer, eventWindow)

 private:
  void AddPlace(const PlayerInfoStatic* holder, int rosterSlot);
  void SwapCard(int rosterSlot);
  void SwapCardEvent(int rosterSlot);
  void Close();

  const PlayerInfoStatic* playerInfo = nullptr;  // that comes
};

// Rocks what it sits on, for ever: here is something to tap.
class WiggleUI : public Component {
 public:
  void OnStart() override;
  void OnFixedUpdate() override;
  MEMBERS(WiggleUI, Component)

 private:
  float randomizer = 0;  // seconds: not all rock alike
};
