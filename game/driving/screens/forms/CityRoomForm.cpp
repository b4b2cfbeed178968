#include "game/driving/screens/forms/CityRoomForm.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/liverace/VKX_PhotonManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(CityRoomForm)

void CityRoomForm::OnCreate() {
  // Otherwise the next code would seem to be wrong, too.
  codeText->onChanged.Add(this, [this](const std::string&) { SetText(problemText, ""); });
}

void CityRoomForm::OnEnable() {
  QvDialogMono::OnEnable();
  SetText(problemText, "");
  codeText->SetWords("");
  // The connection may have been lost in the garage, and the list of cities needs one.
  if (VKX_PhotonManager* rooms = GameplayManager::Instance()->photonManager.Get())
    rooms->ConnectToServer(/*joinRoom*/ false);
}

void CityRoomForm::OpenRoom() {
  object->SetActive(false);
  CanvasManager::Instance()->JoinCustomMatch(VKX_PhotonManager::OWN_ROOM);
}

void CityRoomForm::JoinRoom() {
  const std::string code = UpperCase(std::string(Trimmed(codeText->Words())));
  const auto& state = VKX_PhotonManager::CurrentState;
  if (!state.RoomListReceived)
    return SetText(problemText, SayTagged("txtCannotConnect", "Cannot connect to Internet!"));
  if (!Contains(state.AvailableRooms, code)) {
    codeText->SetWords("");
    return SetText(problemText, SayTagged("txtNoCityOfCode", "Wrong code, or the city is full."));
  }
  object->SetActive(false);
  CanvasManager::Instance()->JoinCustomMatch(code);
}
