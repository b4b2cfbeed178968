/*
 * Holds the controller's members for match events and the texts that describe a match. The two
 * senders pass their names to NotBuilt and do not read the strings they are given. The text
 * builders are const, so they leave the controller's own fields as they are; each reports its name
 * in the same way and then gives an empty string.
 */
#include "game/cardgame/matches/GameController.h"

void GameController::SendEventLevelComplete(MatchResult, const std::string&, const std::string&, const std::string&,
                                            const std::string&) {
  NotBuilt("GameController::SendEventLevelComplete");
}
void GameController::SendEventReportComplete(const std::string&, const std::string&, const std::string&,
                                             const std::string&, const std::string&) {
  NotBuilt("GameController::SendEventReportComplete");
}
std::string GameController::Event_Type() const {
  NotBuilt("GameController::Event_Type");
  // An empty string and not a null, so it can be joined to other text without a test.
  return {};
}
std::string GameController::Event_Type_2() const {
  NotBuilt("GameController::Event_Type_2");
  return {};
}
std::string GameController::Event_Game_Mode() const {
  NotBuilt("GameController::Event_Game_Mode");
  return {};
}
std::string GameController::Event_Game_Mode_2() const {
  NotBuilt("GameController::Event_Game_Mode_2");
  return {};
}
std::string GameController::Event_Cosmetics() const {
  NotBuilt("GameController::Event_Cosmetics");
  return {};
}
std::string GameController::ReportUserTracking() const {
  NotBuilt("GameController::ReportUserTracking");
  return {};
}
std::string GameController::RosterStats() const {
  NotBuilt("GameController::RosterStats");
  return {};
}
std::string GameController::Event_BossInfo() const {
  NotBuilt("GameController::Event_BossInfo");
  return {};
}
