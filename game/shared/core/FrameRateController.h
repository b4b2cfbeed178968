#pragma once
#include "game/shared/core/Singleton.h"

namespace StandardModules::Scripts {

// Sets the target frame rate in every frame, measures the real one, and tells when the player has gone idle, which is a
// good moment to save.
class FrameRateController : public StrictSingleton<FrameRateController> {
 public:
  static constexpr int AVERAGE_FRAMES = 60;

  // Frame rates are frames per second.
  static constexpr int normalTarget = 60;  // unless one of the following asks for another
  int powersaveFpsCap = 30;
  bool forcePowerSave = false;  // power saving from the start

  bool inputCatchAll = true;  // whatever the player touches or holds counts as activity
  bool allowSleepMode = true;
  int secondsUntilSleep = 2;  // without activity
  int sleepFpsCap = 60;

  // Power saving switches itself on after a number of slow seconds, each soon after the one before.
  bool allowAutoSave = false;
  int autoSaveThreshold = 50;  // a lower frame rate is slow
  int countBeforeActivation = 15;
  float countResetCooldown = 25;  // seconds without a slow one, after which the count starts again

  bool boostDuringAnimations = true;
  int animationFpsTarget = normalTarget;
  float animationBoostGrace = 0.5f;  // seconds that each boost lasts longer

  bool standardMenuFpsCap = true;  // for the menu of the card game; content/scenes/_preload.json switches it off
  int capOnStandardMenu = 30;

  bool forceTempPowersave = false;  // set by SetTempPowersave
  int tempPowersaveFps = 15;

  static inline Event<> onSleepModeEntered, onPowersaveThresholdReached;

  static float CurrentFrameRate();  // of the last minute; 0 during the first second
  // The player does something, and counts as active for this many seconds more.
  static void TrackedAction(int bonusDelay);
  static void BoostForAnimation(float holdSeconds);
  static bool AnimationBoostActive();
  static void SetTempPowersave(bool enabled, int frameRate);
  static bool PowerSavingEnabled();
  static bool IsSleeping();  // true while he plays, too, as long as `sleepFpsCap` is the usual rate

  // The highest frame rate for a hot device; 0: no limit.
  static void SetFrameRateCeiling(int ceiling) { s_frameRateCeiling = std::max(ceiling, 0); }
  static int FrameRateCeiling() { return s_frameRateCeiling; }
  static void ResetFrameRateCeiling() { s_frameRateCeiling = 0; }
  static int ApplyCeiling(int requestedTarget, int ceiling);

  int GetRequestedFpsTarget() const;

  void OnCreate() override;
  void OnUpdate() override;
  MEMBERS(FrameRateController, Component, powersaveFpsCap, forcePowerSave, inputCatchAll, allowSleepMode,
          secondsUntilSleep, sleepFpsCap, allowAutoSave, autoSaveThreshold, countBeforeActivation, countResetCooldown,
          boostDuringAnimations, animationFpsTarget, animationBoostGrace, standardMenuFpsCap, capOnStandardMenu,
          forceTempPowersave, tempPowersaveFps)

 private:
  bool IsIdle() const;
  void FollowTarget();
  void Measure();
  void CountSlowSeconds(float seconds);

  std::array<float, AVERAGE_FRAMES> frameTimes{};        // seconds, of the last frames
  std::array<float, AVERAGE_FRAMES> last60frameTimes{};  // a mean for each 60 frames, the newest last; 0: none yet
  int frameCounter = 0;                                  // frames since the last such mean
  int timesBelowTargetFramerate = 0;
  float timeUntilThresholdReset = 0;  // seconds
  double lastTrackedAction = 0;       // real time; may lie ahead
  double _animationBoostUntil = 0;    // real time
  bool _powerSaveEnabled = false, _wasIdle = false;
  int _lastRequestedFpsTarget = 0;
  static inline int s_frameRateCeiling = 0;
};

}  // namespace StandardModules::Scripts

using StandardModules::Scripts::FrameRateController;
