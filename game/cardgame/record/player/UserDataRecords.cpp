#include "game/cardgame/record/player/UserData.h"

void UserData::GameEnded(bool) { NotBuilt("UserData::GameEnded"); }
void UserData::CoopGameEnded(int) { NotBuilt("UserData::CoopGameEnded"); }
void UserData::BossResult(int, int, bool, int) { NotBuilt("UserData::BossResult"); }
void UserData::LogRecording(const std::string&) { NotBuilt("UserData::LogRecording"); }
void UserData::ResetRecordingHistory() { NotBuilt("UserData::ResetRecordingHistory"); }
float UserData::GetWinrate(RecordCategory, int) const {
  NotBuilt("UserData::GetWinrate");
  return 0;
}
float UserData::GetTowerWinrate(int, RecordCategory) const {
  NotBuilt("UserData::GetTowerWinrate");
  return 0;
}
float UserData::GetTowerAvgWaves(int, RecordCategory) const {
  NotBuilt("UserData::GetTowerAvgWaves");
  return 0;
}
int UserData::GetTowerTimesUsed(int, RecordCategory) const {
  NotBuilt("UserData::GetTowerTimesUsed");
  return 0;
}
