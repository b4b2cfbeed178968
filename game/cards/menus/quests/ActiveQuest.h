#pragma once
#include "game/cards/menus/quests/Quest.h"
#include "game/cards/record/events/QuestTime.h"

// A quest that the player has.
struct ActiveQuest : Quest {
  int questID = 0;  // unique among the player's quests
  int questProgress = 0;
  bool complete = false, redeemed = false, hasRefreshed = false;
  int specificIndex = -1;                     // in questSpecifics; −1: it has none
  QuestTime questTime, lockedTime, hideTime;  // until it expires, can be done, can be seen
  std::vector<int> exclusiveIDs;
  std::vector<std::string> exclusiveStrings;

  ActiveQuest() = default;
  explicit ActiveQuest(const Quest& definition);

  void Progress(int value) { SetProgress(questProgress + value); }
  void SetProgress(int value);
  void Complete();  // pays it
  void Refresh(const Quest& newQuest);
  void SelectSpecifics();

  bool CountsTowardsBonus() const;                      // that of the day
  std::optional<QuestCategory> CountedByBonus() const;  // whose redeemed quests this one counts; none: it is no bonus
  // Whether it asks for all quests of a day or week. None of these asks for the main quests alone.
  bool IsClearBonusQuest(bool checkMainOnly) const;
  bool EndsWithDay() const;
  bool EndsWithWeek() const;  // a quest that ends with neither only ends by its own time
  bool HasSpecifics() const { return specificIndex >= 0; }
  bool IsSeasonBased() const;
  bool IsReplacedBySeason() const;
  bool ForceRemove();  // whether it is to be removed from the list
  bool CheckLockState() { return Elapsed(lockedTime); }
  bool CheckHideState() { return Elapsed(hideTime); }
  bool IsHidden() { return !CheckHideState(); }

  std::string GetDescription() const;
  std::string GetLocalizedDescription() const;
  std::string GetRewardString() const;
  void Report(const std::string& type) const;

 private:
  static bool Elapsed(QuestTime& time);
  void CheckQuestCompleted();
};
FIELDS_OF(ActiveQuest, Quest, questID, questProgress, complete, redeemed, hasRefreshed, specificIndex, questTime,
          lockedTime, hideTime, exclusiveIDs, exclusiveStrings)
