#include "engine/base/Crypto.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/text/LocalizationManager.h"
#include "game/shared/online/RoomSession.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"

// Point events

void UserData::GrantEventPoints(const std::string& eventId, int points) {
  SetEventPoints(eventId, GetEventPoints(eventId) + points);
}

void UserData::SetEventPoints(const std::string& eventId, int points) {
  userDataInfo.eventPoints[eventId] = points;
  SaveUserData(true);
  OnPointEventChange.Raise();
}

int UserData::GetEventPoints(const std::string& eventId) const {
  return LookupOr(userDataInfo.eventPoints, eventId, 0);
}

bool UserData::HasReceivedPointEventReward(const std::string& eventName, int uniqueID) {
  const std::vector<int>& claimed = userDataInfo.pointEventProgress[eventName];
  return Contains(claimed, uniqueID);
}

bool UserData::RequestPointEventReward(const std::string& eventName, const PointEventRewardInfo& rewardInfo) {
  if (HasReceivedPointEventReward(eventName, rewardInfo.uniqueID)) return false;
  if (!ConnectionCheck() || !CanAddReward(rewardInfo)) return false;
  userDataInfo.pointEventProgress[eventName].push_back(rewardInfo.uniqueID);
  AddReward(rewardInfo);
  SaveUserData(true);
  OnPointEventChange.Raise();
  return true;
}

// Check-in and friends

void UserData::ResetDailyCheckinRewardProgress() {
  userDataInfo.dailyCheckInProgress.clear();
  Store(userDataInfo.lastDailyCheckInTicks, -1);  // long ago: the next one is due at once
}

bool UserData::RequestReferralReward(const ReferralRewardInfo& rewardInfo) {
  if (!ConnectionCheck() || !CanAddReward(rewardInfo)) return false;
  AddReward(rewardInfo);
  SaveUserData(true);
  return true;
}

std::string UserData::PhotonUserID() {
  if (userDataInfo.photonId.value_or("").empty()) Store(userDataInfo.photonId, NewGuid());
  return *userDataInfo.photonId;
}

std::string UserData::PhotonKey() {
  if (userDataInfo.photonKey.empty()) Store(userDataInfo.photonKey, RoomSession::DrivingKey());
  return userDataInfo.photonKey;
}

PublicProfile UserData::Pp() {
  const QvGameManager* game = QvGameManager::IfAvailable();
  return {
      .PhotonUserId = PhotonUserID(),
      .AvatarId = CurrentAvatar(),
      .Trophies = TotalTrophies(),
      .Nickname = Nickname(),
      .RegistrationToken = game ? game->fcmToken : "",
      .FirebaseUid = userDataInfo.firebaseUniqueId.value_or(""),
      .ReferrerId = userDataInfo.referer,
      .languageCode = QvPrefs::GetString(LocalizationManager::LANG_PREF_KEY, LocalizationManager::DEFAULT_PREF_VALUE),
      .LastUpdatedTicks = GameClock::UtcNowTicks()};
}

void UserData::FireGoalProgressChangeEvent() {
  if (Instance) OnGoalProgressChange.Raise(Instance->GoalTarget());
}
