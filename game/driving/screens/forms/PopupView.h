#pragma once
#include "game/Game.h"

namespace Assets::Scripts {

// Asks for a rating in a system dialog, and remembers the answer. Not used so far.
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
