/*
 * Keeps achievements in one JSON file that maps each id to its percentage. Loading and reporting
 * go through Answers under the name "games", while the list on screen reads the file directly.
 * Nothing is cached, so each call sees what the last report wrote.
 */
#include "services/PlatformGames.h"

#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"
#include "services/Settings.h"

namespace services {
namespace {

std::filesystem::path AchievementsFile() { return engine::Files::DataFolder() / "achievements.json"; }

std::vector<PlatformGames::Achievement> ReadAchievements() {
  const engine::Json stored = engine::Files::ReadJson(AchievementsFile());
  std::vector<PlatformGames::Achievement> known;
  for (const auto& [id, percent] : stored.items()) known.push_back({id, percent.get<double>()});
  return known;
}

}  // namespace

bool PlatformGames::SignedIn() { return Settings::Get("games.signedIn", false); }

engine::Task<std::vector<PlatformGames::Achievement>> PlatformGames::LoadAchievements() {
  return Answers::Give<std::vector<Achievement>>("games", ReadAchievements);
}

engine::Task<> PlatformGames::ReportProgress(std::string id, double percent) {
  return Answers::Give<std::monostate>("games", [=] {
    engine::Json known = engine::Files::ReadJson(AchievementsFile());
    // Keeps the higher value: with 60 stored, a report of 40 leaves 60. A new id counts as 0
    // before its first report.
    known[id] = std::max(percent, known.value(id, 0.0));
    if (!engine::Files::WriteJson(AchievementsFile(), known.dump())) throw std::runtime_error("the disk refused");
    return std::monostate();
  });
}

void PlatformGames::ShowAchievements() {
  std::string list;
  // Percentages are rounded for display only: 66.6 is shown as 67%.
  for (const Achievement& achievement : ReadAchievements())
    list += fmt::format("{}: {:.0f}%\n", achievement.id, achievement.percent);
  engine::SystemDialog::Show("Achievements", list.empty() ? "None yet." : list, {"OK", {}});
}

}  // namespace services
