#pragma once
#include <deque>

#include "engine/interface/Text.h"
#include "game/Game.h"

namespace StandardModules::Toast {

enum class ToastState { Hidden, Showing, Displayed, Hiding };

// Notices on a banner that slides in from above the screen, one after the other. It is placed by its middle, measured
// from the lower edge of its canvas.
class ToastController : public Component {
 public:
  static constexpr float ToastDisplayTime = 4;       // seconds
  static constexpr float InterpolationSpeed = 0.2f;  // of the remaining way, 60 times a second
  static constexpr float CloseThreshold = 0.1f;      // units from its destination
  Ref<Rect> toastContainer;
  Ref<Text> toastText;

  virtual void Send(const std::string& message, float hangTime = -1);  // negative: the usual time
  ToastState State() const { return _state; }

  void OnUpdate() override;
  MEMBERS(ToastController, Component, toastContainer, toastText)

 protected:
  virtual void DisplayNextToast();
  virtual float GetHiddenPosition() const { return ScreenHeight() + toastContainer->Extent().y * 0.5f; }
  virtual float GetShownPosition() const { return ScreenHeight() * 0.5f; }
  float ScreenHeight() const;

  struct Waiting {
    std::string message;
    float hangTime;
  };
  std::deque<Waiting> _toastQueue;

 private:
  bool Approach(float height);  // tells whether it is there
  void MoveTo(float height) { toastContainer->SetAt({toastContainer->At().x, height}); }
  ToastState _state = ToastState::Hidden;
  float _defaultHangTime = 0;  // seconds that the banner still stays
};

// The same for what the player has achieved, shown 18 % of the screen below its upper edge. The same message waits at
// most three times.
class AchievementToastController : public ToastController {
 public:
  static inline std::map<std::string, Action<const std::string&>> OnClickListeners;  // get the text that was tapped

  void Send(const std::string& message, float hangTime = -1) override;
  void OnClick();
  MEMBERS(AchievementToastController, ToastController, OnClick)

 protected:
  void DisplayNextToast() override;
  float GetHiddenPosition() const override { return ScreenHeight() + toastContainer->Extent().y / 1.15f; }
  float GetShownPosition() const override { return ScreenHeight() / 1.225f; }

 private:
  std::map<std::string, int> _messageCounts;  // how often each waits
};

}  // namespace StandardModules::Toast
