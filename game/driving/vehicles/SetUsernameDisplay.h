#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// Shows the name above a boss or another player's car.
class SetUsernameDisplay : public Component {
 public:
  Ref<Text> usernameText;
  Ref<Text> distanceText;  // only shown above a boss
  void SetUsername(const std::string& username) { usernameText->SetWords(username); }
  MEMBERS(SetUsernameDisplay, Component, usernameText, distanceText)
};
