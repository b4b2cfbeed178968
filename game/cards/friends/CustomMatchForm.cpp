#include "game/cards/friends/CustomMatchForm.h"

#include "engine/base/Format.h"
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/friends/CustomMatchBackend.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/CloudRegion.h"
#include "game/cards/online/QvPhotonConnectionManager.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/shared/core/text/Say.h"
#include "services/rooms/RoomClient.h"

REGISTER(CustomMatchForm)

void CustomMatchForm::Init(MatchType type, const std::string& lobbyName) {
  matchType = type;
  lobby = lobbyName;
  SetText(regionCodeText, Say("Connecting..."));
  _customMatchBackend = object->Add<CustomMatchBackend>();
  _customMatchBackend->Init(matchType);
  _customMatchBackend->UseLobby(lobbyName);
  if (QvPhotonManager::Instance) QvPhotonManager::Instance->WhenReady({this, &CustomMatchForm::ShowRegion});
}

// Shows the region and the start of the version, for friends to compare: only players with the same ones can meet.
void CustomMatchForm::ShowRegion() {
  constexpr size_t comparedLetters = 4;
  SetText(regionCodeText,
          fmt::format("{} - {}", CloudRegion::GetNameForRegionCode(QvPhotonManager::Instance->Rooms().Region()),
                      QvPhotonConnectionManager::Version().substr(0, comparedLetters)));
}

void CustomMatchForm::JoinRoom() {
  if (!_customMatchBackend || !setRoomText) return;
  if (joinRoomButton) joinRoomButton->label = Say("Loading ...");
  const std::string code = UpperCase(std::string(Trimmed(setRoomText->Words())));
  _customMatchBackend->JoinRoom(code, {this, &CustomMatchForm::Close}, {this, &CustomMatchForm::ShowError});
}

// The search screen gets its own backend, because this form closes.
void CustomMatchForm::CreateRoom() {
  QvPhotonManager* manager = QvPhotonManager::Instance.Get();
  if (!_customMatchBackend || !manager || manager->Rooms().GetState() == services::rooms::RoomClient::State::Offline)
    return ShowError(CustomMatchError::NotConnected);
  _customMatchBackend->SetupCustomMatch();
  const StandardUIController* menus = StandardUIController::IfAvailable();
  const Ref<CanvasFindingOpponent> search = menus ? menus->OldFindingOpponentScreen : nullptr;
  if (!search) return;
  CustomMatchBackend* backend = search->object->Add<CustomMatchBackend>();
  backend->Init(matchType);
  backend->UseLobby(lobby);
  const auto onFailure = [search](CustomMatchError error) {
    search->GiveUp(CustomMatchBackend::GetToastMessage(error, /*isFriendInvite*/ false));
  };
  backend->CreatePhotonRoom({search.Get(), onFailure}, /*success*/ {});  // the search screen shows the code by itself
  Close();
}

void CustomMatchForm::Close() {
  if (qvWindow) qvWindow->FinishClose();
}

void CustomMatchForm::ShowError(CustomMatchError error) {
  ShowPart(roomOptionsContainer, false);
  if (joinRoomButton) joinRoomButton->label = Say("Join Room");
  ShowPart(errorContainer, true);
  SetText(errorText, CustomMatchBackend::GetToastMessage(error, /*isFriendInvite*/ false));
}

void CustomMatchForm::ReturnToRoomOptions() {
  ShowPart(roomOptionsContainer, true);
  ShowPart(errorContainer, false);
  if (setRoomText) setRoomText->SetWords("");
}
