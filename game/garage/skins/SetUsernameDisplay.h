#pragma once
#include "engine/interface/Text.h"
#include "game/Game.h"

// The name over a car of somebody else.
class SetUsernameDisplay : public Component {
 public:
  Ref<Text> usernameText;
  void SetUsername(const std::string& username) { usernameText->SetWords(username); }
  MEMBERS(SetUsernameDisplay, Component, usernameText)
};
