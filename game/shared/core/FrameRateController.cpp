#include "game/shared/core/FrameRateController.h"

#include "engine/draw/View.h"
#include "engine/platform/Input.h"

namespace StandardModules::Scripts {

REGISTER(FrameRateController)

namespace {

constexpr int lowestSleepTarget = 30;  // frames per second

const AtStartup resetCeiling(StartupPhase::Earliest, FrameRateController::ResetFrameRateCeiling);

// Checks touches, mouse, keys and gamepad. Driving straight on with the throttle held down doesn't count as idle.
bool HasInput() {
  const bool keyHeld = Input::Idle() == 0;
  return keyHeld || Input::PointerHeld() || Input::PointerPressed() || Input::PadAxis("Horizontal") != 0 ||
         Input::PadAxis("Vertical") != 0;
}

}  // namespace

void FrameRateController::OnCreate() {
  StrictSingleton::OnCreate();
  if (sleepFpsCap < lowestSleepTarget) {
    LogWarning(
        "Sleep FPS Cap was set below 30! Google punishes us for going below 30 on Android, so I'm setting it to 30.");
    sleepFpsCap = lowestSleepTarget;
  }
  _powerSaveEnabled = forcePowerSave;
  timeUntilThresholdReset = countResetCooldown;
  _lastRequestedFpsTarget = View::targetFrameRate;
  lastTrackedAction = Time::RealNow();
}

float FrameRateController::CurrentFrameRate() {
  float sum = 0;
  int measured = 0;
  if (Available())
    for (const float mean : Instance()->last60frameTimes) {
      if (mean <= 0) continue;  // not measured yet
      sum += mean;
      ++measured;
    }
  return measured ? float(measured) / sum : 0;
}

void FrameRateController::TrackedAction(int bonusDelay) {
  if (!Available()) return;
  double& last = Instance()->lastTrackedAction;
  last = std::max(last, Time::RealNow() + bonusDelay);
}

void FrameRateController::BoostForAnimation(float holdSeconds) {
  if (!Available() || !Instance()->boostDuringAnimations) return;
  double& until = Instance()->_animationBoostUntil;
  until = std::max(until, Time::RealNow() + double(holdSeconds + Instance()->animationBoostGrace));
}

bool FrameRateController::AnimationBoostActive() {
  return Available() && Instance()->boostDuringAnimations && Time::RealNow() < Instance()->_animationBoostUntil;
}

void FrameRateController::SetTempPowersave(bool enabled, int frameRate) {
  Log("TempPowerSave set to {} with frame rate {}{}", enabled ? "True" : "False", frameRate,
      Available() ? "" : ", but no instance found");
  if (!Available()) return;
  Instance()->forceTempPowersave = enabled;
  Instance()->tempPowersaveFps = frameRate;
}

bool FrameRateController::PowerSavingEnabled() { return Available() && Instance()->_powerSaveEnabled; }

bool FrameRateController::IsSleeping() {
  return Available() && Instance()->GetRequestedFpsTarget() == Instance()->sleepFpsCap;
}

int FrameRateController::ApplyCeiling(int requestedTarget, int ceiling) {
  if (ceiling < 1) return requestedTarget;
  const bool unlimited = requestedTarget < 1;
  return unlimited ? ceiling : std::min(requestedTarget, ceiling);
}

bool FrameRateController::IsIdle() const {
  return allowSleepMode && Time::RealNow() - lastTrackedAction >= secondsUntilSleep;
}

int FrameRateController::GetRequestedFpsTarget() const {
  if (AnimationBoostActive()) return animationFpsTarget;
  if (forceTempPowersave) return tempPowersaveFps;
  if (IsIdle()) return sleepFpsCap;
  if (standardMenuFpsCap && Scene::Active() && Scene::Active()->name == "StandardMenu") return capOnStandardMenu;
  return _powerSaveEnabled ? powersaveFpsCap : normalTarget;
}

void FrameRateController::OnUpdate() {
  if (inputCatchAll && HasInput()) TrackedAction(0);
  frameTimes[frameCounter] = Time::unscaledDelta;
  frameCounter = (frameCounter + 1) % AVERAGE_FRAMES;
  ApplyTarget();
  if (frameCounter == 0) Measure();
}

void FrameRateController::ApplyTarget() {
  const int requested = GetRequestedFpsTarget();
  int applied = ApplyCeiling(requested, s_frameRateCeiling);
  if (applied <= 0) applied = normalTarget;
  if (applied != View::targetFrameRate) {
    Log("[FrameRateController] Setting framerate to {}.", applied);
    View::targetFrameRate = applied;
  }
  // If the sleep target equals the normal one, only IsIdle() shows that the player has gone idle.
  const bool changedToSleepTarget = requested == sleepFpsCap && requested != _lastRequestedFpsTarget;
  const bool wentIdle = IsIdle() && !_wasIdle;
  _lastRequestedFpsTarget = requested;
  _wasIdle = IsIdle();
  if (changedToSleepTarget || wentIdle) onSleepModeEntered.Raise();
}

void FrameRateController::Measure() {
  const float seconds = std::accumulate(frameTimes.begin(), frameTimes.end(), 0.f);
  std::rotate(last60frameTimes.begin(), last60frameTimes.begin() + 1, last60frameTimes.end());
  last60frameTimes.back() = seconds / AVERAGE_FRAMES;
  const int normal = _powerSaveEnabled ? powersaveFpsCap : normalTarget;
  if (View::targetFrameRate >= normal) UpdateSlowCount(seconds);  // a lower target is slow on purpose
}

void FrameRateController::UpdateSlowCount(float seconds) {
  timeUntilThresholdReset -= seconds;
  if (allowAutoSave && AVERAGE_FRAMES / seconds < float(autoSaveThreshold)) {
    ++timesBelowTargetFramerate;
    if (timesBelowTargetFramerate == countBeforeActivation) {
      onPowersaveThresholdReached.Raise();
      _powerSaveEnabled = true;
    }
    timeUntilThresholdReset = countResetCooldown;
  }
  if (timeUntilThresholdReset <= 0) timesBelowTargetFramerate = 0;
}

}  // namespace StandardModules::Scripts
