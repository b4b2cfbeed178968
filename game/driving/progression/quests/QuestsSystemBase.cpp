#include "game/driving/progression/quests/QuestsSystemBase.h"

#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(QuestsSystemBase)

namespace {

constexpr const char* QUEST_DATA_NAME = "QuestData.asset";

// Returns the index of a quest in its list, or −1 if it isn't a current quest.
int IndexOfQuest(const Quests& quests, int questId) {
  for (size_t i = 0; i < quests.size(); ++i)
    if (quests[i]->QuestID == questId) return int(i);
  return -1;
}

// The seed must stay the same all day, since progress is saved by a quest's index in the selection. After a change
// here, or to the order of the quest data, raise the data's `version`. Otherwise progress is given to other quests.
uint64_t SeedOfDay(DateTime day) { return uint64_t(day.Year() % 10000 * 16384 | day.Month() << 8 | day.Day()); }

}  // namespace

std::string QuestDataBase::TranslatedTitle() const {
  return LocalizationManager::Translate(fmt::format("Quest{}", QuestID), QuestTitle, XMLDatabase::Quests);
}

QuestsSystemBase::QuestsSystemBase()
    : OnQuestDataReady([]() -> OutcomeEvent<>::Outcome {
        const QuestsSystemBase* system = IfAvailable();
        if (!system || !system->_questsChosen) return {};  // not ready
        return std::tuple<>();                             // ready
      }) {}

// Startup

void QuestsSystemBase::OnStart() {
  StrictSingleton::OnStart();
  // The bundles must be loaded by now, and nothing may have asked for quests yet. Otherwise OnQuestsInitialized() never
  // runs, and OnQuestDataReady only reaches listeners that are added later.
  const bool loadedNow = LoadQuestData();
  if (loadedNow) {
    GetCurrentDailyQuests();  // both choose the quests, and start a new day if necessary
    GetCurrentBonusQuests();
    _questsChosen = true;  // also if the data is damaged, and there are none
    OnQuestsInitialized();
    OnQuestDataReady.Raise();
  }
  InitializeQuestsCallbacks();  // last, because these callbacks would count the login of a new day twice
}

std::optional<TextAsset> QuestsSystemBase::QuestDataAsset() const {
  if (!AssetManager::Available() || !AssetManager::AssetBundlesReady()) return {};
  return AssetManager::Instance()->LoadQuestDataSO(BundleType::Data, QUEST_DATA_NAME);
}

bool QuestsSystemBase::LoadQuestData() {
  if (_questData) return false;
  const std::optional<TextAsset> asset = QuestDataAsset();
  if (!asset) return false;
  if (*asset) Guard("[QuestsSystemBase] quest data", [&] { _questData = ReadQuestData(**asset); });
  if (!_questData) LogError("Questdata failed to load! QuestData.asset is not present in the asset bundle.");
  return true;
}

// The day's quests

const Quests& QuestsSystemBase::GetQuests(bool isDailyQuest) {
  LoadQuestData();
  if (!_questData) {
    LogError("Tried to get quests before asset bundles are initialized!");
    static const Quests none;
    return none;
  }
  const DateTime now = GameClock::UtcNow();
  const bool isNewDay = _questProgress.CurrentQuestDay != now.Day() ||
                        _questProgress.CurrentQuestMonth != now.Month() ||
                        _questProgress.CurrentQuestYear != now.Year();
  if (_questProgress.CurrentQuestsVersion != _questData->version || (isNewDay && !_isClaiming))
    ResetQuests();
  else if (!_questsChosen)
    ChooseQuests();
  return isDailyQuest ? _currentDailyQuests : _currentBonusQuests;
}

void QuestsSystemBase::ChooseQuests() {
  _currentDailyQuests = GetQuestData(_numDailyQuests, _questData->GetDailyQuestsData());
  _currentBonusQuests = GetQuestData(_numBonusQuests, _questData->GetBonusQuestsData());
  _questsChosen = true;
}

void QuestsSystemBase::ResetQuests() {
  LoadQuestData();
  if (!_questData) return;
  const DateTime now = GameClock::UtcNow();
  const int previousDay = _questProgress.Day();
  _questProgress.SaveDay();  // under the old date, so before it changes
  _questProgress.CurrentQuestsVersion = _questData->version;
  _questProgress.CurrentQuestDay = now.Day();
  _questProgress.CurrentQuestMonth = now.Month();
  _questProgress.CurrentQuestYear = now.Year();
  ChooseQuests();
  for (const Set& set : {Daily(), Bonus()}) {
    set.accepted.Replace(std::vector<bool>(set.quests.size()));
    set.progress.Replace(std::vector<float>(set.quests.size()));
    set.finished.Replace(std::vector<bool>(set.quests.size()));
  }
  if (_questProgress.Day() != previousDay) _questProgress.RestoreDay();
  OnQuestsReset.Raise();
}

Quests QuestsSystemBase::GetQuestData(int numQuests, const Quests& allQuests) const {
  if (int(allQuests.size()) < numQuests) {
    LogError(
        "Error retrieving daily quests, asked for {} quests, but there are only {} quests in the scriptable object!",
        numQuests, allQuests.size());
    return {};
  }
  if (!_randomizeQuestsDaily) return Quests(allQuests.begin(), allQuests.begin() + numQuests);
  Random::Sequence draws(SeedOfDay(GameClock::UtcNow()));
  Quests chosen;
  while (int(chosen.size()) < numQuests) {
    const auto& quest = allQuests[draws.Range(0, int(allQuests.size()))];
    if (!Contains(chosen, quest)) chosen.push_back(quest);
  }
  return chosen;
}

TimeSpan QuestsSystemBase::GetTimeUntilDailyQuestsReset() const {
  return {TimeSpan::perDay - GameClock::UtcNow().TimeOfDay().ticks};
}

// Progress

std::vector<float> QuestsSystemBase::GetCurrentDailyQuestsProgress() const {
  return IsQuestDataReady() ? _questProgress.CurrentDailyQuestsProgress.Get() : std::vector<float>();
}
std::vector<float> QuestsSystemBase::GetCurrentBonusQuestsProgress() const {
  return IsQuestDataReady() ? _questProgress.CurrentBonusQuestsProgress.Get() : std::vector<float>();
}

void QuestsSystemBase::AddQuestProgress(float questProgressIncrement, int questType,
                                        const IsQuestValidCallback& isQuestValid) {
  for (const Set& set : {Daily(), Bonus()}) {
    if (set.progress.size() != set.quests.size() || set.finished.size() != set.quests.size()) continue;
    for (size_t i = 0; i < set.quests.size(); ++i) {
      const std::shared_ptr<const QuestDataBase> quest = set.quests[i];
      if (quest->QuestType != questType || !isQuestValid(*quest)) continue;
      const float progress = set.progress[i] + questProgressIncrement;
      set.progress.Set(i, progress);
      if (set.finished[i] || progress < float(quest->NumRequired)) continue;
      set.finished.Set(i, true);  // first, because a listener may start the quests of the next day
      OnQuestProgressFinished.Raise(quest->QuestID);
    }
  }
}

bool QuestsSystemBase::Completed(const Set& set, int questId) const {
  const int index = IndexOfQuest(set.quests, questId);
  return IsQuestDataReady() && index >= 0 && set.finished[index];
}
bool QuestsSystemBase::IsDailyQuestProgressCompleted(int questId) const { return Completed(Daily(), questId); }
bool QuestsSystemBase::IsBonusQuestProgressCompleted(int questId) const { return Completed(Bonus(), questId); }

// Rewards

bool QuestsSystemBase::Accepted(const Set& set, int questId) const {
  if (!IsQuestDataReady()) return false;
  const int index = IndexOfQuest(set.quests, questId);
  if (index >= 0) return set.accepted[index];
  LogError("Error checking if {} quest rewards are accepted! The quest with id: {} cannot be found in quest list!",
           set.name, questId);
  return false;
}
bool QuestsSystemBase::IsDailyQuestRewardsAccepted(int questId) const { return Accepted(Daily(), questId); }
bool QuestsSystemBase::IsBonusQuestRewardsAccepted(int questId) const { return Accepted(Bonus(), questId); }

bool QuestsSystemBase::HasClaimableReward(const Set& set, size_t index) const {
  return IsQuestDataReady() && set.progress.size() == set.quests.size() && !set.accepted[index] &&
         set.progress[index] >= float(set.quests[index]->NumRequired);
}
bool QuestsSystemBase::HasClaimableReward(int questId) const {
  for (const Set& set : {Daily(), Bonus()})
    if (const int index = IndexOfQuest(set.quests, questId); index >= 0 && HasClaimableReward(set, size_t(index)))
      return true;
  return false;
}
bool QuestsSystemBase::HaveOutstandingRewards(const Set& set) const {
  for (size_t i = 0; i < set.quests.size(); ++i)
    if (HasClaimableReward(set, i)) return true;
  return false;
}
bool QuestsSystemBase::DailyQuestsHaveOutstandingRewards() const { return HaveOutstandingRewards(Daily()); }
bool QuestsSystemBase::BonusQuestsHaveOutstandingReward() const { return HaveOutstandingRewards(Bonus()); }

void QuestsSystemBase::Claim(const Set& set, int questId) {
  if (!IsQuestDataReady()) return;
  const int index = IndexOfQuest(set.quests, questId);
  if (index < 0)
    return LogError("Error accepting quest rewards! The quest with id: {} cannot be found in quest list!", questId);
  const std::shared_ptr<const QuestDataBase> quest = set.quests[index];
  set.accepted.Set(size_t(index), true);
  // The reward may finish another quest, whose listeners ask for the current quests. After midnight, this must not
  // start the new day yet, because the player can still claim the other rewards on the open screen.
  _isClaiming = true;
  AddQuestRewards(*quest);
  _isClaiming = false;
  OnQuestRewardAccepted.Raise(questId);
}
void QuestsSystemBase::OnDailyQuestRewardsAccepted(int questId) { Claim(Daily(), questId); }
void QuestsSystemBase::OnBonusQuestRewardsAccepted(int questId) { Claim(Bonus(), questId); }
