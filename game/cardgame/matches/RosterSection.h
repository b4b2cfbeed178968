#pragma once
#include "engine/base/OrderedMap.h"
#include "game/cardgame/matches/ArenaInfo.h"
#include "game/cardgame/matches/MatchType.h"

namespace engine {
class Rect;
}
class KxScrollSnapBehaviour;
class PlayerPrefab;
class RosterCardContainer;

// The player's line-up at the head of his collection. Matches don't need it: see LineUps.
class RosterSection : public Component {
 public:
  Ref<SceneObject> inventoryItemContainer;  // where the places are made …
  Ref<SceneObject> strikerContainer;        // … as copies of this one
  Ref<PlayerPrefab> playerPrefabForTutorial;
  Ref<KxScrollSnapBehaviour> scrollSnap;
  bool ScrollToSelection = true;  // a tap on a card leads to its kind, else it opens the card

  virtual const OrderedMap<std::string, std::vector<const PlayerInfoStatic*>>* Roster() const;  // kind → its places
  virtual void UpdateSelected(const PlayerInfoStatic* card, int rosterSlot, bool keepInstanceFortutorial,
                              bool inEventRoster);
  virtual void UpdateLevel() {}
  Ref<RosterCardContainer> GetRosterCardContainer(const PlayerInfoStatic* card, int rosterSlot) const;
  Ref<Rect> ShowFingerPointOnCards(bool isActive);
  void UpdateTutorialRosterClick();
  void ScrollToSection(const std::string& playerType);

  void OnStart() override;
  MEMBERS(RosterSection, Component, inventoryItemContainer, strikerContainer, scrollSnap, ScrollToSelection)

 protected:
  void MakePlaces(bool inEventRoster);
};
