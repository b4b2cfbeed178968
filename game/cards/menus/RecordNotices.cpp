#include "game/cards/menus/Notifiable.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/ProjectControl.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/FrameRateController.h"
#include "game/shared/core/text/Say.h"

// The save data doesn't open windows itself. It raises events, and these functions show them if the menu is open.
namespace {

void ShowGranted(const Granted& granted) {
  auto* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  StandardUIController::CardCounts cards;
  if (granted.card) cards[granted.card] = granted.copies;
  menu->ShowRewardPopup(cards, granted.coins, granted.gems, granted.eventTickets, granted.title, granted.seen,
                        granted.text, granted.emotes, granted.avatars);
}

void ShowUpgraded(const CardQuantities& cards) {
  auto* menu = StandardUIController::IfAvailable();
  if (!menu) return;
  menu->ShowUpgradedAllPopup(cards, fmt::format("{} {} {}", UpperCase(SayTagged("txtUpgraded", "UPGRADED")),
                                                cards.size(), UpperCase(CardNoun(cards.size() >= 2))));
}

void EndSeason() {
  if (auto* menu = StandardUIController::IfAvailable()) menu->CheckSeasonEnd();
}

void LightBadge(bool isAvatar) {
  if (auto* menu = StandardUIController::IfAvailable())
    menu->SetNotification(isAvatar ? NotifyOption::Avatars : NotifyOption::Emotes, true);
}

// In power-saving mode the card game runs at half the frame rate. The driving game has no such mode.
void SavePower() {
  constexpr int frameRate = 30;
  const bool inCardGame = ProjectControl::IsOwnScene(Scene::Active());
  FrameRateController::SetTempPowersave(inCardGame && UserData::PowerSaveEnabled(), frameRate);
}

const AtStartup subscribeNotices(StartupPhase::BeforeFirstScene, [] {
  UserData::OnGranted.Add(&ShowGranted);
  UserData::OnNotice.Add(&ToastInMenu);
  UserData::OnSeasonOver.Add(&EndSeason);
  Inventory::OnUpgradedAll.Add(&ShowUpgraded);
  UserData::OnNewCosmetic.Add(&LightBadge);
  UserData::OnPowerPreferenceChanged.Add(&SavePower);
  Scene::loaded.Add(&SavePower);
});

}  // namespace
