#pragma once
#include "engine/interface/Text.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/matches/ArenaInfo.h"
#include "game/cards/record/matches/MatchType.h"

namespace engine {
class Rect;
}
class KxScrollSnapBehaviour;
class PlayerPrefab;
class RosterCardContainer;

// Shows the player's line-up above the collection. Matches don't need it: they take the line-up from LineUps.
class RosterSection : public Component {
 public:
  Ref<SceneObject> inventoryItemContainer;  // parent of the slots
  Ref<SceneObject> strikerContainer;        // template for a slot
  // Always null so far, since no caller of UpdateSelected() passes `keepInstanceFortutorial`.
  Ref<PlayerPrefab> playerPrefabForTutorial;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  Ref<Text> pullText;             // total pull of the line-up
  bool ScrollToSelection = true;  // a tap on a card scrolls to its type; otherwise it opens the card

  virtual const ::Roster* Roster() const;  // by type, the card in each slot; null until the cards are loaded
  // Shows the card in its slot.
  virtual void UpdateSelected(const PlayerInfoStatic* card, int rosterSlot, bool keepInstanceFortutorial,
                              bool inEventRoster);
  virtual void UpdateLevel() {}  // the tiles already update themselves
  Ref<RosterCardContainer> GetRosterCardContainer(const PlayerInfoStatic* card, int rosterSlot) const;
  Ref<Rect> ShowFingerPointOnCards(bool isActive);
  void UpdateTutorialRosterClick();
  void ScrollToSection(const std::string& playerType);  // or to the top if the type has none
  void ShowNewSlot(const PlayerInfoStatic* card);       // scrolls there, and lets the card land in its slot

  void OnStart() override;
  MEMBERS(RosterSection, Component, inventoryItemContainer, strikerContainer, scrollSnap, pullText, ScrollToSelection)

 protected:
  void CreateSlots(bool inEventRoster);
  void ShowPull();
  void LandInSlot(const PlayerInfoStatic* card, float delay);
  void Tapped(const PlayerInfoStatic* card, bool inEventRoster);
};
