#include "game/driving/progression/quests/QuestProgress.h"

namespace {

constexpr const char* pastDaysKey = "questDaysLeft";
constexpr size_t maxPastDays = 4;

using PastDays = OrderedMap<int, PastQuestDay>;  // by QuestProgress::Day(), in the order in which they were saved

}  // namespace

void QuestProgress::SaveDay() {
  if (CurrentQuestsVersion < 0) return;  // the player has had no quests yet
  PastDays days = QuestSaveFile().Get<PastDays>(pastDaysKey);
  days.erase(Day());
  days[Day()] = {.version = CurrentQuestsVersion,
                 .dailyProgress = CurrentDailyQuestsProgress.Get(),
                 .bonusProgress = CurrentBonusQuestsProgress.Get(),
                 .dailyFinished = CurrentDailyQuestsFinished.Get(),
                 .bonusFinished = CurrentBonusQuestsFinished.Get(),
                 .dailyAccepted = DailyQuestsRewardsAccepted.Get(),
                 .bonusAccepted = BonusQuestsRewardsAccepted.Get()};
  if (days.size() > maxPastDays) days.erase(days.begin());
  QuestSaveFile().Set(pastDaysKey, days);
}

void QuestProgress::RestoreDay() {
  const PastDays days = QuestSaveFile().Get<PastDays>(pastDaysKey);
  const PastQuestDay* day = Lookup(days, Day());
  if (!day || day->version != CurrentQuestsVersion) return;
  CurrentDailyQuestsProgress.Replace(day->dailyProgress);
  CurrentBonusQuestsProgress.Replace(day->bonusProgress);
  CurrentDailyQuestsFinished.Replace(day->dailyFinished);
  CurrentBonusQuestsFinished.Replace(day->bonusFinished);
  DailyQuestsRewardsAccepted.Replace(day->dailyAccepted);
  BonusQuestsRewardsAccepted.Replace(day->bonusAccepted);
}
