// What the player is shown when the menu opens: popups, gifts and badges.
#include "engine/base/Format.h"
#include "game/cards/guides/MenuTutorialController.h"
#include "game/cards/matches/controller/GameController.h"
#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/PopupManager.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/menus/settings/UpdateNotes.h"
#include "game/cards/record/CardConstants.h"
#include "game/cards/record/CardReport.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/Cosmetics.h"
#include "game/cards/record/player/PlayerPrefsHandler.h"
#include "game/cards/record/player/Session.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/season/DailyCheckInController.h"
#include "game/cards/season/events/PointEventController.h"
#include "game/cards/store/chests/SupportChestController.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/cards/store/popups/CustomPopupDataHandler.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/startup/QvGameManager.h"
#include "game/shared/startup/SeasonManager.h"

namespace {

constexpr const char* seasonEndShown = "DisplayedSeasonEndPopup";

PopupManager* Popups() { return PopupManager::IfAvailable(); }
const Session* ThisSession() { return UserData::Instance ? UserData::Instance->Session() : nullptr; }

// A gift that was sent in a push message. It is kept in the preferences until the player has accepted it. Nothing
// writes one so far, because push messages only contain gifts for the driving game. Before you change that, note that a
// card is only given if its number of copies is set, too, and that the text isn't translated.
struct CloudGrant {
  static constexpr const char* coinsKey = "coinsGrantViaFirebase";
  static constexpr const char* gemsKey = "gemsGrantViaFirebase";
  static constexpr const char* cardKey = "cardIDGrantViaFirebase";
  static constexpr const char* copiesKey = "cardPayoutGrantViaFirebase";
  int coins = QvPrefs::GetInt(coinsKey), gems = QvPrefs::GetInt(gemsKey);
  int cardId = QvPrefs::GetInt(cardKey, -1), copies = QvPrefs::GetInt(copiesKey, -1);

  bool Empty() const { return coins < 1 && gems < 1 && cardId < 0; }

  const PlayerInfoStatic* Card() const {
    if (cardId < 0 || !Inventory::FinishedLoading()) return nullptr;
    return LookupOr(Inventory::Instance()->playerInfoStaticDictionary, cardId, nullptr);
  }

  std::string Words() const {
    std::string words = "You got ";
    if (coins > 0) words += std::to_string(coins) + " coins";
    if (gems > 0) words += (coins > 0 ? ", " : "") + std::to_string(gems) + " gems";
    if (const PlayerInfoStatic* card = Card()) words += (coins > 0 || gems > 0 ? " and " : "") + card->Name() + " card";
    return words + ".";
  }

  void Give() const {
    UserData* player = UserData::Instance.Get();
    if (!player) return;
    if (coins > 0) player->Give(UserData::Currency::Coins, coins);
    if (gems > 0) player->Give(UserData::Currency::Gems, gems);
    if (const PlayerInfoStatic* card = Card(); card && copies > 0) Inventory::Instance()->AddCards(card, copies);
    CardReport::Send("Search", {.counter = "currency_grant",
                                .type = "push_notification",
                                .game_mode = fmt::format("{}_{}_0", coins, gems),
                                .end_state = std::to_string(cardId)});
    QvPrefs::SetInt(coinsKey, 0);
    QvPrefs::SetInt(gemsKey, 0);
    QvPrefs::SetInt(cardKey, -1);
    QvPrefs::SetInt(copiesKey, -1);
  }
};

}  // namespace

// Waits a moment, so that a guide can start first. If one does, there are no popups.
Routine StandardUIController::DisplayMainMenuPopups() {
  constexpr float timeout = 10;  // seconds
  co_await Seconds(PopupManager::MENU_POPUP_DELAY);
  co_await Until(&UserData::FinishedLoading, timeout);
  co_await NextFrame();
  if (!GameController::IsFirstChestGuided() && !MenuTutorialController::VisualTutorialRunning()) GreetPlayer();
}

void StandardUIController::GreetPlayer() {
  if (!UserData::FinishedLoading() || !Popups()) return;
  // Stored here, not when the save data is loaded: that also happens for players who only race.
  if (ThisSession()->IsNewSession) {
    UserData::Instance->userDataInfo.lastGameOpenInTicks = QvGameManager::GetUtcNowTicks();
    UserData::Instance->SaveUserData(false);
  }
  if (UserData::Instance->FirebaseIDExists())
    CheckVersionUpdate();
  else
    Popups()->Profile();  // asks for a name
  CheckSeasonEnd();
  const PlayerPrefsHandler& flags = *PlayerPrefsHandler::Instance();
  // While the screen of a new arena is open, gifts are postponed to the next visit.
  if (!PopupManager::PopupsBlocked && flags.TutorialOneComplete() == 1 && flags.TutorialTwoComplete() == 1)
    VerifyAndGiveGrant();
  CheckDailyCheckInNotification();
  CheckExistingSales(true);
  CheckPointEvent();
  CheckForRemoteConfigPopup();
  CheckCustomPopup();
  // Last, because they are only shown if the popups above leave room for them.
  if (Popups()->HasRoomFor(PopupManager::PopupType::Rate)) CheckRateDialog();
  if (SupportChestController* offers = SupportChestController::IfAvailable()) offers->OnReturnToMenu();
}

void StandardUIController::CheckVersionUpdate() {
  // A new player hasn't missed any updates.
  if (PlayerPrefsHandler::Instance()->VersionPlayed() == 0) UpdateNotesController::SetRead();
  if (UpdateNotesController::Unread()) SetNotification(NotifyOption::UpdateNotes, true);
}

// --- Seasons

bool StandardUIController::SeasonActive() {
  return ProjectControl::GetSeasonEndTimeTicks() >= QvGameManager::GetUtcNowTicks();
}

void StandardUIController::CheckSeasonEnd() {
  if (!Arena::instance || !Arena::instance->showSeasons || !UserData::FinishedLoading() || !Popups()) return;
  StandardUI::Scripts::Utils::SeasonManager::FindCurrentSeason();
  UserData& player = *UserData::Instance;
  if (!SeasonActive() && QvPrefs::GetInt(seasonEndShown) == 0) {
    QvPrefs::SetInt(seasonEndShown, 1);
    Popups()->SeasonEnd();
    PlayerPrefsHandler::Instance()->SetMaxCoopMode(StandardUI::Utils::Constants::coopGames);
  }
  player.BeginFirstSeason();
  while (player.IsNewSeason()) {  // NewSeason() begins one season, and another one may be due after it
    // NewSeason() pays for the tiers beyond the last one of the old pass.
    ReloadBattlePassTiers();
    QvPrefs::SetInt(seasonEndShown, 0);
    const NewSeasonInfo season = player.NewSeason();
    ReloadBattlePassTiers();
    if (season.oldSeason > season.newSeason) continue;  // the clock was ahead and is right again: nothing new to show
    if (season.newTrophy != season.oldTrophy || season.coinsBanked > 0) Popups()->NewSeasonAnimation(season);
    Popups()->NewSeasonDetails();
  }
}

// --- Gifts

void StandardUIController::VerifyAndGiveGrant() {
  const CloudGrant grant;
  if (grant.Empty()) return;
  ShowGenericPopup({.title = SayTagged("txtCongratulations", "Congratulations"),
                    .message = grant.Words(),
                    .ok = SayTagged("txtCollect", "Collect"),
                    .onOk = [grant] { grant.Give(); },
                    .alreadyLocalized = true});
}

void StandardUIController::CheckDailyCheckInNotification() {
  if (!DailyCheckInController::IsEnabled() || !DailyCheckInController::RewardsHandler().IsDailyRewardAvailable())
    return;
  SetNotification(NotifyOption::DailyCheckIn, true);
  if (const Session* session = ThisSession(); session && session->IsFirstSessionToday && Popups())
    Popups()->DailyCheckIn();
}

// This popup never appears so far: RemoteConfig is requested at the same time, has a higher priority, and lets no other
// popup follow it. A reward that can be claimed has a badge, though.
void StandardUIController::CheckPointEvent() {
  const Session* session = ThisSession();
  if (session && !session->SurfacedPointEvent && Popups() && PointEventController::InfoHandler().IsRewardAvailable())
    Popups()->PointEvent();
}

void StandardUIController::CheckCosmeticUnlocks() { CosmeticResources::CheckAllUnlocks(); }

// --- Offers

void StandardUIController::CheckExistingSales(bool checkFirstSession) {
  const Session* session = ThisSession();
  const bool greetedBefore = session && (!session->IsNewSession || session->OfferedNewSale);
  if ((checkFirstSession && greetedBefore) || !DailySale::Instance) return;
  if (QvGameManager::GetUtcNowTicks() >= DailySale::OffersPausedUntil())
    ShowExistingSalePopup(DailySale::Instance->GetMostRecentSale());
}

void StandardUIController::ShowExistingSalePopup(const std::shared_ptr<CurrentSale>& existingSale) {
  if (!existingSale || !Popups()) return;
  if (existingSale->IsGroupedSale() && DailySale::Instance)
    Popups()->ExistingSale(DailySale::Instance->FindGroupedSales(existingSale));
  else
    Popups()->ExistingSale(existingSale);
}

void StandardUIController::SetPopupSaleGracePeriod(int hours) {
  const int64_t end = QvGameManager::GetUtcNowTicks() + hours * TimeSpan::perHour;
  if (end > DailySale::OffersPausedUntil()) QvPrefs::SetString(DailySale::quietUntilKey, std::to_string(end));
}

void StandardUIController::CheckForRemoteConfigPopup() {
  if (Popups()) Popups()->RemoteConfig();
}

void StandardUIController::CheckCustomPopup() {
  const CustomPopupInfo info = CustomPopupDataHandler::Instance().GetPopupToShow();
  if (info.enabled && !info.prefabName.empty() && Popups()) Popups()->CustomPopup(info);
}

void StandardUIController::CheckRateDialog() {
  GameController* match = GameController::Instance.Get();
  if (match && match->checkRateOnReturnToMenu) match->ShowRateDialog(false);
}

// --- After a match

void StandardUIController::SetReturningFromGameParticles() {
  GameController* match = GameController::Instance.Get();
  if (!match || !match->menuAwaitsResult) return;
  match->menuAwaitsResult = false;
  const auto playLater = [this](void (CollectRewardsParticles::*particles)()) {
    Run([particles]() -> Routine {
      co_await Seconds(1);
      co_await Until([] { return !PopupManager::PopupsBlocked; });  // otherwise the screen of the new arena hides them
      if (CollectRewardsParticles::Instance) (CollectRewardsParticles::Instance.Get()->*particles)();
    });
  };
  if (GameController::MatchIsCoop(match->matchType) && match->matchData.waveCount > 0)
    playLater(&CollectRewardsParticles::EnqueueGoalChestParticle);
  if (match->matchData.trophyDiff > 0) playLater(&CollectRewardsParticles::EnqueueTrophyRoadParticle);
}
