#pragma once
#include "game/shared/core/text/LocalizedText.h"

namespace StandardModules::Social_Platform_Plugin {

// An achievement, which the platform also shows to the player's friends. Progress is calculated on demand.
class QvAchievement {
 public:
  std::string _iOSid, _androidId;
  std::function<int()> _getNumerator;  // returns the value reached so far
  int _denominator = 0;                // the value to reach
  int _award = 0;                      // never read: all achievements give QvQuestRewards::starsForAchievement
  std::string CanonicalName;

  const std::string& ID() const { return _androidId; }  // the key on all platforms
  const std::string& TrackingName() const { return _iOSid; }
  int GetProgress() const;  // in percent
  std::string ToString() const;
};

namespace Scripts {

using Achievement = std::shared_ptr<QvAchievement>;

// Reports the player's progress with QvGameManager::Achievements to the platform, and gives stars for completed ones.
// It has nothing to do so far: this game has no achievements, and players can't sign in.
class AchievementManager : public Component {
 public:
  static constexpr const char* IOSSignInText =
      "Sign in to Game Center in Settings > Game Center to allow achievements!";
  static constexpr const char* AndroidSignInText =
      "Sign in to Google Play Games in Settings > Google > Play Games to allow achievements!";
  static inline Action<const QvAchievement&> AchievementTrackingDelegate;  // called instead of PlayerStat::Report()

  static bool AuthAttempted() { return _authCalled; }
  static void InitAchievements(Action<bool>) {}  // never answers, because there is nowhere to sign in
  static void LoadAchievementStatus();           // gets the progress known to the platform, then checks
  static void CheckAchievementUnlock();
  static double GetCachedProgress(const QvAchievement& achievement);
  static void SetCachedProgress(const QvAchievement& achievement, double percent);  // never lowers it

  void OnAchievementButtonPressed();
  MEMBERS(AchievementManager, Component, OnAchievementButtonPressed)

 private:
  static Routine Check();  // repeats ProcessAchievements() if another check was requested meanwhile
  static Routine ProcessAchievements();
  static bool AwardAndReport(const Achievement& achievement);  // returns whether it was reported
  static void ReportProgressCallback(const Achievement& achievement, bool success);
  static void ReportAchievementEvent(const QvAchievement& achievement);
  static void SpawnErrorDialog();

  static inline bool _failedAuthThisSession = false, _authCalled = false;  // not set so far; meant for a real sign-in
  static inline bool _isCheckingAchievements = false, _shouldCheckAgain = false;
  static inline std::map<std::string, double> AchievementProgress;  // highest percentage known, by ID
};

// Tells the player how to sign in.
class SocialSigninMessage : public Component {
 public:
  Ref<LocalizedText> mainText;
  void SetText(const std::string& t);
  MEMBERS(SocialSigninMessage, Component, mainText)
};

}  // namespace Scripts
}  // namespace StandardModules::Social_Platform_Plugin
