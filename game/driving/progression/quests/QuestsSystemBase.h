#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/progression/quests/QuestProgress.h"
#include "game/shared/core/OutcomeEvent.h"
#include "game/shared/startup/bundles/DataAssets.h"

// A quest as defined by content. A game's own quests add more fields.
struct QuestDataBase {
  int QuestID = 0;
  std::string QuestTitle;
  int QuestType = 0;    // what counts for the quest; each game has its own types
  int NumRequired = 0;  // how much of it is needed
  std::string Icon;     // icon of the theme

  std::string TranslatedTitle() const;
  virtual ~QuestDataBase() = default;
};
FIELDS(QuestDataBase, QuestID, QuestTitle, QuestType, NumRequired, Icon)

using Quests = std::vector<std::shared_ptr<const QuestDataBase>>;

// All available quests. When the version changes, today's quests are chosen again.
class QuestsDataBaseSO {
 public:
  int version = 0;
  virtual ~QuestsDataBaseSO() = default;
  virtual Quests GetDailyQuestsData() const = 0;
  virtual Quests GetBonusQuestsData() const = 0;
};

// Chooses the quests of each UTC day, and tracks their progress and rewards. It doesn't know what the types of quests
// mean: each game derives its own system, which reports progress and gives the rewards.
class QuestsSystemBase : public StrictSingleton<QuestsSystemBase> {
 public:
  // Set by content. After a change, raise the `version` of the quest data, since the progress saved today wouldn't fit.
  int _numDailyQuests = 3, _numBonusQuests = 3;
  bool _randomizeQuestsDaily = false;  // otherwise the first ones in the list are used every day

  Event<int> OnQuestProgressFinished, OnQuestRewardAccepted;  // (quest id)
  Event<> OnQuestsReset;
  OutcomeEvent<> OnQuestDataReady;  // listeners that are added later are called immediately

  using IsQuestValidCallback = std::function<bool(const QuestDataBase&)>;  // whether a report counts for this quest

  bool IsQuestDataReady() const { return _questData != nullptr; }
  // Don't call these before this component has started. Otherwise OnQuestDataReady never fires for listeners that are
  // already waiting.
  const Quests& GetCurrentDailyQuests() { return GetQuests(/*daily*/ true); }
  const Quests& GetCurrentBonusQuests() { return GetQuests(/*daily*/ false); }
  std::vector<float> GetCurrentDailyQuestsProgress() const;
  std::vector<float> GetCurrentBonusQuestsProgress() const;
  void AddQuestProgress(float questProgressIncrement, int questType, const IsQuestValidCallback& isQuestValid);

  bool IsDailyQuestProgressCompleted(int questId) const;
  bool IsBonusQuestProgressCompleted(int questId) const;
  bool IsDailyQuestRewardsAccepted(int questId) const;
  bool IsBonusQuestRewardsAccepted(int questId) const;
  bool DailyQuestsHaveOutstandingRewards() const;
  bool BonusQuestsHaveOutstandingReward() const;
  bool HasClaimableReward() const { return DailyQuestsHaveOutstandingRewards() || BonusQuestsHaveOutstandingReward(); }
  bool HasClaimableReward(int questId) const;
  void OnDailyQuestRewardsAccepted(int questId);  // claims the rewards
  void OnBonusQuestRewardsAccepted(int questId);

  TimeSpan GetTimeUntilDailyQuestsReset() const;
  TimeSpan GetTimeUntilBonusQuestsReset() const { return GetTimeUntilDailyQuestsReset(); }
  void ResetQuests();

  QuestsSystemBase();
  void OnStart() override;
  void OnDestroy() override { TearDownQuestsCallbacks(); }
  MEMBERS(QuestsSystemBase, Component, _numDailyQuests, _numBonusQuests, _randomizeQuestsDaily)

 protected:
  // Implemented by a game's own system
  virtual std::optional<TextAsset> QuestDataAsset() const;  // empty until the bundles are ready
  virtual std::unique_ptr<QuestsDataBaseSO> ReadQuestData(const std::string& text) const = 0;
  virtual void InitializeQuestsCallbacks() = 0;  // subscribes to events about what the player does
  virtual void TearDownQuestsCallbacks() {}
  virtual void AddQuestRewards(const QuestDataBase& quest) = 0;
  virtual void OnQuestsInitialized() = 0;

  Quests _currentDailyQuests, _currentBonusQuests;

 private:
  // The daily or the bonus quests, with their saved progress
  struct Set {
    const char* name;
    const Quests& quests;
    const QuestProgress::List<float>& progress;
    const QuestProgress::List<bool>&finished, &accepted;
  };
  Set Daily() const {
    return {.name = "daily",
            .quests = _currentDailyQuests,
            .progress = _questProgress.CurrentDailyQuestsProgress,
            .finished = _questProgress.CurrentDailyQuestsFinished,
            .accepted = _questProgress.DailyQuestsRewardsAccepted};
  }
  Set Bonus() const {
    return {.name = "bonus",
            .quests = _currentBonusQuests,
            .progress = _questProgress.CurrentBonusQuestsProgress,
            .finished = _questProgress.CurrentBonusQuestsFinished,
            .accepted = _questProgress.BonusQuestsRewardsAccepted};
  }

  bool LoadQuestData();                        // returns false if it is loaded already, or if the bundles aren't ready
  const Quests& GetQuests(bool isDailyQuest);  // starts a new day first if necessary
  void ChooseQuests();
  Quests GetQuestData(int numQuests, const Quests& allQuests) const;  // picks the day's quests from a list
  bool Completed(const Set& set, int questId) const;
  bool Accepted(const Set& set, int questId) const;
  bool HaveOutstandingRewards(const Set& set) const;
  bool HasClaimableReward(const Set& set, size_t index) const;
  void Claim(const Set& set, int questId);

  std::unique_ptr<QuestsDataBaseSO> _questData;  // null until it has been read
  bool _questsChosen = false;
  bool _isClaiming = false;  // a reward is being given
  QuestProgress _questProgress;
};
