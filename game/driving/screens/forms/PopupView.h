#pragma once
#include "game/Game.h"

// Not used so far.

namespace Assets::Scripts {

// Asks for a rating in a system dialog, and remembers the answer.
class PopupView : public Component {
 public:
  enum class MessageState { OK, YES, NO, RATED, REMIND, DECLINED, CLOSED };
  std::string gameLink;  // opened by "Rate"

  void OnRatePopUp();
  void OnMessagePopUp();
  void OnRateUSPopupComplete(MessageState state);
  MEMBERS(PopupView, Component, gameLink, OnRatePopUp, OnMessagePopUp)
};

}  // namespace Assets::Scripts
