/*
 * Registers the section and reports each call to NotBuilt. OnStart does not call MakePlaces, so no
 * copies are made in the container. The lookups answer with null, which the caller has to test.
 */
#include "game/cardgame/matches/RosterSection.h"

#include "engine/interface/Rect.h"
#include "game/ui/scrolling/KxScrollSnapBehaviour.h"

REGISTER(RosterSection)

const OrderedMap<std::string, std::vector<const PlayerInfoStatic*>>* RosterSection::Roster() const {
  NotBuilt("RosterSection::Roster");
  // Null means that there is no map at all, which is not the same as a map without kinds; test
  // before walking through it.
  return nullptr;
}
void RosterSection::UpdateSelected(const PlayerInfoStatic*, int, bool, bool) {
  NotBuilt("RosterSection::UpdateSelected");
}
Ref<RosterCardContainer> RosterSection::GetRosterCardContainer(const PlayerInfoStatic*, int) const {
  NotBuilt("RosterSection::GetRosterCardContainer");
  // Becomes an empty Ref: no container for that card and slot.
  return nullptr;
}
Ref<Rect> RosterSection::ShowFingerPointOnCards(bool) {
  NotBuilt("RosterSection::ShowFingerPointOnCards");
  return nullptr;
}
void RosterSection::UpdateTutorialRosterClick() { NotBuilt("RosterSection::UpdateTutorialRosterClick"); }
void RosterSection::ScrollToSection(const std::string&) { NotBuilt("RosterSection::ScrollToSection"); }
void RosterSection::OnStart() { NotBuilt("RosterSection::OnStart"); }
void RosterSection::MakePlaces(bool) { NotBuilt("RosterSection::MakePlaces"); }
