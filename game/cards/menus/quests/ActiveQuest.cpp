#include "game/cards/menus/quests/ActiveQuest.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/core/text/Say.h"

namespace {

// The card that a reward gives. It is drawn again if it belongs to a later arena or doesn't exist.
const PlayerInfoStatic* CardOf(QuestReward& reward, const UserData& user) {
  constexpr int maxRedraws = 4;
  const auto drawnCard = [&] { return Inventory::Instance()->GetPlayerInfoStatic(reward.rolledRewardIndex); };
  const PlayerInfoStatic* card = drawnCard();
  for (int i = 0; i < maxRedraws && (!card || card->arena > user.Arena()); ++i) {
    reward.RollReward();
    card = drawnCard();
  }
  return card;
}

}  // namespace

ActiveQuest::ActiveQuest(const Quest& definition) : Quest(definition) {
  // These only matter until the player gets the quest.
  questSet = 0;
  allowAddMidseason = newUsersOnly = false;
  lockDuration = hideDuration = 0;
  SetQuestDescription(definition.questDescription);
  questID = QuestManager::GenerateQuestID();

  const int64_t now = GameClock::UtcNowTicks();
  const auto secondsTo = [&](int64_t ticks) { return float(double(ticks - now) / TimeSpan::perSecond); };
  const auto settings = QuestManager::ManagerData.value_or(QuestManager::QuestManagerData());
  using enum QuestCategory;
  if (IsSeasonBased())
    questTime = QuestTime(secondsTo(ProjectControl::GetSeasonEndTimeTicks()));
  else if (EndsWithWeek())
    questTime = QuestTime(settings.weeklyQuestDuration);
  else if (questCategory == Main)
    questTime = QuestTime(0);  // no time limit; QuestExpire::Duration would remove such a quest at once
  else
    questTime = QuestTime(settings.dailyQuestDuration);
  const float sinceSeasonStart = std::max(-secondsTo(ProjectControl::GetSeasonStartTimeTicks()), 0.f);
  lockedTime = QuestTime(std::max(float(definition.lockDuration) - sinceSeasonStart, 0.f));
  hideTime = QuestTime(float(definition.hideDuration));
  SelectSpecifics();
  Report("begin");
}

void ActiveQuest::SelectSpecifics() {
  specificIndex = questSpecifics.empty() ? -1 : Random::Range(0, int(questSpecifics.size()));
  if (specificIndex >= 0)
    SetQuestDescription(WithWholeWord(questDescription, "REPLACE", questSpecifics[specificIndex].entryName));
}

void ActiveQuest::SetProgress(int value) {
  questProgress = value;
  CheckQuestCompleted();
}

void ActiveQuest::CheckQuestCompleted() {
  if (complete || questProgress < questTarget) return;
  complete = true;
  if (QuestManager::IsListed(*this)) QuestManager::NotifyQuests(true);
  Report("complete");
}

void ActiveQuest::Complete() {
  UserData& user = *UserData::Instance;
  int gold = 0, gems = 0, hearts = 0, cards = 0;
  std::string cardText;
  for (QuestReward& reward : questRewards) {
    const int amount = reward.rewardQuantity;
    switch (reward.rewardType) {
      case QuestRewardType::Gold:
        user.Give(UserData::Currency::Coins, amount);
        gold += amount;
        break;
      case QuestRewardType::Gems:
        user.Give(UserData::Currency::Gems, amount);
        gems += amount;
        break;
      case QuestRewardType::Hearts: {
        const int before = user.GetBattlePassPoints();
        user.SetBattlePassPoints(before + amount, /*useDailyCap*/ true, /*allowDecrease*/ false);
        const int gained = user.GetBattlePassPoints() - before;
        hearts += amount;
        QuestManager::ProgressQuests(QuestType::EarnHearts, gained);
        if (gained < amount) ToastInMenu(SayTagged("HeartLimitReached", "Heart Limit Reached!"));
        break;
      }
      case QuestRewardType::Special:
      case QuestRewardType::Cards:
        if (const PlayerInfoStatic* card = CardOf(reward, user)) {
          cardText += fmt::format("{}{}_{}", cardText.empty() ? "" : "_", card->id, amount);
          ++cards;
          Inventory::Instance()->AddCards(card, amount);
        } else {
          LogWarning("[Quests] quest {} has no card to give", trackingID);
        }
        break;
    }
  }
  PlayerPrefsHandler::Instance()->SetSkipQuestTutorial(true);
  redeemed = true;
  CardReport::Send("Search", {.counter = "currency_grant",
                              .type = "finish_quest",
                              .game_mode = fmt::format("{}_{}_0_0_{}", gold, gems, hearts),
                              .end_state = Inventory::UpdateEndStateCardString(cardText, cards),
                              .currentLevel = trackingID});
  if (rerollOnComplete) Refresh(Quest(*this));  // begins again; a copy, because Refresh() changes this one
  // Last, because a guide may add a quest, which moves this one in memory.
  if (MenuTutorialController* guides = MenuTutorialController::IfAvailable())
    guides->CheckContinueAction(MenuTutorialStep::QuestRedeemed);
}

// The quest keeps its position in the list, its times and its replacements.
void ActiveQuest::Refresh(const Quest& newQuest) {
  Report("refresh");
  questProgress = 0;
  questType = newQuest.questType;
  questCategory = newQuest.questCategory;
  questRewards = newQuest.questRewards;
  questExpire = newQuest.questExpire;
  questTarget = newQuest.questTarget;
  SetQuestDescription(newQuest.questDescription);
  questSpecifics = newQuest.questSpecifics;
  resetOnGameEnd = newQuest.resetOnGameEnd;
  resetOnPVPGameLoss = newQuest.resetOnPVPGameLoss;
  resetOnCoopGameLoss = newQuest.resetOnCoopGameLoss;
  resetOnEventGameLoss = newQuest.resetOnEventGameLoss;
  resetOnSeasonEnd = newQuest.resetOnSeasonEnd;
  trackingID = newQuest.trackingID;
  rerollOnComplete = newQuest.rerollOnComplete;
  hasRefreshed = true;
  complete = redeemed = false;
  SelectSpecifics();
  exclusiveIDs.clear();
  exclusiveStrings.clear();
}

bool ActiveQuest::CountsTowardsBonus() const {
  return !isPlaceholder && IsOneOf(questCategory, {QuestCategory::Ad, QuestCategory::Daily});
}

std::optional<QuestCategory> ActiveQuest::CountedByBonus() const {
  using enum QuestCategory;
  static const std::map<QuestCategory, QuestCategory> counted{
      {Bonus, Daily},          {WeeklyBonus, Weekly},       {WeekOneBonus, WeekOne},
      {WeekTwoBonus, WeekTwo}, {WeekThreeBonus, WeekThree}, {WeekFourBonus, WeekFour}};
  const QuestCategory* category = Lookup(counted, questCategory);
  return category ? std::optional(*category) : std::nullopt;
}

bool ActiveQuest::IsClearBonusQuest(bool checkMainOnly) const {
  return !checkMainOnly && IsOneOf(questType, {QuestType::ClearWeekly, QuestType::ClearDaily});
}

bool ActiveQuest::EndsWithDay() const {
  using enum QuestCategory;
  return IsOneOf(questCategory, {Ad, Daily, Bonus});
}

bool ActiveQuest::EndsWithWeek() const {
  using enum QuestCategory;
  return IsOneOf(questCategory, {Weekly, Special, WeeklyBonus});
}

bool ActiveQuest::IsSeasonBased() const {
  return questCategory >= QuestCategory::WeekOne && questCategory <= QuestCategory::WeekFourBonus;
}

bool ActiveQuest::IsReplacedBySeason() const {
  using enum QuestCategory;
  return IsOneOf(questCategory, {Ad, Daily, Weekly, Bonus, WeeklyBonus});
}

bool ActiveQuest::ForceRemove() {
  if (redeemed && (questCategory == QuestCategory::Tutorial || questExpire == QuestExpire::OnRedeem)) return true;
  if (complete && questExpire == QuestExpire::OnComplete) return true;
  return removeForPayers && StandardUIConditions::IsPayer() && IsHidden();
}

bool ActiveQuest::Elapsed(QuestTime& time) {
  if (time.timeRemaining > 0) time.UpdateTimeRemaining();
  return time.timeRemaining <= 0;
}

std::string ActiveQuest::GetDescription() const {
  return LocalizationManager::IsActive() ? GetLocalizedDescription() : questDescription;
}

std::string ActiveQuest::GetLocalizedDescription() const {
  const std::string format =
      LocalizationManager::Translate(fmt::format("Quest{}", trackingID), "", XMLDatabase::Quests);
  if (format.empty()) {
    LogWarning("Missing localization for Quest{}", trackingID);
    return fmt::format("Quest {}: {}", trackingID, questTarget);
  }
  std::string specific;
  if (specificIndex >= 0 && size_t(specificIndex) < questSpecifics.size())
    specific = LocalizationManager::Translate(questSpecifics[specificIndex].entryName, "", XMLDatabase::Quests);
  return Format(format, questTarget, specific);
}

std::string ActiveQuest::GetRewardString() const {
  std::string text;
  for (size_t i = 0; i < questRewards.size(); ++i) {
    if (i > 0) text += i == 2 ? "\n" : "  ";  // two in the first line
    text += std::to_string(questRewards[i].rewardQuantity) + questRewards[i].rewardDisplay;
  }
  return text;
}

void ActiveQuest::Report(const std::string& type) const {
  CardReport::Send("Achievement", {.counter = "quest",
                                   .type = type,
                                   .game_mode = fmt::format("{}_{}_0", NameOf(questType), NameOf(questCategory)),
                                   .currentLevel = trackingID});
}
