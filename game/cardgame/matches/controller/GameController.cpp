/*
 * Keeps the single GameController and what is known about the match to come: its type, event,
 * overrides and host. SetMatchType stores the type, and the static questions read it back through
 * Instance, so they can be asked anywhere and answer false while there is no controller.
 */
#include "game/cardgame/matches/GameController.h"

REGISTER(GameController)

void GameController::OnCreate() {
  // The first controller to be created wins. A later one removes its own object and leaves
  // Instance alone, so the match data already set survives.
  if (!Instance) {
    Instance = this;
    return;
  }
  LogWarning("Cannot recreate GameController - It already exists");
  Destroy(object);
}

void GameController::OnQuit() { NotBuilt("GameController::OnQuit"); }

void GameController::SetMatchType(MatchType currentMatchType, int eventID) {
  // An event match needs its id, and -1 stands for none. SpecialEvent with -1 changes nothing, so
  // the former type and id stay together; New with -1 passes and stores both.
  if (currentMatchType == MatchType::SpecialEvent && eventID == -1) {
    LogError("Need Special event's event ID.");
    return;
  }
  matchType = currentMatchType;
  SpecialEventID = eventID;
}

void GameController::SetEventOverrides(float critOverride, int resourceOverride) {
  eventCriticalDamage = critOverride;
  eventStartingResources = resourceOverride;
}

// These groups overlap. Multiplayer counts as PvP and as multiplayer, MultiplayerCoop as coop and
// as multiplayer, CoopTutorial as coop and as tutorial; New is PvP but not multiplayer.
bool GameController::MatchIsPvP(MatchType match) { return IsOneOf(match, {MatchType::New, MatchType::Multiplayer}); }
bool GameController::MatchIsCoop(MatchType match) {
  return IsOneOf(match, {MatchType::Coop, MatchType::MultiplayerCoop, MatchType::CoopTutorial});
}
bool GameController::IsMultiplayerMatchtype(MatchType match) {
  return IsOneOf(match, {MatchType::Multiplayer, MatchType::MultiplayerCoop});
}
bool GameController::IsTutorialMatchtype(MatchType match) {
  return IsOneOf(match, {MatchType::Tutorial, MatchType::Tutorial2, MatchType::CoopTutorial});
}

// Instance is tested first, since the right side reads through it.
bool GameController::IsMultiplayerGame() { return Instance && IsMultiplayerMatchtype(Instance->matchType); }
bool GameController::IsCoopGame() { return Instance && MatchIsCoop(Instance->matchType); }
bool GameController::IsPVPGame() { return Instance && MatchIsPvP(Instance->matchType); }
bool GameController::IsTutorialGame() { return Instance && IsTutorialMatchtype(Instance->matchType); }
bool GameController::IsBoostedGame() { return Instance && Instance->boosted; }

void GameController::SetIsPlayerHost(bool value) {
  // The second flag tells a host that was chosen from the default, which is also true after a
  // reset.
  _isPlayerHost = value;
  _isPlayerHostSet = true;
}
void GameController::ResetHostState() {
  _isPlayerHost = true;
  _isPlayerHostSet = false;
}
