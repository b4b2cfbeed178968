#include "game/cards/friends/ChatSection.h"

#include "game/cards/record/player/UserData.h"

REGISTER(ChatSection)

void ChatSection::Display(const QvMessage& message) {
  const bool isOwnMessage = message.sender.PhotonUserId == UserData::Instance->PhotonUserID();
  if (messageContent) messageContent->rich = false;  // other players have typed it
  SetText(messageContent, message.message);
  ShowPart(playerUsernameDisplay, isOwnMessage);
  ShowPart(playerChatWindowDisplay, isOwnMessage);
  ShowPart(otherUsernameDisplay, !isOwnMessage);
  ShowPart(otherChatWindowDisplay, !isOwnMessage);
  SetText(isOwnMessage ? playerUsernameDisplay : otherUsernameDisplay, message.sender.Nickname);
  ShowPart(inviteHighlight, InviteMessage::IsInviteMessage(message.message));
}
