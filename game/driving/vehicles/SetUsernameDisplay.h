#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The name over another player's car.
class SetUsernameDisplay : public Component {
 public:
  Ref<Text> usernameText;
  void SetUsername(const std::string& username) { usernameText->SetWords(username); }
  MEMBERS(SetUsernameDisplay, Component, usernameText)
};
