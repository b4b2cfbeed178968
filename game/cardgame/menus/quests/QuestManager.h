#pragma once
#include "game/Game.h"

// Which list a quest belongs to.
enum class QuestCategory : int {
  Ad,
  Daily,
  Weekly,
  Special,
  Bonus,
  Sample,
  WeeklyBonus,
  Tutorial,
  WeekOne,
  WeekTwo,
  WeekThree,
  WeekFour,
  WeekOneBonus,
  WeekTwoBonus,
  WeekThreeBonus,
  WeekFourBonus,
  Main
};

// The quests of the card game.
class QuestManager {
 public:
  using QuestCategory = ::QuestCategory;

  static void NewSeason();
  static std::vector<QuestCategory> CompletedCategories();  // of the active quests that are complete
};
