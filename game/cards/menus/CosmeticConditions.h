#pragma once
#include "game/cards/record/player/Cosmetics.h"

// The unlock conditions of cosmetics. If a condition doesn't override ShouldUnlock(), its cosmetic has to be granted
// elsewhere: by the shop, a chest, the season pass, the trophy road or an event.
template <UnlockConditions kind>
struct CosmeticUnlockOf : CosmeticUnlockCondition {
  UnlockConditions UnlockCondition() const override { return kind; }
};

struct CosmeticUnlockAlwaysUnlocked : CosmeticUnlockOf<UnlockConditions::AlwaysUnlocked> {
  bool ShouldUnlock() const override { return true; }
  bool ShouldAiUnlock() const override { return true; }
};

struct CosmeticUnlockDefeatBoss : CosmeticUnlockOf<UnlockConditions::DefeatBoss> {
  std::string bossName;
  int bossId = -1;  // negative = never unlocked
  int minDefeats = 5;

  std::optional<int> Defeats() const;  // empty if the player hasn't met the boss
  bool ShouldUnlock() const override;
  bool ShouldAiUnlock() const override;
  std::string GetUnlockInfoString() const override;
  std::string GetUnlockSpecificText() const override { return bossName; }
};
FIELDS(CosmeticUnlockDefeatBoss, bossName, bossId, minDefeats)

struct CosmeticUnlockGetCard : CosmeticUnlockOf<UnlockConditions::GetCard> {
  int cardId = 0;

  bool ShouldUnlock() const override;
  bool ShouldAiUnlock() const override;
  std::string GetUnlockInfoString() const override;
};
FIELDS(CosmeticUnlockGetCard, cardId)

struct CosmeticUnlockBuyInShop : CosmeticUnlockOf<UnlockConditions::BuyInShop> {
  bool ShouldAiUnlock() const override;
  std::string GetUnlockInfoString() const override;
};

struct CosmeticUnlockBattlePass : CosmeticUnlockOf<UnlockConditions::BattlePass> {
  int battlePassSeason = 0;  // the pass that contains it; see SeasonCalendar::PassNumber()

  bool ShouldAiUnlock() const override;
  std::string GetUnlockInfoString() const override;
};
FIELDS(CosmeticUnlockBattlePass, battlePassSeason)

struct CosmeticUnlockTrophyRoad : CosmeticUnlockOf<UnlockConditions::TrophyRoad> {
  std::string GetUnlockInfoString() const override;
};

// For the next two, the player has to exceed the number; reaching it is not enough.
struct CosmeticUnlockCoopWaves : CosmeticUnlockOf<UnlockConditions::CoopWaves> {
  int minWaves = 0;

  bool ShouldUnlock() const override;
  bool ShouldAiUnlock() const override;
  std::string GetUnlockInfoString() const override;
};
FIELDS(CosmeticUnlockCoopWaves, minWaves)

struct CosmeticUnlockWinGames : CosmeticUnlockOf<UnlockConditions::WinGames> {
  int minWins = 0;

  static int Wins();  // the player's total
  bool ShouldUnlock() const override;
  bool ShouldAiUnlock() const override;
  std::string GetUnlockInfoString() const override;
};
FIELDS(CosmeticUnlockWinGames, minWins)

struct CosmeticUnlockNotUnlockable : CosmeticUnlockOf<UnlockConditions::NotUnlockable> {};

struct CosmeticUnlockSpecialEvent : CosmeticUnlockOf<UnlockConditions::SpecialEvent> {
  std::string GetUnlockInfoString() const override;
};
