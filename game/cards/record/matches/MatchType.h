#pragma once
#include <utility>
#include <vector>

#include "game/cards/record/PlayerInfoInGame.h"

struct PlayerInfoStatic;

// The history of matches holds them as numbers, so a new one comes last, right before None. Players' devices tell each
// other their names.
enum class MatchType {
  New,              // against the computer, for trophies
  Rematch,          // the same opponent once more
  Tutorial,         // the first match, which everybody wins
  Tutorial2,        // the second guided one
  Multiplayer,      // against somebody in a room
  Coop,             // together with the computer
  MultiplayerCoop,  // together with somebody in a room
  SpecialEvent,
  CoopTutorial,
  None
};

// None: the other player left. No match ends in a Draw so far: GameController::SettleMatch has no rule for it. The
// history holds these as numbers, too: a new one comes last.
enum class MatchResult { None, Win, Lose, Draw };

// How far the guide to the first chest has come: in the order of the way, since code asks whether he is past a point.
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
  Resting  // the guide leaves this visit of the menu to others
};

// The cards of both sides: the player's first, then as many of the opponent, each facing its counterpart.
using MatchupList = std::vector<std::pair<const PlayerInfoStatic*, PlayerInfoInGame>>;
