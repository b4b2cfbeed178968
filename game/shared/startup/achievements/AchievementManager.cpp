#include "game/shared/startup/achievements/AchievementManager.h"

#include "engine/interface/Canvas.h"
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/achievements/QvQuestRewards.h"
#include "services/PlatformGames.h"

REGISTER(StandardModules::Social_Platform_Plugin::Scripts::AchievementManager)
REGISTER(StandardModules::Social_Platform_Plugin::Scripts::SocialSigninMessage)

namespace StandardModules::Social_Platform_Plugin {

int QvAchievement::GetProgress() const {
  if (_denominator == 0) {
    LogError("Why is the denominator for {} 0?", CanonicalName);
    return 0;
  }
  return int(std::floor(float(_getNumerator()) * 100 / float(_denominator)));
}
std::string QvAchievement::ToString() const {
  return fmt::format("{} with ID ({}) has progress {}%", CanonicalName, ID(), GetProgress());
}

namespace Scripts {
namespace {

constexpr float reportInterval = 1;  // seconds

// Sort key that puts achievements closest to completion first, and those above 100% last.
double PercentLeft(const Achievement& achievement) {
  const double known = AchievementManager::GetCachedProgress(*achievement);
  return known > 100 ? std::numeric_limits<int>::max() : 100 - known;
}

}  // namespace

double AchievementManager::GetCachedProgress(const QvAchievement& achievement) {
  return LookupOr(AchievementProgress, achievement.ID(), 0.0);
}
void AchievementManager::SetCachedProgress(const QvAchievement& achievement, double percent) {
  AchievementProgress[achievement.ID()] = std::max(percent, GetCachedProgress(achievement));
}

void AchievementManager::LoadAchievementStatus() {
  PlatformGames::LoadAchievements().Then([](const Task<std::vector<PlatformGames::Achievement>>& task) {
    if (!task.Succeeded()) return LogWarning("[Achievements] the platform does not answer: {}", task.Error());
    QvGameManager* game = QvGameManager::IfAvailable();
    if (!game) return;
    for (const PlatformGames::Achievement& remote : task.Value()) {
      const auto known = std::ranges::find(game->Achievements, remote.id, [](auto& one) { return one->ID(); });
      if (known == game->Achievements.end()) {
        LogError("Achievement with ID {} from LoadAchievements is not present in QvGameManager.Instance.Achievements.",
                 remote.id);
        continue;
      }
      if (remote.percent >= 100) game->qvQuestRewards->Award(**known);
      SetCachedProgress(**known, remote.percent);
    }
    CheckAchievementUnlock();
  });
}

void AchievementManager::CheckAchievementUnlock() {
  if (!PlatformGames::SignedIn()) return;
  if (_isCheckingAchievements) {
    _shouldCheckAgain = true;
    return;
  }
  _isCheckingAchievements = true;
  QvGameManager::Instance()->RunCoroutine(Check());
}

Routine AchievementManager::Check() {
  do {
    _shouldCheckAgain = false;
    co_await ProcessAchievements();
  } while (_shouldCheckAgain);
  _isCheckingAchievements = false;
}

Routine AchievementManager::ProcessAchievements() {
  std::vector<Achievement>& all = QvGameManager::Instance()->Achievements;
  std::ranges::stable_sort(all, {}, PercentLeft);
  for (const Achievement& achievement : std::vector(all)) {
    bool wait = true;
    try {
      wait = AwardAndReport(achievement);
    } catch (const std::exception& error) {
      LogWarning("Achievements - Exception while checking achievement unlock {}: {}", achievement->CanonicalName,
                 error.what());
    }
    if (wait) co_await Seconds(reportInterval);
  }
}

bool AchievementManager::AwardAndReport(const Achievement& achievement) {
  const int progress = achievement->GetProgress();
  if (progress >= 100) QvGameManager::Instance()->qvQuestRewards->Award(*achievement);
  const bool increased = progress >= 1 && progress - GetCachedProgress(*achievement) >= 0.01;
  if (!increased) return false;
  Log("Achievements - Achievement setting {} progress to {}", achievement->CanonicalName, progress);
  PlatformGames::ReportProgress(achievement->ID(), progress).Then([achievement](const Task<>& task) {
    ReportProgressCallback(achievement, task.Succeeded());
  });
  return true;
}

void AchievementManager::ReportProgressCallback(const Achievement& achievement, bool success) {
  if (!success) {
    _shouldCheckAgain = true;
    return;
  }
  const bool firstCompletion = GetCachedProgress(*achievement) < 100 && achievement->GetProgress() >= 100;
  if (firstCompletion) ReportAchievementEvent(*achievement);
  SetCachedProgress(*achievement, achievement->GetProgress());
}

void AchievementManager::ReportAchievementEvent(const QvAchievement& achievement) {
  if (AchievementTrackingDelegate) return AchievementTrackingDelegate(achievement);
  Log("Achievement Tracking Delegate is null, using default event.");
  StandardModule::PlayerStat::Report("Achievement", {.counter = "achievement",
                                                     .type = achievement.ID(),
                                                     .type_2 = achievement.TrackingName(),
                                                     .end_state = std::to_string(achievement.GetProgress())});
}

void AchievementManager::OnAchievementButtonPressed() {
  if (PlatformGames::SignedIn()) {
    Log("User authenticated, showing achievements");
    return PlatformGames::ShowAchievements();
  }
  if (_failedAuthThisSession) {
    Log("We already failed auth this session, showing error dialog");
    return SpawnErrorDialog();
  }
  Log("User did not attempt an authentication this session, authenticating");
  InitAchievements([](bool success) {
    Log("User {} via button press, showing {}", success ? "successfully authenticated" : "failed to authenticate",
        success ? "achievements" : "error dialog");
    if (success) return PlatformGames::ShowAchievements();
    SpawnErrorDialog();
  });
}

void AchievementManager::SpawnErrorDialog() {
  Log("Spawning Error Dialog");
  const SceneObject* message = Template::Load("ui/social_signin_message");
  if (message) Canvas::Show(message)->GetInChildren<SocialSigninMessage>()->SetText(Say(AndroidSignInText));
}

void SocialSigninMessage::SetText(const std::string& t) {
  Log("Setting text of {} to {}", object->name, t);
  mainText->SetWords(t);
}

}  // namespace Scripts
}  // namespace StandardModules::Social_Platform_Plugin
