#include "game/driving/progression/daily/DailyChallengeController.h"

#include "engine/base/Format.h"
#include "game/driving/progression/daily/CalendarIOManager.h"
#include "game/driving/progression/daily/GameSettings.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/save/QvPrefs.h"

namespace Standardmodules::QvDailyChallenge {

void DailyChallengeController::init() {
  StandardModule::PlayerStat::OnSendPlayerStat.Add([](StandardModule::PlayerStat& stat) { ReportFirst(stat); });
}

// Sends an extra event for the first challenge that is played, and for the first one that is won.
void DailyChallengeController::ReportFirst(const StandardModule::PlayerStat& stat) {
  const bool played = stat.eventName == "View";
  if (!played && stat.eventName != "Level Complete") return;
  std::string texts;
  for (const std::string& text :
       {stat.counter, stat.type, stat.type_2, stat.game_mode, stat.game_mode_2, stat.end_state})
    texts += text + "\n";
  if (texts.find("daily_challenge") == std::string::npos) return;
  const bool lost = !played && ContainsAny(LowerCase(texts), {StandardModule::PlayerStat::lost});
  const std::string name = played ? "daily_challenge_played" : "daily_challenge_won";
  if (lost || QvPrefs::GetBool(name)) return;
  QvPrefs::SetBool(name, true);
  StandardModule::PlayerStat().SendEvent(name);
}

std::string DailyChallengeController::FormatAsSaveKey(int day, int month, int year) {
  const bool unpadded = std::tuple(year, month) < std::tuple(2024, 11);
  return unpadded ? fmt::format("{}{}{}", year, month, day) : fmt::format("{}{:02}{:02}", year, month, day);
}
std::string DailyChallengeController::GetCurrentDailyChallengeKey() const {
  const DateTime& date = currentDailyChallengeDate;
  return FormatAsSaveKey(date.Day(), date.Month(), date.Year());
}

int DailyChallengeController::GetCompletedDays(int month, int year) {
  const CalendarIOManager::Ranking ranking = CalendarIOManager::LoadMonthRanking(month, year);
  return int(std::ranges::count_if(ranking, [](int medal) { return medal != 0; }));
}

std::string DailyChallengeController::GetSavedChallenge(const std::string& date) {
  if (!userInfo) return "";
  if (userInfo->IsSavedDailyChallengesNullOrEmpty()) userInfo->InitSavedDailyChallengeDataStructure();
  return userInfo->GetValue(date).progress;
}

void DailyChallengeController::OnNewDateSelected(int year, int month, int day) {
  currentDailyChallengeDate = DateTime(year, month, day);
  GameSettings::Instance().SetGameDate(day, month, year);
  OnDateSelected(day, month, year);
  if (userInfo && callbacks)
    callbacks->ShowDailyChallenge(/*isFirstTime*/ false, GetSavedChallenge(GetCurrentDailyChallengeKey()));
}

void DailyChallengeController::Notify(void (IDailyChallengeCallbacks::*callback)(), const char* caller) {
  if (callbacks) return ((*callbacks).*callback)();
  LogError("Daily Challenge Controller Callbacks not initialized in {}!", caller);
}
void DailyChallengeController::OnPlayClicked() {
  Notify(&IDailyChallengeCallbacks::OnPlayClicked, "OnPlayClicked");
  if (userInfo) userInfo->UpdateTime(GetCurrentDailyChallengeKey());
}
void DailyChallengeController::OnCheckClicked() { Notify(&IDailyChallengeCallbacks::OnCheckClicked, "OnCheckClicked"); }
void DailyChallengeController::OnCloseClicked() { Notify(&IDailyChallengeCallbacks::OnCloseClicked, "OnCloseClicked"); }

}  // namespace Standardmodules::QvDailyChallenge
