#pragma once
#include "game/shared/core/text/LocalizedText.h"

// Shows a line of news for a while.
class Ticker : public Component {
 public:
  Ref<LocalizedText> message;
  Ref<Transform> window;

  void Show(const std::string& msg, float duration = 2, bool alreadyLocalized = false);  // seconds
  void Hide();
  void OnStart() override;
  void OnDisable() override { Hide(); }  // otherwise it would stay once its menu is shown again
  MEMBERS(Ticker, Component, message, window, Show, Hide)

 private:
  RoutineHandle hiding;
};
