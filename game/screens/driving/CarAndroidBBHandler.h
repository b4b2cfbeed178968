#pragma once
#include "game/ui/AndroidBackButtonHandler.h"

// In a race the back key pauses, unless a dialog wants it.
class CarAndroidBBHandler : public AndroidBackButtonHandler {
 public:
  MEMBERS(CarAndroidBBHandler, AndroidBackButtonHandler)

 protected:
  void OnBack() override;
};
