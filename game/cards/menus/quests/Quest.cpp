#include "game/cards/menus/quests/Quest.h"

#include <sstream>

#include "engine/base/Format.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/CardPools.h"
#include "game/cards/record/PlayerInfoStatic.h"

namespace {

// "5_x_7" holds 5 and 7.
std::vector<int> NumbersIn(const std::string& text) {
  std::vector<int> numbers;
  for (const std::string& piece : SplitAt(text, '_'))
    if (const auto number = ParseInteger(piece)) numbers.push_back(int(*number));
  return numbers;
}

bool IsWordCharacter(char c) { return std::isalnum(uint8_t(c)) || c == '_'; }

template <class T>
T ItemOr(const std::vector<T>& list, size_t i, T otherwise) {
  return i < list.size() ? list[i] : otherwise;
}

std::vector<int> SetsAbove(const OrderedMap<int, QuestPool::Quests>& sets, int last) {
  std::vector<int> found;
  for (const auto& [set, quests] : sets)
    if (set > last) found.push_back(set);
  return found;
}

}  // namespace

std::string WithWholeWord(std::string text, std::string_view word, const std::string& value) {
  size_t start = text.find(word);
  while (start != std::string::npos) {
    const size_t end = start + word.size();
    const bool isPartOfWord =
        (start > 0 && IsWordCharacter(text[start - 1])) || (end < text.size() && IsWordCharacter(text[end]));
    if (!isPartOfWord) text.replace(start, word.size(), value);
    start = text.find(word, isPartOfWord ? end : start + value.size());
  }
  return text;
}

QuestReward::QuestReward(QuestRewardType type, int quantity, const std::string& specialIndex,
                         const std::string& display)
    : rewardType(type), rewardQuantity(quantity), specialRewardIndex(NumbersIn(specialIndex)) {
  RollReward();
  // The gap before the icon has one space for each digit of the amount, or two for cards.
  const size_t digits = std::to_string(std::clamp(quantity, 0, 9999)).size();
  rewardDisplay = std::string(type == QuestRewardType::Cards ? 2 : digits, ' ') + display;
}

void QuestReward::RollReward() {
  if (specialRewardIndex.empty()) return;
  if (rewardType != QuestRewardType::Cards) {
    rolledRewardIndex = Random::ForRewards().OneOf(specialRewardIndex);
    return;
  }
  std::vector<int> candidates;
  for (const int index : specialRewardIndex) {
    const bool exists = index >= 0 && size_t(index) < std::size(cardRarities);
    const char* rarity = cardRarities[exists ? index : 0];
    for (const PlayerInfoStatic* card :
         CardPools::GetCardsFromPoolByRarity(CardPools::GetPool(CardPools::allCards), rarity, /*count*/ 1, true))
      candidates.push_back(card->id);
  }
  rolledRewardIndex = candidates.empty() ? -1 : Random::ForRewards().OneOf(candidates);
}

Quest::Quest(const JSONQuest& json, bool& questValid) {
  questValid = false;
  const auto type = ParseAnyCase<QuestType>(json.qType);
  const auto category = ParseAnyCase<QuestCategory>(json.qCategory);
  const auto expire = ParseAnyCase<QuestExpire>(json.qExpire);
  if (!type || !category || !expire || json.qDescription.empty()) return;
  trackingID = json.ID;
  questSet = json.Set;
  questType = *type;
  questCategory = *category;
  questExpire = *expire;
  questTarget = json.qTarget;
  questDescription = json.qDescription;
  allowAddMidseason = json.allowAddMidseason;
  newUsersOnly = json.newUsersOnly;
  resetOnGameEnd = json.gameEndReset;
  resetOnPVPGameLoss = json.pvpGameLossReset;
  resetOnCoopGameLoss = json.coopGameLossReset;
  resetOnEventGameLoss = json.eventGameLossReset;
  resetOnSeasonEnd = json.seasonEndReset;
  rerollOnComplete = json.rerollOnComplete;
  lockDuration = json.lockDuration;
  hideDuration = json.hideDuration;
  isPlaceholder = json.isPlaceholder;
  assignedByPlaceholder = json.assignedByPlaceholder;
  replacedByID = json.replacedByID;
  replacedByIDPayer = json.replacedByIDPayer;
  removeForPayers = json.removeForPayers;

  if (json.rQuantity.size() < json.rType.size() || json.sName.size() < json.sID.size()) return;
  for (size_t i = 0; i < json.rType.size(); ++i) {
    if (json.rQuantity[i] == 0) continue;
    const auto reward = ParseAnyCase<QuestRewardType>(json.rType[i]);
    if (!reward) return;
    questRewards.emplace_back(*reward, json.rQuantity[i], ItemOr(json.rSpecial, i, std::string()),
                              ItemOr(json.rDisplay, i, std::string()));
  }
  for (size_t i = 0; i < json.sID.size(); ++i)
    if (!json.sName[i].empty())
      questSpecifics.push_back({json.sID[i], ItemOr(json.sID2, i, std::string()), json.sName[i]});
  questValid = true;
}

void Quest::SetQuestDescription(const std::string& text) {
  questDescription = WithWholeWord(text, "NUM", std::to_string(questTarget));
}

void Quest::AddSpecifics(const std::string& idList, const std::string& nameList) {
  questSpecifics.clear();
  const std::vector<int> ids = NumbersIn(idList);
  const std::vector<std::string> names = SplitAt(nameList, '_');
  for (size_t i = 0; i < std::min(ids.size(), names.size()); ++i)
    if (!names[i].empty()) questSpecifics.push_back({ids[i], "", names[i]});
}

bool Quest::CanAdd() const {
  return !assignedByPlaceholder && !(newUsersOnly && StandardUIConditions::HasClaimedAnyQuest());
}

QuestPool::QuestPool(const std::vector<JSONQuest>& catalogue, int arena) {
  for (const JSONQuest& entry : catalogue) {
    if (arena < entry.minArena || arena > entry.maxArena) continue;
    bool valid = false;
    const Quest quest(entry, valid);
    if (valid)
      Add(quest);
    else
      LogWarning("[Quests] quest {} is left out: a word is unknown, or something is missing", entry.ID);
  }
}

void QuestPool::Add(const Quest& quest) {
  using enum QuestCategory;
  switch (quest.questCategory) {
    case Ad:
      adQuest = quest;
      break;
    case Daily:
      AddDailyQuest(quest.questSet, quest);
      break;
    case Weekly:
      AddWeeklyQuest(quest.questSet, quest);
      break;
    case Special:
      AddSpecialQuest(quest.questSet, quest);
      break;
    case Bonus:
      bonusQuest = quest;
      break;
    case WeeklyBonus:
      weeklyBonusQuest = quest;
      break;
    case Tutorial:
      tutorialQuest = quest;
      break;
    case WeekOne:
    case WeekTwo:
    case WeekThree:
    case WeekFour:
      weekQuests[int(quest.questCategory) - int(WeekOne)].push_back(quest);
      break;
    case WeekOneBonus:
    case WeekTwoBonus:
    case WeekThreeBonus:
    case WeekFourBonus:
      weekBonusQuests[int(quest.questCategory) - int(WeekOneBonus)] = quest;
      break;
    case Main:
      mainQuests.push_back(quest);
      break;
    case Sample:
      break;
  }
}

void QuestPool::AddTo(Quests& pool, OrderedMap<int, Quests>& sets, int set, const Quest& quest) {
  pool.push_back(quest);
  sets[set].push_back(quest);
}

std::vector<int> QuestPool::GetNonFTUEDailySets() const {
  return SetsAbove(dailyQuestSets, QuestManager::ManagerData ? QuestManager::ManagerData->ftueDailyQuestSets : 0);
}

std::vector<int> QuestPool::GetNonFTUEWeeklySets() const {
  return SetsAbove(weeklyQuestSets, QuestManager::ManagerData ? QuestManager::ManagerData->ftueWeeklyQuestSets : 0);
}
