#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "game/shared/ui/QvDialogMono.h"

// Lets the player open a private city, or join a friend's city by typing the code that the friend's HUD shows.
class CityRoomForm : public QvDialogMono {
 public:
  Ref<TextField> codeText;
  Ref<Text> problemText;

  void JoinRoom();
  void OpenRoom();

  void OnCreate() override;
  void OnEnable() override;
  MEMBERS(CityRoomForm, QvDialogMono, codeText, problemText, JoinRoom, OpenRoom, OnAndroidBackButtonPressed)
};
