/*
 * Defines the questions and setters that belong to a card of the catalogue. All of them are const,
 * the setters too, so they can be called through the const PlayerInfoStatic pointers that tiles
 * and windows hold. Each body passes its qualified name to NotBuilt, and those with a result then
 * return a value-initialised one. No body reads id or an argument, so the answer is the same for
 * all cards.
 */
#include "game/cardgame/record/PlayerInfoStatic.h"

#include "engine/base/Log.h"

using engine::NotBuilt;

// The braces build an empty string, so the caller holds a valid object and can test it with
// empty(). The other functions here that return a string do the same.
std::string PlayerInfoStatic::Name() const {
  NotBuilt("PlayerInfoStatic::Name");
  return {};
}
std::string PlayerInfoStatic::Description3() const {
  NotBuilt("PlayerInfoStatic::Description3");
  return {};
}
std::string PlayerInfoStatic::Rarity() const {
  NotBuilt("PlayerInfoStatic::Rarity");
  return {};
}
std::string PlayerInfoStatic::RarityIconString() const {
  NotBuilt("PlayerInfoStatic::RarityIconString");
  return {};
}
// For a bool the braces mean false, so the card counts as discoverable to a caller of this
// function.
bool PlayerInfoStatic::NonDiscoverable() const {
  NotBuilt("PlayerInfoStatic::NonDiscoverable");
  return {};
}
bool PlayerInfoStatic::VipNonDiscoverable() const {
  NotBuilt("PlayerInfoStatic::VipNonDiscoverable");
  return {};
}
bool PlayerInfoStatic::IsNonDiscoverable(bool) const {
  NotBuilt("PlayerInfoStatic::IsNonDiscoverable");
  return {};
}
bool PlayerInfoStatic::VIPExclusive() const {
  NotBuilt("PlayerInfoStatic::VIPExclusive");
  return {};
}
// For an int the braces mean 0. A caller that uses the result as an index or a divisor has to
// allow for that.
int PlayerInfoStatic::Arena() const {
  NotBuilt("PlayerInfoStatic::Arena");
  return {};
}
bool PlayerInfoStatic::IsLocked() const {
  NotBuilt("PlayerInfoStatic::IsLocked");
  return {};
}
// A const member cannot assign to ordinary fields of the struct such as id. What differs from
// player to player can therefore not be kept in plain fields here, which fits a description that
// is the same for everybody.
void PlayerInfoStatic::SetIsLocked(bool) const { NotBuilt("PlayerInfoStatic::SetIsLocked"); }
bool PlayerInfoStatic::IsNew() const {
  NotBuilt("PlayerInfoStatic::IsNew");
  return {};
}
void PlayerInfoStatic::SetIsNew(bool) const { NotBuilt("PlayerInfoStatic::SetIsNew"); }
bool PlayerInfoStatic::IsSelected() const {
  NotBuilt("PlayerInfoStatic::IsSelected");
  return {};
}
bool PlayerInfoStatic::IsEventSelected() const {
  NotBuilt("PlayerInfoStatic::IsEventSelected");
  return {};
}
bool PlayerInfoStatic::IsEventLocked() const {
  NotBuilt("PlayerInfoStatic::IsEventLocked");
  return {};
}
// Returned by value: the caller gets a vector of its own, here an empty one, and changing it does
// not change the card.
std::vector<int> PlayerInfoStatic::RosterSlots() const {
  NotBuilt("PlayerInfoStatic::RosterSlots");
  return {};
}
void PlayerInfoStatic::SetRosterSlots(int, int) const { NotBuilt("PlayerInfoStatic::SetRosterSlots"); }
void PlayerInfoStatic::SetRosterSlot(int) const { NotBuilt("PlayerInfoStatic::SetRosterSlot"); }
int PlayerInfoStatic::CardCount() const {
  NotBuilt("PlayerInfoStatic::CardCount");
  return {};
}
void PlayerInfoStatic::SetCardCount(int) const { NotBuilt("PlayerInfoStatic::SetCardCount"); }
int PlayerInfoStatic::Level() const {
  NotBuilt("PlayerInfoStatic::Level");
  return {};
}
void PlayerInfoStatic::SetLevel(int) const { NotBuilt("PlayerInfoStatic::SetLevel"); }
int PlayerInfoStatic::GetMaxLevel() const {
  NotBuilt("PlayerInfoStatic::GetMaxLevel");
  return {};
}
// A fixed false, not a comparison of Level() with GetMaxLevel(). Both of those give 0, so
// comparing them at the call would give true where this gives false.
bool PlayerInfoStatic::IsMaxLevel() const {
  NotBuilt("PlayerInfoStatic::IsMaxLevel");
  return {};
}
bool PlayerInfoStatic::IsNeverUpgradable() const {
  NotBuilt("PlayerInfoStatic::IsNeverUpgradable");
  return {};
}
int PlayerInfoStatic::DisplayLevel() const {
  NotBuilt("PlayerInfoStatic::DisplayLevel");
  return {};
}
int PlayerInfoStatic::EventDisplayLevel() const {
  NotBuilt("PlayerInfoStatic::EventDisplayLevel");
  return {};
}
int PlayerInfoStatic::CurrentOverall() const {
  NotBuilt("PlayerInfoStatic::CurrentOverall");
  return {};
}
int PlayerInfoStatic::GetUpgradeCardCost() const {
  NotBuilt("PlayerInfoStatic::GetUpgradeCardCost");
  return {};
}
// The argument has no name and is not read, so the cost is 0 whatever is passed.
int PlayerInfoStatic::GetUpgradeCurrencyCost(int) const {
  NotBuilt("PlayerInfoStatic::GetUpgradeCurrencyCost");
  return {};
}
int PlayerInfoStatic::GetExperienceGains(int) const {
  NotBuilt("PlayerInfoStatic::GetExperienceGains");
  return {};
}
bool PlayerInfoStatic::IsUpgradeable() const {
  NotBuilt("PlayerInfoStatic::IsUpgradeable");
  return {};
}
void PlayerInfoStatic::CheckIfIsUpgradeable() const { NotBuilt("PlayerInfoStatic::CheckIfIsUpgradeable"); }
// Both references are left as they were and the result is 0. A caller has to initialise the two
// ints before the call, or it reads indeterminate values afterwards.
int PlayerInfoStatic::GetPendingUpgrades(int&, int&) const {
  NotBuilt("PlayerInfoStatic::GetPendingUpgrades");
  return {};
}
