#include "game/cards/menus/quests/QuestManager.h"

#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/bundles/AssetManager.h"

namespace {

using FileType = Constants::FileType;
using enum QuestCategory;

struct JSONQuestWrapper {
  std::vector<JSONQuest> quests;
};
FIELDS(JSONQuestWrapper, quests)

template <class T>
std::optional<T> ReadQuestAsset(const TextAsset& text, const char* name) {
  T read;
  if (!text || text->empty() || !Guard("[Quests]", [&] { FromText(*text, name, read); })) return {};
  return read;
}

bool AdsAreShown() { return QvGameManager::Available() && QvGameManager::Instance()->showAds; }

// Days and weeks only end at a trusted time: an offline clock may be wrong. An empty list is filled anyway.
bool PeriodsMayEnd() { return QuestManager::questTracker.activeQuests.empty() || SeasonCalendar::TimeIsTrusted(); }

// The set for a new day or week: the first ones in order, then a random one. Empty if single quests are drawn instead.
std::optional<int> ChooseSet(int& nextSet, int orderedSets, bool randomAfterwards, const std::vector<int>& laterSets,
                             const OrderedMap<int, QuestPool::Quests>& allSets) {
  nextSet = std::max(nextSet, 1);
  if (nextSet <= orderedSets) return nextSet++;
  if (!randomAfterwards || allSets.empty()) return {};
  if (!laterSets.empty()) return Random::OneOf(laterSets);
  return std::next(allSets.begin(), Random::Range(0, int(allSets.size())))->first;
}

}  // namespace

// Loading and saving

void QuestManager::LoadQuestManagerData() {
  AssetManager* assets = AssetManager::IfAvailable();
  if (!ManagerData && assets)
    ManagerData = ReadQuestAsset<QuestManagerData>(assets->LoadQuestManagerData(), "questManager");
}

// If the file is missing or damaged, its previous version is loaded. If there is none, the player gets new quests.
void QuestManager::LoadQuests() {
  if (std::exchange(loaded, true)) return;
  engine::WriteQueue::Finish();
  const std::filesystem::path file = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(FileType::Quests);
  const auto take = [](const std::string& text) {
    QuestTracker read;
    if (!Guard("[Quests] record", [&] { FromText(text, "quests", read); })) return false;
    questTracker = std::move(read);
    return true;
  };
  const auto found = Files::Read(file, take);
  if (found == Files::Found::Closed) loaded = false;  // try again later
  if (found == Files::Found::Damaged || found == Files::Found::Nothing) Files::Read(file.string() + ".old", take);
}

void QuestManager::SaveQuests() {
  if (loaded) FileSave::SavePlain(FileType::Quests, [record = questTracker] { return JsonText(ToJson(record)); });
}

void QuestManager::LoadQuestPool(bool removeExistingQuests) {
  AssetManager* assets = AssetManager::IfAvailable();
  if (questPool || !assets || !UserData::FinishedLoading()) return;
  const auto catalogue = ReadQuestAsset<JSONQuestWrapper>(assets->LoadQuestData(), "quests");
  if (!catalogue) return;
  questPool = std::make_unique<QuestPool>(catalogue->quests, UserData::Instance->Arena());
  if (!removeExistingQuests) return;
  for (const ActiveQuest& quest : questTracker.activeQuests)
    for (const auto& [category, pool] : {std::pair(Daily, &questPool->dailyQuestPool),
                                         {Weekly, &questPool->weeklyQuestPool},
                                         {Special, &questPool->specialQuestPool}})
      if (quest.questCategory == category)
        std::erase_if(*pool, [&](const Quest& other) { return other.questType == quest.questType; });
}

// Checks and periods

void QuestManager::CheckQuests(bool notifyOnCompletion) {
  LoadQuestManagerData();
  if (!ManagerData || !UserData::FinishedLoading()) return;
  LoadQuests();
  if (!loaded) return;
  if (!questTracker.initialized) questTracker.Initialize();
  RestoreLapsed();
  const bool periodsMayEnd = PeriodsMayEnd();  // asked before the list changes, because it depends on it
  RemoveEndedQuests(periodsMayEnd, notifyOnCompletion);
  AddNewQuests(periodsMayEnd);
  VerifyClearQuests();
  SaveQuests();
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (menu && !(questTracker.dailiesChecked && questTracker.weekliesChecked))
    menu->SetNotification(NotifyOption::Quests, true);
}

void QuestManager::RemoveEndedQuests(bool periodsMayEnd, bool notifyOnCompletion) {
  // Quests end together with their day or week, even if the countdowns differ slightly.
  const bool dayIsOver = periodsMayEnd && questTracker.nextDailyQuest.Left() <= 0;
  const bool weekIsOver = periodsMayEnd && questTracker.nextWeeklyQuest.Left() <= 0;
  questTracker.questsToAdd.clear();
  for (int i = int(questTracker.activeQuests.size()) - 1; i >= 0; --i) {
    ActiveQuest& quest = questTracker.activeQuests[i];
    if (quest.questExpire == QuestExpire::Never) continue;
    if (quest.questType == QuestType::WatchAd && !quest.complete && !AdsAreShown())
      RefreshQuest(quest.questID, /*invoke*/ false);  // it couldn't be completed
    if (periodsMayEnd) quest.questTime.UpdateTimeRemaining();
    const bool over = (periodsMayEnd && quest.questTime.timeRemaining <= 0) || (dayIsOver && quest.EndsWithDay()) ||
                      (weekIsOver && quest.EndsWithWeek());
    if ((over && quest.questExpire == QuestExpire::Duration) || quest.ForceRemove()) {
      if (!quest.redeemed) quest.Report("expire");
      if (over && IsUncollected(quest)) questTracker.KeepUncollected(quest);
      questTracker.RemoveActiveQuest(i);
    } else if (notifyOnCompletion && CanBeCollected(quest)) {
      NotifyQuests(true);
    }
  }
}

// Adds the quests that replace removed ones, and those of a new day, week or season.
void QuestManager::AddNewQuests(bool periodsMayEnd) {
  LoadQuestPool(true);
  for (const int trackingID : questTracker.questsToAdd) AddQuestByID(trackingID, Main);
  if (periodsMayEnd) {
    questTracker.nextDailyQuest.UpdateTimeRemaining();
    questTracker.nextWeeklyQuest.UpdateTimeRemaining();
    NewQuest();
  }
  if (ManagerData->useSeasonQuests && (!questTracker.assignedSeasonQuests || questTracker.activeQuests.empty()))
    AddSeasonQuests();
  AddUpdatedSeasonQuests();
}

// If a clock that was ahead has ended quests too early, those that were finished can still be collected.
void QuestManager::RestoreLapsed() {
  for (const ActiveQuest& lapsed : std::exchange(questTracker.lapsedQuests, {})) {
    const bool ofWeek = lapsed.EndsWithWeek();
    const double seconds = double(ofWeek ? ManagerData->weeklyQuestDuration : ManagerData->dailyQuestDuration);
    const int64_t end = lapsed.questTime.lastCheckedTime.AddSeconds(lapsed.questTime.timeRemaining).Ticks();
    const Renewal originalEnd = Renewal::Until(end, TimeSpan::Seconds(seconds).ticks);
    if (!SeasonCalendar::TimeIsTrusted() || originalEnd.Due()) {
      questTracker.lapsedQuests.push_back(lapsed);
      continue;
    }
    ActiveQuest quest = lapsed;
    quest.questID = GenerateQuestID();
    quest.questTime.SetTimeRemaining(float(originalEnd.Left().TotalSeconds()));
    questTracker.activeQuests.insert(questTracker.activeQuests.begin(), quest);
  }
}

void QuestManager::MarkAsSeen() {
  if (questTracker.dailiesChecked && questTracker.weekliesChecked) return;
  questTracker.dailiesChecked = questTracker.weekliesChecked = true;
  SaveQuests();
}

void QuestManager::NewQuest() {
  if (!questPool) return;
  if (questTracker.nextDailyQuest.timeRemaining <= 0) StartDailyPeriod();
  if (questTracker.nextWeeklyQuest.timeRemaining <= 0) StartWeeklyPeriod();
}

bool QuestManager::PeriodIsOver() {
  if (!questPool || !questTracker.initialized || !SeasonCalendar::TimeIsTrusted()) return false;
  return questTracker.nextDailyQuest.Left() <= 0 || questTracker.nextWeeklyQuest.Left() <= 0;
}

void QuestManager::ActivateOneOf(Quests& pool) {
  if (pool.empty()) return;
  const auto chosen = pool.begin() + Random::Range(0, int(pool.size()));
  Activate(*chosen);
  pool.erase(chosen);
}

void QuestManager::StartDailyPeriod() {
  int cap = ManagerData->dailyQuestCap;
  if (AdsAreShown() && questPool->adQuest) {
    Activate(questPool->adQuest);
  } else if (ManagerData->replaceAdQuest && !questPool->dailyQuestPool.empty()) {
    ActivateOneOf(questPool->dailyQuestPool);
    ++cap;
  }

  int nextSet = UserData::Instance->CurrentDailyQuestSet();
  const auto set = ChooseSet(nextSet, ManagerData->ftueDailyQuestSets, ManagerData->useDailyQuestSets,
                             questPool->GetNonFTUEDailySets(), questPool->dailyQuestSets);
  UserData::Instance->SetCurrentDailyQuestSet(nextSet);
  if (set)
    Activate(questPool->GetDailyQuestSet(*set));
  else
    for (int i = 0; i < ManagerData->dailyQuestGrant && questTracker.dailyQuestCount() < cap; ++i)
      ActivateOneOf(questPool->dailyQuestPool);

  Activate(questPool->bonusQuest);
  questTracker.nextDailyQuest = QuestTime(ManagerData->dailyQuestDuration);
  questTracker.dailiesChecked = false;
  NotifyQuests(false);
}

void QuestManager::StartWeeklyPeriod() {
  const QuestManagerData& rules = *ManagerData;
  int nextSet = UserData::Instance->CurrentWeeklyQuestSet();
  const auto set = ChooseSet(nextSet, rules.ftueWeeklyQuestSets, rules.useWeeklyQuestSets,
                             questPool->GetNonFTUEWeeklySets(), questPool->weeklyQuestSets);
  UserData::Instance->SetCurrentWeeklyQuestSet(nextSet);
  if (set)
    Activate(questPool->GetWeeklyQuestSet(*set));
  else
    for (int i = 0; i < rules.weeklyQuestGrant && questTracker.weeklyQuestCount() < rules.weeklyQuestCap; ++i)
      ActivateOneOf(questPool->weeklyQuestPool);
  for (int i = 0; i < rules.specialQuestGrant && questTracker.specialQuestCount() < rules.specialQuestCap; ++i)
    ActivateOneOf(questPool->specialQuestPool);

  Activate(questPool->weeklyBonusQuest);
  questTracker.nextWeeklyQuest = QuestTime(rules.weeklyQuestDuration);
  questTracker.weekliesChecked = !WeeklyEnabled();
  if (WeeklyEnabled()) NotifyQuests(false);
}

void QuestManager::ExpireDailyQuests() {
  LoadQuests();
  questTracker.ExpireDailyQuests();
}

void QuestManager::ExpireWeeklyQuests() {
  LoadQuests();
  questTracker.ExpireWeeklyQuests();
}

// Progress and rewards

void QuestManager::ProgressQuests(QuestType type, int value) {
  LoadQuests();
  if (value == 0) return;
  bool progressed = false;
  for (ActiveQuest& quest : questTracker.activeQuests) {
    if (quest.questType != type || quest.HasSpecifics() || !quest.CheckLockState() || quest.IsHidden()) continue;
    quest.Progress(value);
    progressed = true;
  }
  if (!progressed) return;
  SaveQuests();  // together with what the player has just won
  QuestsUpdated.Raise();
}

// A quest is only paid once: its reward and `redeemed` are saved together.
bool QuestManager::RedeemQuest(int questID) {
  if (!UserData::FinishedLoading() || !Inventory::FinishedLoading()) return false;
  LoadQuests();
  callRefreshDisplay = false;
  for (int i = int(questTracker.activeQuests.size()) - 1; i >= 0; --i) {
    ActiveQuest& quest = questTracker.activeQuests[i];
    if (quest.questID != questID || !IsUncollected(quest)) continue;
    // The ad quest counts towards the daily bonus, too, although VerifyClearQuests() ignores it.
    if (quest.CountsTowardsBonus()) ProgressQuests(QuestType::ClearDaily, 1);
    quest.Complete();  // last, because it may move the quest in memory
  }
  VerifyClearQuests();  // before CheckQuests() may remove the quest, so that bonuses count it
  CheckQuests(true);
  QuestsUpdated.Raise();
  if (callRefreshDisplay) RefreshDisplay.Raise();
  return true;
}

void QuestManager::RefreshQuest(int questID, bool invoke) {
  LoadQuestPool(true);
  if (!questPool) return;
  for (ActiveQuest& quest : questTracker.activeQuests) {
    if (quest.questID != questID || quest.complete) continue;  // it may have been completed during the ad
    const bool daily = IsOneOf(quest.questCategory, {Ad, Daily});
    if (!daily && quest.questCategory != Weekly) continue;
    // Candidates: quests of its kind that the player doesn't have, with another task.
    Quests others;
    for (const auto& [set, quests] : daily ? questPool->dailyQuestSets : questPool->weeklyQuestSets)
      for (const Quest& other : quests)
        if (!questTracker.HasQuestActive(other.trackingID) &&
            std::pair(other.questType, other.questTarget) != std::pair(quest.questType, quest.questTarget))
          others.push_back(other);
    if (!others.empty()) quest.Refresh(Random::OneOf(others));
  }
  SaveQuests();
  if (invoke) QuestsUpdated.Raise();
}

void QuestManager::VerifyClearQuests() {
  if (!ManagerData || !questTracker.initialized) return;
  const auto redeemed = [](QuestCategory category) {
    return int(std::ranges::count_if(questTracker.activeQuests, [&](const ActiveQuest& quest) {
      return quest.questCategory == category && quest.redeemed;
    }));
  };
  const int mainQuests = int(std::ranges::count_if(questTracker.completedQuests, [](const ActiveQuest& quest) {
    return quest.questCategory == Main && !quest.isPlaceholder;
  }));
  for (ActiveQuest& quest : questTracker.activeQuests) {
    int count = 0;
    if (const auto category = quest.CountedByBonus()) count = redeemed(*category);
    if (quest.questCategory == Main && quest.questType == QuestType::ClearMain) count = mainQuests;
    if (quest.questProgress < count) quest.SetProgress(count);
  }
}

// Queries

int QuestManager::GenerateQuestID() {
  constexpr int idCount = 1000;
  int id = Random::Range(0, idCount);
  for (int tried = 0; tried < idCount && questTracker.IDInUse(id); ++tried) id = (id + 1) % idCount;
  return id;
}

ActiveQuest QuestManager::GetActiveQuest(int questID) {
  for (const ActiveQuest& quest : questTracker.activeQuests)
    if (quest.questID == questID) return quest;
  return {};
}

std::string QuestManager::GetTimeUntilWeeklyQuest(int week) {
  const int weekIndex = week >= 2 && week <= 4 ? week - 1 : 0;
  for (const ActiveQuest& quest : questTracker.activeQuests)
    if (IsOneOf(quest.questCategory,
                {QuestCategory(int(WeekOne) + weekIndex), QuestCategory(int(WeekOneBonus) + weekIndex)}))
      return quest.lockedTime.DisplayTimeRemaining(true, true, true, false, false, false);  // days, hours
  return "";
}

std::vector<QuestCategory> QuestManager::CompletedCategories() {
  LoadQuests();
  std::vector<QuestCategory> categories;
  for (const ActiveQuest& quest : questTracker.activeQuests)
    if (quest.complete) categories.push_back(quest.questCategory);
  return categories;
}

bool QuestManager::IsListed(ActiveQuest& quest) {
  return !quest.IsHidden() && (WeeklyEnabled() || !quest.EndsWithWeek());
}

bool QuestManager::CompletedTutorialQuest() {
  return std::ranges::any_of(questTracker.activeQuests, [](const ActiveQuest& quest) {
    return quest.questCategory == Tutorial && IsUncollected(quest);
  });
}

bool QuestManager::CompletedQuestWithID(int id) {
  return std::ranges::any_of(questTracker.activeQuests,
                             [&](const ActiveQuest& quest) { return quest.questID == id && IsUncollected(quest); });
}

bool QuestManager::CompletedQuestOfType(int questType) {
  return std::ranges::any_of(questTracker.activeQuests, [&](const ActiveQuest& quest) {
    return int(quest.questType) == questType && IsUncollected(quest);
  });
}

void QuestManager::NotifyQuests(bool redeemableQuest) {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->SetNotification(NotifyOption::Quests, true);
  const bool toCollect = std::ranges::any_of(questTracker.activeQuests, &QuestManager::CanBeCollected);
  menu->SetNotification(NotifyOption::QuestRedeemable, redeemableQuest || toCollect);
}

// The list

void QuestTracker::RemoveActiveQuest(int index) {
  ActiveQuest& quest = activeQuests[index];
  const bool payer = StandardUIConditions::IsPayer();
  const bool finished = (quest.redeemed && quest.questExpire == QuestExpire::OnRedeem) ||
                        (quest.complete && quest.questExpire == QuestExpire::OnComplete) ||
                        (quest.removeForPayers && payer && quest.IsHidden());
  if (finished) completedQuests.push_back(quest);
  const int replacement = payer ? quest.replacedByIDPayer : quest.replacedByID;
  if (replacement >= 1) questsToAdd.push_back(replacement);
  activeQuests.erase(activeQuests.begin() + index);
  QuestManager::callRefreshDisplay = true;
}

void QuestTracker::KeepUncollected(const ActiveQuest& quest) {
  constexpr size_t maxLapsedQuests = 8;  // more than a day and a week can leave uncollected
  lapsedQuests.push_back(quest);
  if (lapsedQuests.size() > maxLapsedQuests) lapsedQuests.erase(lapsedQuests.begin());
}

void QuestTracker::ExpireDailyQuests() {
  for (ActiveQuest& quest : activeQuests)
    if (quest.EndsWithDay()) quest.questTime.SetTimeRemaining(0);
  nextDailyQuest.SetTimeRemaining(0);
}

void QuestTracker::ExpireWeeklyQuests() {
  for (ActiveQuest& quest : activeQuests)
    if (quest.EndsWithWeek()) quest.questTime.SetTimeRemaining(0);
  nextWeeklyQuest.SetTimeRemaining(0);
}

bool QuestTracker::IDInUse(int questID) const {
  return std::ranges::any_of(activeQuests, [&](const ActiveQuest& quest) { return quest.questID == questID; });
}

bool QuestTracker::HasQuestActive(int trackingID) const {
  return std::ranges::any_of(activeQuests, [&](const ActiveQuest& quest) { return quest.trackingID == trackingID; });
}

bool QuestTracker::HasQuestCompleted(int trackingID) const {
  return std::ranges::any_of(completedQuests, [&](const ActiveQuest& quest) { return quest.trackingID == trackingID; });
}

int QuestTracker::Count(QuestCategory category) const {
  return int(
      std::ranges::count_if(activeQuests, [&](const ActiveQuest& quest) { return quest.questCategory == category; }));
}

bool QuestTracker::dailiesRedeemed() const {
  return std::ranges::all_of(activeQuests,
                             [](const ActiveQuest& quest) { return quest.redeemed || !quest.EndsWithDay(); });
}

bool QuestTracker::weekliesRedeemed() const {
  return std::ranges::all_of(activeQuests,
                             [](const ActiveQuest& quest) { return quest.redeemed || !quest.EndsWithWeek(); });
}
