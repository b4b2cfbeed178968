#include "game/cards/friends/ChatSection.h"

#include "game/cards/record/player/UserData.h"

REGISTER(ChatSection)

void ChatSection::Display(const QvMessage& message) {
  const bool own = message.sender.PhotonUserId == UserData::Instance->PhotonUserID();
  if (messageContent) messageContent->rich = false;  // other players have typed it
  SetText(messageContent, message.message);
  ShowPart(playerUsernameDisplay, own);
  ShowPart(playerChatWindowDisplay, own);
  ShowPart(otherUsernameDisplay, !own);
  ShowPart(otherChatWindowDisplay, !own);
  SetText(own ? playerUsernameDisplay : otherUsernameDisplay, message.sender.Nickname);
  ShowPart(inviteHighlight, InviteMessage::IsInviteMessage(message.message));
}
