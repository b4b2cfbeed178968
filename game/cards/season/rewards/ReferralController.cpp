#include "game/cards/season/rewards/ReferralController.h"

#include "game/cards/friends/FriendShareButtons.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvMail.h"

REGISTER(ReferralController)

int ReferralController::ReferredFriends() { return QvPrefs::GetInt("ReferredFriends"); }
void ReferralController::SetReferredFriends(int count) {
  QvPrefs::SetInt("ReferredFriends", count);
  OnReferredFriendsChanged();
}

void ReferralController::OnEnable() {
  Subscribe(OnReferredFriendsChanged, &ReferralController::UpdateReferralProgress);
}

void ReferralController::UpdateReferralProgress() {
  const bool reached = ReferredFriends() >= referralReward.minimumReferrals;
  if (simpleProgressBar)
    simpleProgressBar->SetRewardProgress(ReferredFriends(), referralReward.minimumReferrals, referralReward.rewardType,
                                         referralReward.amount, referralReward.rewardId,
                                         UserData::Instance ? UserData::Instance->Arena() : 0);
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->SetNotification(NotifyOption::Referral, reached);
  ShowPart(claimReferralButton, reached);
}

void ReferralController::EmailReferral() {
  ToastInMenu(SayTagged("txtOpenEmail", "Open up e-mail client..."));
  Run(QvMail::ShowComposerWithAttachment("", "Feast Lane", FriendShareButtons::GetDeeplinkFriendInviteString(), ""));
}
// Both just copy the link, for the player to send.
void ReferralController::TextReferral() { FriendShareButtons::CopyLink(); }
void ReferralController::ShareReferral() { FriendShareButtons::CopyLink(); }

void ReferralController::ClaimReferralReward() {
  if (ReferredFriends() < referralReward.minimumReferrals) return;
  if (UserData::Instance && UserData::Instance->RequestReferralReward(referralReward))
    SetReferredFriends(std::max(ReferredFriends() - referralReward.minimumReferrals, 0));
  UpdateReferralProgress();
}
