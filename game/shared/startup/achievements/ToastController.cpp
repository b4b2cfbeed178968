#include "game/shared/startup/achievements/ToastController.h"

#include "engine/interface/Canvas.h"

REGISTER(StandardModules::Toast::ToastController)
REGISTER(StandardModules::Toast::AchievementToastController)

namespace StandardModules::Toast {

float ToastController::ScreenHeight() const {
  return toastContainer->object->GetInParents<Canvas>(Inactive::Include)->Root().Get<Rect>()->Extent().y;
}

void ToastController::Send(const std::string& message, float hangTime) {
  _toastQueue.push_back({message, hangTime < 0 ? ToastDisplayTime : hangTime});
  if (_state == ToastState::Hidden) DisplayNextToast();
}

void ToastController::DisplayNextToast() {
  if (_toastQueue.empty()) return;
  const Waiting next = std::move(_toastQueue.front());
  _toastQueue.pop_front();
  toastText->SetWords(next.message);
  _state = ToastState::Showing;
  _defaultHangTime = next.hangTime;
  MoveTo(GetHiddenPosition());
  toastContainer->object->SetActive(true);
  Log("Toasting {}", next.message);
}

void ToastController::OnUpdate() {
  switch (_state) {
    case ToastState::Hidden:
      return;
    case ToastState::Showing:
      if (Approach(GetShownPosition())) _state = ToastState::Displayed;
      return;
    case ToastState::Displayed:
      if (_defaultHangTime > 0)
        _defaultHangTime -= Time::unscaledDelta;
      else
        _state = ToastState::Hiding;
      return;
    case ToastState::Hiding:
      if (!Approach(GetHiddenPosition())) return;
      _state = ToastState::Hidden;
      toastContainer->object->SetActive(false);
      DisplayNextToast();
  }
}

bool ToastController::Approach(float height) {
  const float remaining = std::pow(1 - InterpolationSpeed, Time::unscaledDelta * 60);
  MoveTo(height + (toastContainer->At().y - height) * remaining);
  return std::abs(toastContainer->At().y - height) < CloseThreshold;
}

void AchievementToastController::Send(const std::string& message, float hangTime) {
  constexpr int maxQueued = 3;
  int& queued = _messageCounts[message];
  if (queued >= maxQueued) return;
  ++queued;
  ToastController::Send(message, hangTime);
}

void AchievementToastController::DisplayNextToast() {
  if (!_toastQueue.empty()) --_messageCounts[_toastQueue.front().message];
  ToastController::DisplayNextToast();
}

void AchievementToastController::OnClick() {
  Log("Achievement toast clicked");
  const std::string text = toastText->Words();
  for (const auto& [key, listener] : std::map(OnClickListeners)) listener(text);
}

}  // namespace StandardModules::Toast
