#include "game/cards/friends/FriendShareButtons.h"

#include "engine/platform/Clipboard.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/online/QvFirebaseDynamicLinks.h"
#include "game/cards/online/QvPhotonFriends.h"
#include "game/cards/online/QvPhotonManager.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/rewards/ReferralController.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"
#include "services/Settings.h"

REGISTER(FriendShareButtons)

namespace {

constexpr double recountInterval = 1;  // seconds

void ToastTranslated(const char* tag, const char* english) { ToastInMenu(SayTagged(tag, english)); }

}  // namespace

// --- Sharing

std::string FriendShareButtons::GetDeeplinkFriendInviteString() {
  const std::string package = services::Settings::Text("invite.package");
  return QvFirebaseDynamicLinks::CreateDynamicLink(
      services::Settings::Text("invite.prefix"), package, services::Settings::Text("store.appleId"), package,
      services::Settings::Text("invite.page"),
      {{QvFirebaseDynamicLinks::SocialInvite, UserData::Instance->Nickname()}});
}

void FriendShareButtons::CopyLink() {
  Clipboard::Copy(GetDeeplinkFriendInviteString());
  ToastTranslated("txtLinkCopied", "Link copied. Send it to a friend!");
}

void FriendShareButtons::OnShareClick() { CopyLink(); }

// --- Referred friends

void FriendShareButtons::OnStart() {
  SetText(pendingReferralClaims, "0");
  SetText(totalReferrals, Say("Total Invited Friends: {0}", 0));
  ShowPart(claimable, false);
}

void FriendShareButtons::OnUpdate() {
  if (!QvPhotonManager::Friends() || Time::now - _lastUnclaimedReferralCheckTime < recountInterval) return;
  _lastUnclaimedReferralCheckTime = Time::now;
  const size_t before = _unclaimedReferrals.size();
  CalculateUnclaimedReferrals();
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (menus && _unclaimedReferrals.size() > before) menus->SetNotification(NotifyOption::Referral, true);
  SetText(pendingReferralClaims, std::to_string(_unclaimedReferrals.size()));
  ShowPart(claimable, !_unclaimedReferrals.empty());
  SetText(totalReferrals, Say("Total Invited Friends: {0}", UserData::Instance->userDataInfo.claimedReferrals.size()));
}

void FriendShareButtons::CalculateUnclaimedReferrals() {
  const QvPhotonFriends* friends = QvPhotonManager::Friends();
  if (!friends) return;
  _unclaimedReferrals.clear();
  const std::string ownId = UserData::Instance->PhotonUserID();
  const std::vector<std::string>& claimed = UserData::Instance->userDataInfo.claimedReferrals;
  for (const PublicProfile& profile : friends->LatestPolledFriendsPublicProfiles)
    if (profile.ReferrerId == ownId && profile.Trophies >= trophiesToCount && !Contains(claimed, profile.PhotonUserId))
      _unclaimedReferrals.insert(profile.PhotonUserId);
}

void FriendShareButtons::OnClaimReferralsClicked() {
  if (!ConnectionCheck() || !Chests::CanBeOpened()) return;
  CalculateUnclaimedReferrals();
  if (_unclaimedReferrals.empty()) return DisplayReferralInfo();
  UserData& user = *UserData::Instance;
  const int count = int(_unclaimedReferrals.size());
  const int arena = user.Arena();
  ChestInfo* chest = Chests::Instance()->GetChestInfo(ChestType::LegendaryChest, arena);
  if (!chest) return LogError("[FriendShareButtons] there is no legendary chest");
  // Saved in the same frame as the chest is opened, so that the player can't lose it if the game is killed in between.
  for (const std::string& id : _unclaimedReferrals) user.userDataInfo.claimedReferrals.push_back(id);
  _unclaimedReferrals.clear();
  user.SaveUserData(true);
  Log("{} referrals claimed", count);
  GameStatTracker::FriendInvited(count);
  ReferralController::SetReferredFriends(ReferralController::ReferredFriends() + count);
  Chests::Instance()->OpenChest(*chest, arena, /*giveRuby*/ true, ChestOrigin::ReferralReward, {}, count);
}

void FriendShareButtons::DisplayReferralInfo() {
  if (StandardUIController* menus = StandardUIController::IfAvailable())
    menus->ShowGenericPopup({.title = "txtFreeLegendary",
                             .message = "txtFreeLegendaryMsg",
                             .ok = "txtGotIt",
                             .titleColour = GenericPopup::Green});
}

// --- The player's own referrer

void FriendShareButtons::OnSetReferrerClicked() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  const UserData* user = UserData::Instance.Get();
  if (!menus || !user) return;
  if (!user->userDataInfo.referer.empty())
    return ToastTranslated("txtReferrerSet", "Thanks! Your friend gets the credit.");
  if (user->TotalTrophies() > QvFirebaseDynamicLinks::trophiesOfNewPlayers)
    return menus->ShowGenericPopup(
        {.title = SayTagged("txtCantSetReferrer", "Can't Set Referrer"),
         .message =
             SayTagged("txtReferrerNewPlayers",
                       "Only new players can set their referrer. If you believe this is an error, please hit Contact "
                       "Us from the Settings menu."),
         .ok = SayTagged("txtOk", "Ok"),
         .titleColour = GenericPopup::Red,
         .alreadyLocalized = true});

  const auto setReferrer = [menus = Ref<StandardUIController>(menus)] {
    if (!menus || !menus->genericPopup) return;
    QvFirebaseDynamicLinks::SetReferrer(menus->genericPopup->GetInputFieldContent(), [](QvAddFriendStatus status) {
      switch (status) {
        case QvAddFriendStatus::Yourself:
          return ToastTranslated("FriendYourself", "You can't add yourself!");
        case QvAddFriendStatus::NotExist:
          return ToastTranslated("txtNobodyOfThatName", "No player has that name!");
        case QvAddFriendStatus::UnknownError:
          return ToastTranslated("FriendUnknown", "That did not work!");
        case QvAddFriendStatus::Success:
        case QvAddFriendStatus::AlreadyFriend:
        case QvAddFriendStatus::AlreadyPending:
          return ToastTranslated("txtReferrerSet", "Thanks! Your friend gets the credit.");
      }
    });
  };
  constexpr int maxLinkLength = 500;
  menus->ShowGenericPopup({.title = "txtWhoInvitedYou",
                           .message = "txtWhoInvitedYouMsg",
                           .ok = "txtOK",
                           .cancel = "txtCancel",
                           .onOk = {this, setReferrer},
                           .showTextInputField = true,
                           .maxInputLength = maxLinkLength});
}
