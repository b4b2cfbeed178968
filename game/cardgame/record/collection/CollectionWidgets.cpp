/*
 * Registers four components of the card collection and defines their methods. The bodies pass
 * their own names to NotBuilt and change no state of the widgets. Some are called by the
 * collection's code and others, such as OnCreate, OnEnable and OnStart, are lifecycle hooks.
 */
#include "game/cardgame/record/collection/CollectionWidgets.h"

// The registrations stand at file scope, outside any function, one for each component class
// defined here. A further widget in this file needs its own line.
REGISTER(InventoryPrefab)
REGISTER(RosterCardContainer)
REGISTER(InventoryStyleSpacing)
REGISTER(NewCardListener)

void InventoryPrefab::Initialize(const std::string&, const std::string&, const std::string&) {
  NotBuilt("InventoryPrefab::Initialize");
}
void InventoryPrefab::ChangeVisibility(bool, bool, bool, bool) { NotBuilt("InventoryPrefab::ChangeVisibility"); }

void RosterCardContainer::Initialize(const std::string&, const std::string&, const std::string&, int) {
  NotBuilt("RosterCardContainer::Initialize");
}
// InventoryDisplay has a pair of the same names, also with an int for disabling and no argument
// for enabling. Change the signatures together if calls are to be passed from one to the other.
void RosterCardContainer::DisablePlayerPrefabInteraction(int) {
  NotBuilt("RosterCardContainer::DisablePlayerPrefabInteraction");
}
void RosterCardContainer::EnablePlayerPrefabInteraction() {
  NotBuilt("RosterCardContainer::EnablePlayerPrefabInteraction");
}
void RosterCardContainer::TutorialAdvanceEnableInteraction() {
  NotBuilt("RosterCardContainer::TutorialAdvanceEnableInteraction");
}

void InventoryStyleSpacing::OnCreate() { NotBuilt("InventoryStyleSpacing::OnCreate"); }

void NewCardListener::Show(int) { NotBuilt("NewCardListener::Show"); }
void NewCardListener::ShowIfLive(bool) { NotBuilt("NewCardListener::ShowIfLive"); }
void NewCardListener::OnEnable() { NotBuilt("NewCardListener::OnEnable"); }
void NewCardListener::OnStart() { NotBuilt("NewCardListener::OnStart"); }
