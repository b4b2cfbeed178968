#pragma once
#include "game/shared/core/Singleton.h"

namespace StandardModules::Scripts {

// Sets the target frame rate, measures the actual one, and reports when the player goes idle, so the game can save.
class FrameRateController : public StrictSingleton<FrameRateController> {
 public:
  static constexpr int AVERAGE_FRAMES = 60;

  // Frame rates are frames per second.
  static constexpr int normalTarget = 60;  // unless one of the settings below applies
  int powersaveFpsCap = 30;
  bool forcePowerSave = false;  // power saving from the start

  bool inputCatchAll = true;  // any touch, click, key or gamepad input counts as activity
  bool allowSleepMode = true;
  int secondsUntilSleep = 2;  // without activity
  int sleepFpsCap = 60;

  // Power saving turns itself on after several slow measurements that follow each other closely. Each covers 60 frames.
  bool allowAutoSave = false;
  int autoSaveThreshold = 50;  // a measurement is slow below this frame rate
  int countBeforeActivation = 15;
  float countResetCooldown = 25;  // seconds without a slow measurement after which the count is reset

  bool boostDuringAnimations = true;
  int animationFpsTarget = normalTarget;
  float animationBoostGrace = 0.5f;  // seconds added to each boost

  bool standardMenuFpsCap = true;  // in the menu of the card game; content/scenes/_preload.json turns it off
  int capOnStandardMenu = 30;

  bool forceTempPowersave = false;  // set by SetTempPowersave
  int tempPowersaveFps = 15;

  static inline Event<> onSleepModeEntered, onPowersaveThresholdReached;

  static float CurrentFrameRate();  // average of the last 3600 frames; 0 until the first 60 are over
  // Counts as activity, and delays the idle state by `bonusDelay` more seconds.
  static void TrackedAction(int bonusDelay);
  static void BoostForAnimation(float holdSeconds);
  static bool AnimationBoostActive();
  static void SetTempPowersave(bool enabled, int frameRate);
  static bool PowerSavingEnabled();
  static bool IsSleeping();  // also true during play while `sleepFpsCap` is the normal rate

  // Limits the frame rate while the device is hot; 0 = no limit.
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
  void ApplyTarget();
  void Measure();
  void UpdateSlowCount(float seconds);

  std::array<float, AVERAGE_FRAMES> frameTimes{};        // seconds
  std::array<float, AVERAGE_FRAMES> last60frameTimes{};  // average of each 60 frames, newest last; 0 = not measured yet
  int frameCounter = 0;                                  // in the current group of 60 frames
  int timesBelowTargetFramerate = 0;
  float timeUntilThresholdReset = 0;  // seconds until that count is reset
  double lastTrackedAction = 0;       // real time; can be in the future
  double _animationBoostUntil = 0;    // real time
  bool _powerSaveEnabled = false, _wasIdle = false;
  int _lastRequestedFpsTarget = 0;
  static inline int s_frameRateCeiling = 0;
};

}  // namespace StandardModules::Scripts

using StandardModules::Scripts::FrameRateController;
