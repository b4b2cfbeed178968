#pragma once
#include "game/Game.h"

// State that is lost when the program ends. A session is new until the player has left the card game's menu once.
class Session : public Object {
 public:
  bool IsNewSession = true;
  bool IsFirstSessionToday = false;
  bool OfferedNewSale = false;
  bool FraudDetected = false;
  bool SurfacedPointEvent = false;
  bool SurfacedCustomPopup = false;

  Session();

 private:
  void SceneLoaded(Scene* scene);
  bool loadedStandardMenu = false;
};
