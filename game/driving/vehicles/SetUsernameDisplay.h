#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The name over another player's car.
class SetUsernameDisplay : public Component {
 public:
  Ref<Text> usernameText;
  Ref<Text> distanceText;  // hidden, except over a boss
  void SetUsername(const std::string& username) { usernameText->SetWords(username); }
  MEMBERS(SetUsernameDisplay, Component, usernameText, distanceText)
};
