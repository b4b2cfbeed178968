/*
 * Defines the members of PlayerEvent for special events; those for rewards are in PlayerEvent.cpp,
 * and both share the one class declaration. The bodies pass their names to NotBuilt and do not
 * read the event they are given.
 */
#include "game/cardgame/record/PlayerEvent.h"

void PlayerEvent::StartSpecialEvent(EventID, int, int) { NotBuilt("PlayerEvent::StartSpecialEvent"); }
void PlayerEvent::StartSpecialEventPinch(EventID, int) { NotBuilt("PlayerEvent::StartSpecialEventPinch"); }
void PlayerEvent::RetrySpecialEvent(EventID, int) { NotBuilt("PlayerEvent::RetrySpecialEvent"); }
void PlayerEvent::RetrySpecialEventPinch(EventID, int) { NotBuilt("PlayerEvent::RetrySpecialEventPinch"); }
void PlayerEvent::RetireFromSpecialEvent(EventID) { NotBuilt("PlayerEvent::RetireFromSpecialEvent"); }
// Gives the same fixed text for any event, so the result is never empty and cannot tell two events
// apart.
std::string PlayerEvent::GetUserRosterForTaxonomy(EventID) {
  NotBuilt("PlayerEvent::GetUserRosterForTaxonomy");
  return "playerroster";
}
