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

  // What the guides of the menus ask, and the quest that one of them may add.
  static bool CompletedTutorialQuest();
  static bool CompletedQuestWithID(int id);
  static bool CompletedQuestOfType(int questType);
  static void AddCustomQuest(int insertIndex, int trackingNumber, const std::string& category,
                             const std::string& questType, int target, int progress, const std::string& description,
                             int gemReward, int coinReward, const std::string& specificIds,
                             const std::string& specificNames, bool resetOnGameEnd, bool resetOnLoss);
};
