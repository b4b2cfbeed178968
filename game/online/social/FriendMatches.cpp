// Matches that friends invite each other to.
#include "game/online/social/QvPhotonManager.h"

void QvPhotonManager::JoinModeFromFriendInvite(MatchType, const PublicProfile&) {
  NotBuilt("QvPhotonManager::JoinModeFromFriendInvite");
}
void QvPhotonManager::JoinFriendGameFromBackend(CustomMatchBackend*, const PublicProfile&, MatchType,
                                                const std::string&, const std::string&) {
  NotBuilt("QvPhotonManager::JoinFriendGameFromBackend");
}
