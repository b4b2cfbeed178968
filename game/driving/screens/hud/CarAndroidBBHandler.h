#pragma once
#include "game/shared/ui/AndroidBackButtonHandler.h"

// Pauses the race when the back key is pressed, unless a dialog handles it, and when the game's window loses focus.
class CarAndroidBBHandler : public AndroidBackButtonHandler {
 public:
  void OnFocus(bool focused) override;
  MEMBERS(CarAndroidBBHandler, AndroidBackButtonHandler)

 protected:
  void OnBack() override;

 private:
  bool PauseRace();  // returns false if there is no race to pause
};
