#pragma once
#include <deque>

#include "engine/interface/Text.h"
#include "game/Game.h"

namespace StandardModules::Toast {

enum class ToastState { Hidden, Showing, Displayed, Hiding };

// Shows messages one after the other on a banner that slides in from the top. All positions are those of its centre,
// measured from the bottom of the canvas.
class ToastController : public Component {
 public:
  static constexpr float ToastDisplayTime = 4;  // seconds
  // The fraction of the remaining distance that is covered in 1/60 second
  static constexpr float InterpolationSpeed = 0.2f;
  static constexpr float CloseThreshold = 0.1f;  // units; closer than this counts as arrived
  Ref<Rect> toastContainer;
  Ref<Text> toastText;

  virtual void Send(const std::string& message, float hangTime = -1);  // negative: ToastDisplayTime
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
  bool Approach(float height);  // returns whether it has arrived
  void MoveTo(float height) { toastContainer->SetAt({toastContainer->At().x, height}); }
  ToastState _state = ToastState::Hidden;
  float _defaultHangTime = 0;  // in spite of its name, the seconds left for the current message
};

// Shows messages about achievements, 18% of the screen height below the top. Queues the same one up to three times.
class AchievementToastController : public ToastController {
 public:
  // By name of the listener, which gets the text of the message that was tapped
  static inline std::map<std::string, Action<const std::string&>> OnClickListeners;

  void Send(const std::string& message, float hangTime = -1) override;
  void OnClick();
  MEMBERS(AchievementToastController, ToastController, OnClick)

 protected:
  void DisplayNextToast() override;
  float GetHiddenPosition() const override { return ScreenHeight() + toastContainer->Extent().y / 1.15f; }
  float GetShownPosition() const override { return ScreenHeight() / 1.225f; }

 private:
  std::map<std::string, int> _messageCounts;  // how often each message is queued
};

}  // namespace StandardModules::Toast
