#pragma once
#include <set>

#include "engine/interface/Image.h"
#include "engine/interface/TextField.h"
#include "game/cards/online/FriendRecords.h"
#include "game/cards/windows/QvButton.h"

class FriendPopup;
enum class QvAddFriendStatus : int;

// A button in the list. The list isn't updated while one is held, because its row could then show another player.
class FriendQvButton : public QvButton {
 public:
  static inline bool FriendButtonDown = false;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerExit(const PointerEvent& event) override;
  void OnDisable() override;
  MEMBERS(FriendQvButton, QvButton)

 private:
  bool down = false;
};

// A row of the list: a friend, or a player who may become one.
class FriendPrefab : public Component {
 public:
  Ref<Text> nameText, onlineStatusText, trophiesText;
  Ref<Image> onlineStatusIcon, avatar;
  Ref<SceneObject> unknownAvatar;  // for players who aren't friends yet
  Ref<SceneObject> notification;   // the badge
  Ref<Button> joinButton;
  // The status text has the quiet colour, unless it is about a friend who is online.
  Tint onlineColour, offlineColour, quietColour;

  const PublicProfile& Profile() const { return pp; }
  void Display(const PublicProfile& profile);
  void UpdateDisplay();
  void JoinMode();  // joins the match that the friend has invited the player to
  void ShowPopup();
  bool IsNotified() const { return notification && notification->ActiveSelf(); }

  void OnLateUpdate() override;
  MEMBERS(FriendPrefab, Component, nameText, onlineStatusText, trophiesText, onlineStatusIcon, avatar, unknownAvatar,
          notification, joinButton, onlineColour, offlineColour, quietColour, JoinMode, ShowPopup)

 private:
  PublicProfile pp;
  double lastUpdate = 0;  // real time
};

// The list of the player's friends, and of the friend requests that they have received and sent.
class FriendListPrefab : public Component {
 public:
  static FriendListPrefab* Instance() { return _instance.Get(); }

  Ref<FriendPrefab> friendPrefab;
  Ref<SceneObject> scrollSnapContent;
  Ref<TextField> friendNick;
  Ref<SceneObject> friendPopup;      // a template
  Ref<SceneObject> customMatchForm;  // a template
  Ref<SceneObject> nobodyYet;

  void DisplayFriends();
  void SendFriendRequest();
  void RemoveFriend(const PublicProfile& pp);
  void ShowPopupFor(const PublicProfile& pp);
  void JoinByCode();  // opens the form for a duel

  // Reports an action to analytics.
  static void Report(const std::string& type, const std::string& nickname);

  void OnCreate() override;
  void OnEnable() override;
  void OnLateUpdate() override;
  MEMBERS(FriendListPrefab, Component, friendPrefab, scrollSnapContent, friendNick, friendPopup, customMatchForm,
          nobodyYet, SendFriendRequest, JoinByCode)

 private:
  void ListsChanged() { stale = true; }
  void UpdateBadge();
  void OnRequestAnswered(const std::string& name, QvAddFriendStatus status);
  static inline Ref<FriendListPrefab> _instance;
  static inline std::set<std::string> notified;  // ids of players whose request or invite has already lit the badge
  std::vector<Ref<FriendPrefab>> rows;
  Ref<FriendPopup> _activeFriendPopup;
  bool stale = true;  // OnLateUpdate() updates the list, once for all changes of a frame
};
