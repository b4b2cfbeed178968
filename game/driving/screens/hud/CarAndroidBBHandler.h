#pragma once
#include "game/shared/ui/AndroidBackButtonHandler.h"

// In a race the back key pauses, unless a dialog wants it; so does a look at another window.
class CarAndroidBBHandler : public AndroidBackButtonHandler {
 public:
  void OnFocus(bool focused) override;
  MEMBERS(CarAndroidBBHandler, AndroidBackButtonHandler)

 protected:
  void OnBack() override;

 private:
  bool PauseRace();  // false when there is none
};
