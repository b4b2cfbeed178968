#pragma once
#include "engine/base/DateTime.h"
#include "game/driving/progression/quests/QuestProgress.h"
#include "game/shared/core/OutcomeEvent.h"
#include "game/shared/startup/bundles/DataAssets.h"

// A quest as content defines it. A game's own quests add further fields.
struct QuestDataBase {
  int QuestID = 0;
  std::string QuestTitle;
  int QuestType = 0, NumRequired = 0;  // what counts for it, and how much of it is asked for
  std::string Icon;                    // of the theme

  std::string TranslatedTitle() const;
  virtual ~QuestDataBase() = default;
};
FIELDS(QuestDataBase, QuestID, QuestTitle, QuestType, NumRequired, Icon)

using Quests = std::vector<std::shared_ptr<const QuestDataBase>>;

// All quests that there are. When the version changes, new quests begin at once.
class QuestsDataBaseSO {
 public:
  int version = 0;
  virtual ~QuestsDataBaseSO() = default;
  virtual Quests GetDailyQuestsData() const = 0;
  virtual Quests GetBonusQuestsData() const = 0;
};

// Gives the player new quests every UTC day, counts what he does for them, and hands out their rewards. It does not
// know what the kinds of quests mean: a game derives its own system, tells it what the player did, and pays.
class QuestsSystemBase : public StrictSingleton<QuestsSystemBase> {
 public:
  // What content sets. A change needs the next `version` of the quest data: what is stored of today would not fit it.
  int _numDailyQuests = 3, _numBonusQuests = 3;
  bool _randomizeQuestsDaily = false;  // else the first ones are the quests of every day

  // (quest id)
  Event<int> OnQuestProgressFinished, OnQuestRewardAccepted;
  Event<> OnQuestsReset;
  OutcomeEvent<> OnQuestDataReady;  // those who join later are called at once

  using IsQuestValidCallback = std::function<bool(const QuestDataBase&)>;  // does a report count for this quest?

  bool IsQuestDataReady() const { return _initialized && _questData; }
  // Not before this component has started: else OnQuestDataReady is never raised for those who wait for it already.
  const Quests& GetCurrentDailyQuests() { return GetQuests(true); }
  const Quests& GetCurrentBonusQuests() { return GetQuests(false); }
  std::vector<float> GetCurrentDailyQuestsProgress() const;
  std::vector<float> GetCurrentBonusQuestsProgress() const;
  void AddQuestProgress(float questProgressIncrement, int questType, const IsQuestValidCallback& isQuestValid);

  bool IsDailyQuestProgressCompleted(int questId) const;
  bool IsBonusQuestProgressCompleted(int questId) const;
  bool IsDailyQuestRewardsAccepted(int questId) const;
  bool IsBonusQuestRewardsAccepted(int questId) const;
  bool DailyQuestsHaveOutstandingRewards() const;
  bool BonusQuestsHaveOutstandingReward() const;
  bool RewardWaits() const { return DailyQuestsHaveOutstandingRewards() || BonusQuestsHaveOutstandingReward(); }
  bool RewardWaits(int questId) const;
  void OnDailyQuestRewardsAccepted(int questId);  // claims
  void OnBonusQuestRewardsAccepted(int questId);

  TimeSpan GetTimeUntilDailyQuestsReset() const;
  TimeSpan GetTimeUntilBonusQuestsReset() const { return GetTimeUntilDailyQuestsReset(); }
  void ResetQuests();

  QuestsSystemBase();
  void OnStart() override;
  void OnDestroy() override { TearDownQuestsCallbacks(); }
  MEMBERS(QuestsSystemBase, Component, _numDailyQuests, _numBonusQuests, _randomizeQuestsDaily)

 protected:
  // What a game's own system does
  virtual std::optional<TextAsset> QuestDataAsset() const;  // none while the bundles are not ready
  virtual std::unique_ptr<QuestsDataBaseSO> ReadQuestData(const std::string& text) const = 0;
  virtual void InitializeQuestsCallbacks() = 0;  // joins the events that tell what the player does
  virtual void TearDownQuestsCallbacks() {}
  virtual void AddQuestRewards(const QuestDataBase& quest) = 0;
  virtual void OnQuestsInitialized() = 0;

  Quests _currentDailyQuests, _currentBonusQuests;

 private:
  // The daily or the bonus quests with what is stored of them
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

  bool Initialize(bool fromGetQuests);  // false: also tells that the quests are there
  const Quests& GetQuests(bool isDailyQuest);
  void ChooseQuests();
  Quests GetQuestData(int numQuests, const Quests& allQuests) const;
  bool Completed(const Set& set, int questId) const;
  bool Accepted(const Set& set, int questId) const;
  bool HaveOutstandingRewards(const Set& set) const;
  bool RewardWaits(const Set& set, size_t place) const;
  void Claim(const Set& set, int questId);

  std::unique_ptr<QuestsDataBaseSO> _questData;
  bool _initialized = false;  // _questData has been read
  bool _questsKnown = false;  // today's have been chosen
  QuestProgress _questProgress;
};
