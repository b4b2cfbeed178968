#pragma once
#include <utility>
#include <vector>

#include "game/cards/record/PlayerInfoInGame.h"

struct PlayerInfoStatic;

// The match history stores these as numbers, so a new one comes last, right before None. Invites between friends
// contain the names.
enum class MatchType {
  New,              // against the computer, for trophies
  Rematch,          // the same opponent once more
  Tutorial,         // the first match, which the player always wins
  Tutorial2,        // the second match with a guide
  Multiplayer,      // against another player, online
  Coop,             // co-op with the computer
  MultiplayerCoop,  // co-op with another player, online
  SpecialEvent,
  CoopTutorial,
  None
};

// How a match ended: None if the other player left. No match ends in a Draw so far, and GameController::SettleMatch has
// no rule for it. The match history stores these as numbers, too, so a new one comes last.
enum class MatchResult { None, Win, Lose, Draw };

// How far the guide to the first chests has come (FTUE: first-time user experience). Keep the order, because code
// checks whether the player is past a step.
enum class ChestFTUEState {
  ShowFirstChest,
  ChestPrefabClicked,
  ChestUnlockTimerStart,
  ChestUnlockTimerEnd,
  ChestOpenForRewardCollection,
  RewardsCollected,
  OpenUpgradePage,
  OpenStatWindow,
  RosterClicked,
  CardSelected,
  CardUpgraded,
  HomeClicked,
  PlayClicked,
  ArenaSelected,
  ShowSecondChest,
  SecondChestPrefabClicked,
  SecondChestUnlockTimerStart,
  SecondChestUnlockTimerEnd,
  SecondChestOpenForRewardCollection,
  SecondRewardsCollected,
  Resting  // the guide pauses until the menu is opened again, so that other guides can run
};

// The cards of both sides: first the player's, then as many of the opponent's, in the order in which they face each
// other.
using MatchupList = std::vector<std::pair<const PlayerInfoStatic*, PlayerInfoInGame>>;
