#include "game/progression/quests/QuestsSystemBase.h"

REGISTER(QuestsSystemBase)
bool QuestsSystemBase::IsQuestDataReady() const {
  NotBuilt("QuestsSystemBase::IsQuestDataReady");
  return {};
}
QuestsSystemBase::Quests QuestsSystemBase::GetCurrentDailyQuests() {
  NotBuilt("QuestsSystemBase::GetCurrentDailyQuests");
  return {};
}
QuestsSystemBase::Quests QuestsSystemBase::GetCurrentBonusQuests() {
  NotBuilt("QuestsSystemBase::GetCurrentBonusQuests");
  return {};
}
void QuestsSystemBase::AddQuestProgress(float, int, const IsQuestValidCallback&) {
  NotBuilt("QuestsSystemBase::AddQuestProgress");
}
bool QuestsSystemBase::IsDailyQuestProgressCompleted(int) const {
  NotBuilt("QuestsSystemBase::IsDailyQuestProgressCompleted");
  return {};
}
bool QuestsSystemBase::IsBonusQuestProgressCompleted(int) const {
  NotBuilt("QuestsSystemBase::IsBonusQuestProgressCompleted");
  return {};
}
void QuestsSystemBase::ResetQuests() { NotBuilt("QuestsSystemBase::ResetQuests"); }
