#include "game/driving/progression/daily/GameSettings.h"

#include "engine/assets/Resources.h"
#include "game/driving/progression/daily/DailyChallengeController.h"

namespace {

GameSettings ReadGameSettings() {
  const std::optional<std::string> text = Resources::Text("GameSettings");
  if (!text) throw std::runtime_error("Asset can't found");
  GameSettings settings;
  FromJson(ParseJson(*text, "GameSettings"), "GameSettings", settings);
  return settings;
}

DateTime ControllersDate() { return DailyChallengeController::Instance()->currentDailyChallengeDate; }

}  // namespace

GameSettings& GameSettings::Instance() {
  static GameSettings settings = ReadGameSettings();
  return settings;
}

static bool NoneSelected(const GameSettings& settings) {
  return !settings.calendarGameDay && !settings.calendarGameMonth && !settings.calendarGameYear;
}
int GameSettings::GetGameDay() const { return NoneSelected(*this) ? ControllersDate().Day() : calendarGameDay; }
int GameSettings::GetGameMonth() const { return NoneSelected(*this) ? ControllersDate().Month() : calendarGameMonth; }
int GameSettings::GetGameYear() const { return NoneSelected(*this) ? ControllersDate().Year() : calendarGameYear; }

void GameSettings::SetGameDate(int day, int month, int year) {
  calendarGameDay = day;
  calendarGameMonth = month;
  calendarGameYear = year;
}

std::string GameSettings::GetCurrentDailyChallengeDate() const {
  return fmt::format("{}{:02}{:02}", calendarGameYear, calendarGameMonth, calendarGameDay);
}
