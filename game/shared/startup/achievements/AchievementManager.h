#pragma once
#include "game/shared/core/text/LocalizedText.h"

namespace StandardModules::Social_Platform_Plugin {

// A goal of the game that the platform shows to the player's friends. The player's progress is calculated whenever it
// is needed.
class QvAchievement {
 public:
  std::string _iOSid, _androidId;
  std::function<int()> _getNumerator;
  int _denominator = 0;  // what is to be reached
  int _award = 0;
  std::string CanonicalName;

  const std::string& ID() const { return _androidId; }  // the key everywhere
  const std::string& TrackingName() const { return _iOSid; }
  int GetProgress() const;  // whole per cent
  std::string ToString() const;
};

namespace Scripts {

using Achievement = std::shared_ptr<QvAchievement>;

// Reports to the platform how far the player is with QvGameManager::Achievements, and gives stars for what is done.
// This game has no achievements, and nobody signs in.
class AchievementManager : public Component {
 public:
  static constexpr const char* IOSSignInText =
      "Sign in to Game Center in Settings > Game Center to allow achievements!";
  static constexpr const char* AndroidSignInText =
      "Sign in to Google Play Games in Settings > Google > Play Games to allow achievements!";
  static inline Action<const QvAchievement&> AchievementTrackingDelegate;  // instead of the usual event

  static bool AuthAttempted() { return _authCalled; }
  static void InitAchievements(Action<bool>) {}  // there is nowhere to sign in: never answers
  static void LoadAchievementStatus();           // reads what the platform knows, then checks
  static void CheckAchievementUnlock();
  static double GetCachedProgress(const QvAchievement& achievement);
  static void SetCachedProgress(const QvAchievement& achievement, double percent);  // it never shrinks

  void OnAchievementButtonPressed();
  MEMBERS(AchievementManager, Component, OnAchievementButtonPressed)

 private:
  static Routine Check();
  static Routine ProcessAchievements();
  static bool Process(const Achievement& achievement);  // tells whether it was reported
  static void ReportProgressCallback(const Achievement& achievement, bool success);
  static void ReportAchievementEvent(const QvAchievement& achievement);
  static void SpawnErrorDialog();

  static inline bool _failedAuthThisSession = false, _authCalled = false;  // for a real sign-in to set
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
