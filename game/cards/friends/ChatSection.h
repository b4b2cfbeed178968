#pragma once
#include "engine/interface/Text.h"
#include "game/cards/online/FriendRecords.h"

// One message in a chat between friends. The player's own messages are on one side, the friend's on the other.
// Not used so far.
class ChatSection : public Component {
 public:
  Ref<SceneObject> inviteHighlight;
  Ref<Text> playerUsernameDisplay, otherUsernameDisplay;
  Ref<SceneObject> playerChatWindowDisplay, otherChatWindowDisplay;
  Ref<Text> messageContent;

  void Display(const QvMessage& message);
  MEMBERS(ChatSection, Component, inviteHighlight, playerUsernameDisplay, otherUsernameDisplay, playerChatWindowDisplay,
          otherChatWindowDisplay, messageContent)
};
