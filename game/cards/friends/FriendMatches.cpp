// Joining the match of a friend who has sent an invite.
#include "game/cards/arenas/CanvasFindingOpponent.h"
#include "game/cards/friends/CustomMatchBackend.h"
#include "game/cards/friends/FriendPopup.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/CloudRegion.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

namespace {

// Each invite can only be used once.
void MarkAsUsed(const PublicProfile& sender) {
  if (QvPhotonFriends* friends = QvPhotonManager::Friends())
    friends->SaveAndDisplayMessage(sender, {sender, InviteMessage::CancelInviteMessage});
}

}  // namespace

void QvPhotonManager::JoinModeFromFriendInvite(MatchType type, const PublicProfile& friendPp) {
  QvPhotonFriends* friends = Friends();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!friends || !menus)
    return ToastInMenu(SayTagged("txtFriendsNotReady", "Friends not ready yet! Try again later.."));
  const std::optional<std::string> invite =
      QvPhotonFriends::GetLatestInvite(friendPp, type, friends->GetMessages(friendPp));
  if (!invite) return ToastInMenu(SayTagged("txtInviteCancelled", "{0} cancelled their invite!", friendPp.Nickname));
  JoinFriendGameFromBackend(menus->object->Add<CustomMatchBackend>(), friendPp, type,
                            InviteMessage::GetRoomNameFromMessage(*invite).value_or(""),
                            InviteMessage::GetPunRegionNameFromMessage(*invite).value_or(""));
}

// `customMatchBackend` was created for this attempt only, so every path through here destroys it or passes it on to a
// callback that does.
void QvPhotonManager::JoinFriendGameFromBackend(CustomMatchBackend* customMatchBackend, const PublicProfile& friendPp,
                                                MatchType type, const std::string& roomName,
                                                const std::string& punRegionName) {
  const std::string ownRegion = CloudRegion::GetPunRegionName(UserData::Instance->userDataInfo.lastConnectedRegion);
  if (punRegionName == ownRegion) {
    customMatchBackend->Init(type);
    customMatchBackend->UseLobby(CustomGameLobbyName);
    const auto onJoined = [=] {
      MarkAsUsed(friendPp);
      Destroy(customMatchBackend);
    };
    const auto onFailed = [=](CustomMatchError error) {
      FriendPopup::EndSearch(CustomMatchBackend::GetToastMessage(error, /*isFriendInvite*/ true));
      using enum CustomMatchError;
      const bool canRetry = IsOneOf(error, {NotConnected, NoPlaysLeft});
      if (!canRetry) MarkAsUsed(friendPp);
      Destroy(customMatchBackend);
    };
    return customMatchBackend->JoinRoom(roomName, {customMatchBackend, onJoined}, {customMatchBackend, onFailed});
  }
  if (!CloudRegion::Exists(punRegionName)) {
    FriendPopup::EndSearch(CustomMatchBackend::GetToastMessage(CustomMatchError::RoomNotFound, true));
    MarkAsUsed(friendPp);
    return Destroy(customMatchBackend);
  }

  Log("Showing popup since region is {} and lastConnectedRegion is {}", punRegionName, ownRegion);
  Destroy(customMatchBackend);  // the dialog may be closed without an answer
  if (CanvasFindingOpponent* search = FriendPopup::SearchScreen())
    return search->CancelMatchmaking();  // this screen would hide the dialog; the menu shows the invite again
  StandardUIController* menus = StandardUIController::Instance();
  const Action<> keepRegion(menus,
                            [] { ToastInMenu(SayTagged("txtCancelledRegionChange", "Cancelled region change")); });
  const Action<> changeRegion(menus, [=] {
    if (!Instance) return;
    Instance->ChangeRegion(punRegionName);
    Instance->WhenReady({menus, [=] {
                           // The game has left that region again if somebody else has taken the player's id there.
                           if (UserData::Instance->userDataInfo.regionPref != punRegionName) return keepRegion();
                           JoinFriendGameFromBackend(menus->object->Add<CustomMatchBackend>(), friendPp, type, roomName,
                                                     punRegionName);
                         }});
    ToastInMenu(SayTagged("txtSwitchingRegions", "Switching regions..."));
  });
  menus->ShowGenericPopup(
      {.title = Say("Region Change Required"),
       .message = Say("Joining this player's room will change you into the [{0}] server. You can always change back in "
                      "the Settings panel. Would you like to continue?",
                      CloudRegion::GetNameForRegionCode(punRegionName)),
       .ok = SayTagged("txtYes", "Yes"),
       .cancel = SayTagged("txtNo", "No"),
       .onOk = changeRegion,
       .onCancel = keepRegion,
       .alreadyLocalized = true});
}
