#pragma once
#include "engine/interface/Button.h"
#include "engine/interface/Image.h"
#include "engine/interface/Text.h"
#include "game/cards/online/FriendRecords.h"
#include "game/cards/windows/QvWindow.h"

class CanvasFindingOpponent;
class CustomMatchBackend;
enum class CustomMatchError : int;
enum class QvAddFriendStatus : int;

// The window of a friend, or of a player who may become one: shows their status, and lets the player invite, join,
// accept or remove them. An invite lasts as long as this window exists, so the window is only hidden in the meantime.
class FriendPopup : public QvWindow {
 public:
  enum class ButtonState { Disabled, Invite, JoinPvp, JoinCoop };

  Ref<Text> friendName, friendStatus, trophiesText, friendRequestContainerTitleText;
  Ref<SceneObject> friendRequestContainer, removeFriendContainer;
  Ref<Button> acceptFriendButton;
  Ref<SceneObject> inviteToPVPButton, inviteToCoopButton, disabledPvpButton, disabledCoopButton, joinPvpButton,
      joinCoopButton;
  Ref<Image> avatar;
  Ref<SceneObject> unknownAvatar;
  Tint onlineColour, offlineColour;

  void Init(const PublicProfile& profile);
  void UpdateDisplay();
  void SetButton(ButtonState state);
  void InvitePvp();
  void InviteCoop();
  void InviteToMode(MatchType matchType);
  void JoinPvP();
  void JoinCoop();
  void AcceptFriend();
  void RemoveFriend();
  void CancelMatchInvites();  // not used so far

  static CanvasFindingOpponent* SearchScreen();   // while the player waits for a friend; otherwise null
  static void EndSearch(const std::string& why);  // the menu then shows the reason, even if there was no search

  void OnDestroy() override;
  MEMBERS(FriendPopup, QvWindow, friendName, friendStatus, trophiesText, friendRequestContainerTitleText,
          friendRequestContainer, removeFriendContainer, acceptFriendButton, inviteToPVPButton, inviteToCoopButton,
          disabledPvpButton, disabledCoopButton, joinPvpButton, joinCoopButton, avatar, unknownAvatar, onlineColour,
          offlineColour, InvitePvp, InviteCoop, JoinPvP, JoinCoop, AcceptFriend, RemoveFriend, CancelMatchInvites)

 private:
  void OnRoomCreated(MatchType matchType, const std::string& code);  // called again if the room had to be created again
  Routine SendInvite(MatchType matchType, std::string code);
  void NotifyFriend(MatchType matchType);
  void OnRoomFailed(CustomMatchError error);
  void OnPlayerJoined();
  void OnListsChanged();
  void JoinFriendInstead();
  void WithdrawInvite();  // and leaves the room
  void OnAccepted(QvAddFriendStatus status);

  PublicProfile pp;
  Ref<CustomMatchBackend> _customMatchBackend;
  bool inviteOpen = false;  // there is a room for the friend, and nobody has joined yet
};
