#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "game/ui/QvDialogMono.h"

// Takes the code of the city that a friend roams, which his driving display shows, and drives there.
class CityRoomForm : public QvDialogMono {
 public:
  Ref<TextField> codeText;
  Ref<Text> problemText;

  void JoinRoom();

  void OnEnable() override;
  MEMBERS(CityRoomForm, QvDialogMono, codeText, problemText, JoinRoom, OnAndroidBackButtonPressed)
};
