// Quests that are added by a season or a guide, or that replace others.
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/CardReport.h"

int QuestTracker::RemoveSeasonQuests() {
  return int(std::erase_if(activeQuests, [](const ActiveQuest& quest) {
    return quest.IsSeasonBased() || quest.questExpire == QuestExpire::Season;
  }));
}

int QuestTracker::RemoveOtherQuestsOnNewSeason() {
  return int(std::erase_if(activeQuests, [](const ActiveQuest& quest) {
    return quest.IsReplacedBySeason() || quest.questExpire == QuestExpire::Season;
  }));
}

void QuestTracker::SendExpireEventOnNewSeason(int expired) {
  if (expired > 0)
    CardReport::Send("Achievement", {.counter = "quest", .type = "expire_all", .game_mode = std::to_string(expired)});
}

void QuestManager::AddSeasonQuests() {
  LoadQuestPool(true);
  const int removed = questTracker.RemoveSeasonQuests();
  QuestTracker::SendExpireEventOnNewSeason(removed + questTracker.RemoveOtherQuestsOnNewSeason());
  if (!questPool) return;
  for (const Quests& week : questPool->weekQuests)
    for (const Quest& quest : week)
      if (quest.CanAdd()) Activate(quest);
  for (const auto& bonus : questPool->weekBonusQuests) Activate(bonus);
  questTracker.assignedSeasonQuests = true;
}

void QuestManager::AddUpdatedSeasonQuests() {
  if (!questPool || !ManagerData) return;
  const auto isNew = [](const Quest& quest) {
    return quest.CanAddMidseason() && questTracker.CanAddMidseason(quest.trackingID);
  };
  std::vector<ActiveQuest>& active = questTracker.activeQuests;
  const size_t index =
      ManagerData->midseasonInsertIndex < 0 ? active.size() : size_t(ManagerData->midseasonInsertIndex);
  for (const Quests& week : questPool->weekQuests)
    for (const Quest& quest : week)
      if (isNew(quest)) active.insert(active.begin() + long(std::min(index, active.size())), ActiveQuest(quest));
  for (const Quest& quest : questPool->mainQuests)
    if (isNew(quest)) Activate(quest);
}

void QuestManager::NewSeason() {
  LoadQuestManagerData();
  LoadQuests();
  if (ManagerData && ManagerData->useSeasonQuests) AddSeasonQuests();
  ResetPerSeasonQuests();
  SaveQuests();
}

void QuestManager::ResetPerSeasonQuests() {
  for (ActiveQuest& quest : questTracker.activeQuests)
    if (!quest.complete && !quest.redeemed && quest.resetOnSeasonEnd) quest.questProgress = 0;
}

// Inserts the quest before the first placeholder. It is taken from the list of its week; `Main` and `Sample` both stand
// for the main quests.
void QuestManager::AddQuestByID(int trackingID, QuestCategory category) {
  callRefreshDisplay = true;
  if (!questPool) return;
  const bool ofWeek = category >= QuestCategory::WeekOne && category <= QuestCategory::WeekFour;
  if (!ofWeek && !IsOneOf(category, {QuestCategory::Sample, QuestCategory::Main})) return;
  const Quests& quests =
      ofWeek ? questPool->weekQuests[int(category) - int(QuestCategory::WeekOne)] : questPool->mainQuests;
  const auto found = std::ranges::find(quests, trackingID, &Quest::trackingID);
  if (found == quests.end())
    return LogWarning("[Quests] there is no quest {} to take the place of another", trackingID);
  std::vector<ActiveQuest>& active = questTracker.activeQuests;
  active.insert(std::ranges::find(active, true, &ActiveQuest::isPlaceholder), ActiveQuest(*found));
}

void QuestManager::AddCustomQuest(int insertIndex, int trackingNumber, const std::string& category,
                                  const std::string& questType, int target, int progress,
                                  const std::string& description, int gemReward, int coinReward,
                                  const std::string& specificIds, const std::string& specificNames, bool resetOnGameEnd,
                                  bool resetOnLoss) {
  LoadQuestManagerData();
  LoadQuests();
  if (!questTracker.initialized) questTracker.Initialize();
  const auto read = [&](const std::string& word, auto otherwise) {
    const auto known = ParseAnyCase<decltype(otherwise)>(word);
    if (!known && !word.empty()) LogWarning("[Quests] quest {} of a guide: no such word: {}", trackingNumber, word);
    return known.value_or(otherwise);
  };
  Quest quest;
  quest.questCategory = read(category, QuestCategory::Tutorial);
  quest.questType = read(questType, QuestType::PlayAnyGame);
  quest.questExpire = QuestExpire::Season;
  quest.trackingID = std::max(trackingNumber, 0);
  quest.questTarget = std::max(target, 0);
  quest.questDescription = description;
  quest.resetOnGameEnd = resetOnGameEnd;
  quest.resetOnPVPGameLoss = resetOnLoss;
  if (!specificIds.empty() && !specificNames.empty()) quest.AddSpecifics(specificIds, specificNames);
  if (gemReward > 0) quest.questRewards.emplace_back(QuestRewardType::Gems, gemReward, "", "<sprite=0>");
  if (coinReward > 0) quest.questRewards.emplace_back(QuestRewardType::Gold, coinReward, "", "<sprite=1>");

  ActiveQuest active(quest);
  if (progress >= 0) active.SetProgress(progress);
  std::vector<ActiveQuest>& all = questTracker.activeQuests;
  auto position = all.end();
  if (insertIndex >= 0 && !all.empty()) position = all.begin() + std::min(insertIndex, int(all.size()) - 1);
  all.insert(position, std::move(active));
}
