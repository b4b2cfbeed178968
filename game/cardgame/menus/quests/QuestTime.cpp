#include "game/cardgame/menus/quests/QuestTime.h"

void QuestTime::SetTimeRemaining(float) { NotBuilt("QuestTime::SetTimeRemaining"); }
void QuestTime::UpdateTimeRemaining() { NotBuilt("QuestTime::UpdateTimeRemaining"); }
void QuestTime::SetTimeString() { NotBuilt("QuestTime::SetTimeString"); }
void QuestTime::ReadTimeString() { NotBuilt("QuestTime::ReadTimeString"); }
std::string QuestTime::DisplayTimeRemaining(bool, bool, bool, bool, bool, bool) const {
  NotBuilt("QuestTime::DisplayTimeRemaining");
  return "";
}
