/*
 * Special-event queries and changes of UserData, each passing its own name to NotBuilt. A query
 * then ends in a fixed neutral value: false, 0, an empty string or vector, or an empty optional.
 * The parameters are unnamed, so the event ID has no influence on a result, and userDataInfo is
 * neither read nor written here.
 */
#include "game/cardgame/record/player/UserData.h"

// The two overloads, by EventID and by string, report the same label, so the label alone does not
// tell which one was called.
bool UserData::HasStartedEvent(EventID) const {
  NotBuilt("UserData::HasStartedEvent");
  return false;
}
bool UserData::HasStartedEvent(const std::string&) const {
  NotBuilt("UserData::HasStartedEvent");
  return false;
}
// The win, loss, maximum and retry queries end in 0 for any event ID and do not consult one
// another.
int UserData::SpecialEventWins(EventID) const {
  NotBuilt("UserData::SpecialEventWins");
  return 0;
}
int UserData::SpecialEventLoses(EventID) const {
  NotBuilt("UserData::SpecialEventLoses");
  return 0;
}
int UserData::SpecialEventMaxWins(EventID) const {
  NotBuilt("UserData::SpecialEventMaxWins");
  return 0;
}
int UserData::SpecialEventMaxLoses(EventID) const {
  NotBuilt("UserData::SpecialEventMaxLoses");
  return 0;
}
int UserData::SpecialEventRetries(EventID) const {
  NotBuilt("UserData::SpecialEventRetries");
  return 0;
}
bool UserData::HasFinishedEvent(EventID) const {
  NotBuilt("UserData::HasFinishedEvent");
  return false;
}
// The braces build an empty string, so a caller comparing unique IDs must expect empty text.
std::string UserData::SpecialEventUniqueID(EventID) const {
  NotBuilt("UserData::SpecialEventUniqueID");
  return {};
}
int UserData::SpecialEventUniqueEventID(EventID) const {
  NotBuilt("UserData::SpecialEventUniqueEventID");
  return 0;
}
// An empty vector has no element 0; callers must check the size before indexing by reward.
std::vector<int> UserData::SpecialEventRewardProgress(EventID) const {
  NotBuilt("UserData::SpecialEventRewardProgress");
  return {};
}
bool UserData::HasReceivedSpecialEventReward(EventID, int) const {
  NotBuilt("UserData::HasReceivedSpecialEventReward");
  return false;
}
// The braces give an optional without a value, not one holding an empty vector, so callers must
// test it before reading the roster.
std::optional<std::vector<CardAndLevel>> UserData::GetSpecialEventPlayerRoster(EventID) const {
  NotBuilt("UserData::GetSpecialEventPlayerRoster");
  return {};
}
bool UserData::GetIsPlayerEventLocked(EventID, int) const {
  NotBuilt("UserData::GetIsPlayerEventLocked");
  return false;
}
bool UserData::HasPlayedAIOpponentProfileID(EventID, int) const {
  NotBuilt("UserData::HasPlayedAIOpponentProfileID");
  return false;
}
void UserData::OnNewSpecialEventStarted(const SpecialEventInfo&) { NotBuilt("UserData::OnNewSpecialEventStarted"); }
void UserData::OnSpecialEventGameStart(EventID) { NotBuilt("UserData::OnSpecialEventGameStart"); }
void UserData::OnSpecialEventGameOver(EventID, MatchResult) { NotBuilt("UserData::OnSpecialEventGameOver"); }
void UserData::OnSpecialEventDevMenu(EventID, MatchResult) { NotBuilt("UserData::OnSpecialEventDevMenu"); }
void UserData::OnSpecialEventMatchWin(EventID) { NotBuilt("UserData::OnSpecialEventMatchWin"); }
void UserData::OnSpecialEventMatchLose(EventID) { NotBuilt("UserData::OnSpecialEventMatchLose"); }
void UserData::UndoOnSpecialEventMatchLose(EventID) { NotBuilt("UserData::UndoOnSpecialEventMatchLose"); }
void UserData::RetireFromSpecialEvent(EventID) { NotBuilt("UserData::RetireFromSpecialEvent"); }
void UserData::RetrySpecialEvent(EventID) { NotBuilt("UserData::RetrySpecialEvent"); }
void UserData::FinishSpecialEvent(EventID, bool) { NotBuilt("UserData::FinishSpecialEvent"); }
void UserData::CheckSpecialEventUniqueID(EventID, const std::string&) {
  NotBuilt("UserData::CheckSpecialEventUniqueID");
}
// The two roster setters differ only in the last parameter, one bool or a vector of them, and
// share one label.
void UserData::SetSpecialEventPlayerRoster(EventID, const std::vector<CardAndLevel>&, bool) {
  NotBuilt("UserData::SetSpecialEventPlayerRoster");
}
void UserData::SetSpecialEventPlayerRoster(EventID, const std::vector<CardAndLevel>&, const std::vector<bool>&) {
  NotBuilt("UserData::SetSpecialEventPlayerRoster");
}
void UserData::AddAIOpponentProfileID(EventID, int) { NotBuilt("UserData::AddAIOpponentProfileID"); }
// Returns nothing, so a caller cannot learn from the call itself whether a reward was given.
void UserData::RequestEventReward(EventID, const EventRewardInfo&, int) { NotBuilt("UserData::RequestEventReward"); }
