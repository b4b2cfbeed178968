#include "game/cards/guides/TutorialDB.h"

#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/menus/quests/QuestManager.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/chests/ChestSaveContainer.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/store/deals/DailyDeals.h"

namespace {

// Parameters are strings. If one isn't a number, it counts as 0.
int IntAt(const std::vector<std::string>& params, size_t i) {
  return i < params.size() ? int(ParseInteger(params[i]).value_or(0)) : 0;
}

bool BoolAt(const std::vector<std::string>& params, size_t i) {
  return i < params.size() && LowerCase(params[i]) == "true";
}

bool Between(int value, const std::vector<std::string>& params) {
  return IntAt(params, 0) <= value && value <= IntAt(params, 1);
}

}  // namespace

// Timings

bool TutorialDB::TutorialTriggerTiming::Matches(const std::vector<std::string>& external,
                                                const std::string& myID) const {
  const auto inLineUp = [&](size_t param) {
    return IntAt(timingParams, param) >= 0 && Inventory::FinishedLoading() &&
           Inventory::Instance()->IsPlayerInActiveRoster(IntAt(timingParams, param));
  };
  switch (timing) {
    case TriggerTiming::SpecificCardEarned:
      return std::ranges::any_of(external,
                                 [&](const std::string& id) { return ParseInteger(id) == IntAt(timingParams, 0); });
    case TriggerTiming::DetermineReward:
      return !external.empty() && IntAt(external, 0) == IntAt(timingParams, 0);
    case TriggerTiming::ChestOpened:
      return !external.empty() && !timingParams.empty() && external[0] == timingParams[0];
    case TriggerTiming::StartMatchmaking:
      if (external.empty() || timingParams.empty() || external[0] != timingParams[0]) return false;
      // Then come the ids of up to two cards. One of them has to be in the line-up.
      if (timingParams.size() < 2 || IntAt(timingParams, 1) < 0) return true;
      return inLineUp(1) || (timingParams.size() > 2 && inLineUp(2));
    case TriggerTiming::FollowUp:
      return !external.empty() && external[0] == myID;
    case TriggerTiming::Startup:
    case TriggerTiming::StandardMenu:
    case TriggerTiming::PostBattle:
    case TriggerTiming::TicketEarned:
    case TriggerTiming::StandardMenuUI:
      break;
  }
  if (!timingParams.empty()) LogError("[Guides] {} takes no parameters: it always fits", NameOf(timing));
  return true;
}

bool TutorialDB::TutorialStep::TimingValid(TriggerTiming timing, const std::vector<std::string>& externalTimingParams,
                                           const std::string& myID) const {
  return std::ranges::any_of(triggerTimings, [&](const TutorialTriggerTiming& entry) {
    return entry.timing == timing && entry.Matches(externalTimingParams, myID);
  });
}

// Conditions

bool TutorialDB::TutorialTriggerCondition::Holds() const {
  const std::vector<std::string>& p = conditionParams;
  const UserData* user = UserData::FinishedLoading() ? UserData::Instance.Get() : nullptr;
  Inventory* cards = Inventory::FinishedLoading() ? Inventory::Instance() : nullptr;
  const ChestSaveContainer* chests = ChestSaveContainer::IfAvailable();

  struct Rule {
    TriggerCondition condition;
    size_t params;  // with fewer, the condition is true
    std::function<bool()> holds;
  };
  using enum TriggerCondition;
  const Rule rules[] = {
      {None, 0, [] { return true; }},
      {FirstLaunch, 0, [] { return true; }},  // true at any launch; a finished guide doesn't start again anyway
      {CanUpgrade, 0, [&] { return cards && !cards->upgradeableCards.empty(); }},
      // Still true after the first upgrades, until the critical multiplier exceeds 100 %.
      {NeverUpgraded, 0, [&] { return ProjectControl::GetPlayerCritMultiplier() <= 1; }},
      {TutorialQuestComplete, 0, [&] { return QuestManager::CompletedTutorialQuest(); }},
      {NoQuestsRedeemed, 0, [&] { return !PlayerPrefsHandler::Instance()->SkipQuestTutorial(); }},
      {BlockTutorial, 0, [&] { return false; }},
      {SpecificPlayerLocked, 3,
       [&] {
         const int id = IntAt(p, 0), least = IntAt(p, 1), most = IntAt(p, 2);
         if (!cards) return false;
         if (least < 1 && most < 1) return !cards->IsPlayerUnlocked(id);
         return least <= cards->GetPlayerCopies(id) && cards->GetPlayerCopies(id) <= most;
       }},
      {ArenaRange, 2, [&] { return user && Between(user->Arena(), p); }},
      {CassetteQueueEmpty, 2,  // whether to empty the queue, and whether the condition is true then
       [&] {
         MenuTutorialController* guides = MenuTutorialController::IfAvailable();
         if (!guides || !guides->PlayCustomRecording()) return true;
         if (!BoolAt(p, 0)) return false;
         guides->ClearRecordingQueue();
         return BoolAt(p, 1);
       }},
      {TrophyRange, 2, [&] { return user && Between(user->TotalTrophies(), p); }},
      {Wins, 1, [&] { return user && user->GetVictories(RecordCategory::AllTime) >= IntAt(p, 0); }},
      {SpecificPlayerRoster, 3,  // the card, whether it should be in the line-up, and in which slot (−1 = any)
       [&] { return cards && cards->IsPlayerInActiveRoster(IntAt(p, 0), IntAt(p, 2)) == BoolAt(p, 1); }},
      {HasChests, 0, [&] { return chests && !chests->IsEmpty(); }},
      {ChestInSlot, 2, [&] { return chests && chests->ChestInSlot(IntAt(p, 0), IntAt(p, 1)); }},
      {CanClaimArenaReward, 1,
       [&] {
         // −1 = any reward that can be claimed. A single reward counts even before the player has earned it.
         const int id = IntAt(p, 0);
         return user && (id < 0 ? user->CanClaimTrophyReward() : !user->HasReceivedReward(id));
       }},
      {PlayerUpgradable, 1, [&] { return cards && cards->IsPlayerUpgradeable(IntAt(p, 0)); }},
      {TriggerCondition::TutorialProgress, 2,  // true until the player has reached that step
       [&] { return !user || user->userDataInfo.tutorialProgress.GetTutorialCompletion(p[0]) < IntAt(p, 1); }},
      {NoArenaRewardClaimed, 0, [&] { return user && user->ClaimedTrophyRewardsCount() == 0; }},
      {CanClaimDailyCheckIn, 0, [&] { return DailyCheckInController::RewardsHandler().IsDailyRewardAvailable(); }},
      {SpecificQuestComplete, 2,
       [&] {
         const int id = IntAt(p, 0), type = IntAt(p, 1);
         return (id < 0 || QuestManager::CompletedQuestWithID(id)) &&
                (type < 0 || QuestManager::CompletedQuestOfType(type));
       }},
      {PlayerIsLevel, 2, [&] { return cards && cards->GetPlayerLevel(IntAt(p, 0)) == IntAt(p, 1); }},
      {CoinRange, 2, [&] { return user && Between(user->FreemiumCurrency(), p); }},
      {StrongerCardWaits, 0, [&] { return cards && cards->BestCardForLineUp(); }},
      {PlaysLeft, 0, [&] { return PlayerPrefsHandler::Instance()->CoopModeCount() > 0; }},
      {FreeDealWaits, 0, [&] { return DailyDeals::Instance && DailyDeals::Instance->IsFreeDealAvailable(); }},
  };
  static_assert(std::size(rules) == CountUpTo<StrongerCardWaits>());
  const auto rule = std::ranges::find(rules, condition, &Rule::condition);
  if (rule != std::end(rules) && p.size() >= rule->params) return rule->holds();
  LogError("[Guides] {} has no rule, or too few parameters: it always holds", NameOf(condition));
  return true;
}

bool TutorialDB::TutorialStep::ConditionsValid(int& failStepOverride) const {
  failStepOverride = conditionFailStep;
  bool all = true;
  for (const TutorialTriggerCondition& condition : triggerConditions) {
    if (condition.Holds()) continue;
    all = false;
    if (condition.specificFailStep > 0) failStepOverride = condition.specificFailStep;
  }
  return all;
}

// Tags and counters

// tools/cards/data/cards.py writes the texts of the guides with the same tags, and fails if two of them are equal.
void TutorialDB::Init() {
  for (size_t i = 0; i < tutorialSteps.size(); ++i) tutorialSteps[i].SetStepTag(assetName + std::to_string(i));
}

void TutorialDB::TutorialStep::InitEvents() {
  for (size_t i = 0; i < tutorialEvents.size(); ++i) tutorialEvents[i].InitEvent(stepTag, int(i));
}

void TutorialDB::TutorialEvent::InitEvent(const std::string& stepTag, int index) {
  numActions = 0;
  triggered = false;
  eventTag = stepTag + std::to_string(index);
}

bool TutorialDB::TutorialEvent::RequiredActionTaken() {
  ++numActions;
  return numActions >= requiredActionCount && !triggered;
}
