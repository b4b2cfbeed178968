#pragma once
#include "game/core/Singleton.h"

struct QuestDataBase {
  int QuestID = 0;
  std::string QuestTitle;
  int QuestType = 0, NumRequired = 0;
  std::string Icon;

  virtual ~QuestDataBase() = default;
};
FIELDS(QuestDataBase, QuestID, QuestTitle, QuestType, NumRequired, Icon)

// The day's quests: which ones, how far, and what has been claimed.
class QuestsSystemBase : public StrictSingleton<QuestsSystemBase> {
 public:
  using Quests = std::vector<std::shared_ptr<QuestDataBase>>;
  using IsQuestValidCallback = std::function<bool(const QuestDataBase&)>;
  Event<int> OnQuestProgressFinished, OnQuestRewardAccepted;
  Event<> OnQuestsReset;

  bool IsQuestDataReady() const;
  Quests GetCurrentDailyQuests();
  Quests GetCurrentBonusQuests();
  void AddQuestProgress(float increment, int questType, const IsQuestValidCallback& isQuestValid);
  bool IsDailyQuestProgressCompleted(int questId) const;
  bool IsBonusQuestProgressCompleted(int questId) const;
  void ResetQuests();
  MEMBERS(QuestsSystemBase, Component)
};
