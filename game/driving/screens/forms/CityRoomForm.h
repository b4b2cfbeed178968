#pragma once
#include "engine/interface/Text.h"
#include "engine/interface/TextField.h"
#include "game/shared/ui/QvDialogMono.h"

// Opens a private city, whose code the player's friends can type here; or takes the code of a friend's city, which the
// driving display shows, and drives there.
class CityRoomForm : public QvDialogMono {
 public:
  Ref<TextField> codeText;
  Ref<Text> problemText;

  void JoinRoom();
  void OpenRoom();

  void OnEnable() override;
  MEMBERS(CityRoomForm, QvDialogMono, codeText, problemText, JoinRoom, OpenRoom, OnAndroidBackButtonPressed)
};
