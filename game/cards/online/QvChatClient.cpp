#include "game/cards/online/QvChatClient.h"

#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/online/SocialController.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"

int64_t QvChatClient::MinTicksToBeOnline() {
  const int64_t now = GameClock::UtcNowTicks(false);  // without days skipped in the debug panel
  return now - TimeSpan::Seconds(onlineTimeout).ticks;
}

Task<> QvChatClient::SendPrivateMessage(const std::string& targetPhotonId, const std::string& message) {
  return SocialController::SendPrivateMessage(UserData::Instance->PhotonUserID(), targetPhotonId,
                                              GameClock::UtcNowTicks(), message);
}

void QvChatClient::UpdateOnlineTime() {
  if (SocialController::Instance)
    SocialController::Instance->UpdateOnlineTime(UserData::Instance->PhotonUserID(), GameClock::UtcNowTicks(false));
}

void QvChatClient::CheckMessages() {
  if (!SocialController::Instance || !QvPhotonManager::Friends()) return;
  SocialController::Instance->GetIncomingMessages([](const SocialController::Messages* all) {
    QvPhotonFriends* friends = QvPhotonManager::Friends();
    if (!all || !friends) return;
    for (const auto& [sender, messages] : *all) {
      for (const auto& [ticks, message] : messages) {
        Log("Got a message of {} letters", message.size());
        friends->SaveAndDisplayMessage(sender, message);
      }
      QvPhotonFriends::OnPossibleInvite(sender);
    }
  });
}

void QvChatClient::UpdateOnlineFriends() {
  QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!SocialController::Instance || !friends) return;
  SocialController::Instance->EnsureSubscribedToOnlineTimes(
      UserData::Instance->userDataInfo.friendPhotonIDs, [](std::string id, int64_t ticks) {
        QvPhotonFriends* friendsNow = QvPhotonManager::Friends();
        if (!friendsNow || ticks <= MinTicksToBeOnline()) return;
        const bool cameOnline = !friendsNow->OnlinePhotonFriends.contains(id);
        friendsNow->OnlinePhotonFriends[id] = ticks;
        if (cameOnline) QvPhotonFriends::OnListsChanged();
      });
  std::erase_if(friends->OnlinePhotonFriends, [](const auto& seen) { return seen.second < MinTicksToBeOnline(); });
}
