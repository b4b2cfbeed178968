#pragma once
#include "engine/interface/Button.h"
#include "game/shared/ui/QvDialogMono.h"

namespace UI {

// Lets the player choose between free roaming with anyone who is online and a custom match.
class FreeRoamPopup : public QvDialogMono {
 public:
  Ref<Button> playButtonText;
  Ref<Text> playersOnline;
  Ref<SceneObject> vipButton, infoBubble;  // for players without the season pass
  Ref<SceneObject> customMatchButton;      // for owners of the season pass
  Action<> startFreeRoamAction, customMatchAction;

  void Open(Action<> freeRoam, Action<> customMatch);
  void StartFreeRoam();
  void StartCustomMatch();
  void OpenShop();
  void Close() { object->SetActive(false); }

  void OnUpdate() override;
  MEMBERS(FreeRoamPopup, QvDialogMono, playButtonText, playersOnline, vipButton, infoBubble, customMatchButton,
          StartFreeRoam, StartCustomMatch, OpenShop, Close)

 private:
  void ShowPlayerCount();
  int _lastPlayers = -1;  // the count that is shown
};

}  // namespace UI
