#include "game/driving/progression/quests/QuestProgress.h"

namespace {

constexpr const char* leftDaysKey = "questDaysLeft";
constexpr size_t mostLeftDays = 4;

using LeftDays = OrderedMap<int, LeftQuestDay>;

}  // namespace

void QuestProgress::LeaveDay() {
  if (CurrentQuestsVersion < 0) return;  // the player has had no quests yet
  LeftDays days = QuestSaveFile().Get<LeftDays>(leftDaysKey);
  days.erase(Day());
  days[Day()] = {.version = CurrentQuestsVersion,
                 .dailyProgress = CurrentDailyQuestsProgress.Get(),
                 .bonusProgress = CurrentBonusQuestsProgress.Get(),
                 .dailyFinished = CurrentDailyQuestsFinished.Get(),
                 .bonusFinished = CurrentBonusQuestsFinished.Get(),
                 .dailyAccepted = DailyQuestsRewardsAccepted.Get(),
                 .bonusAccepted = BonusQuestsRewardsAccepted.Get()};
  if (days.size() > mostLeftDays) days.erase(days.begin());
  QuestSaveFile().Set(leftDaysKey, days);
}

void QuestProgress::ReturnToDay() {
  const LeftDays days = QuestSaveFile().Get<LeftDays>(leftDaysKey);
  const LeftQuestDay* day = Lookup(days, Day());
  if (!day || day->version != CurrentQuestsVersion) return;
  CurrentDailyQuestsProgress.Replace(day->dailyProgress);
  CurrentBonusQuestsProgress.Replace(day->bonusProgress);
  CurrentDailyQuestsFinished.Replace(day->dailyFinished);
  CurrentBonusQuestsFinished.Replace(day->bonusFinished);
  DailyQuestsRewardsAccepted.Replace(day->dailyAccepted);
  BonusQuestsRewardsAccepted.Replace(day->bonusAccepted);
}
