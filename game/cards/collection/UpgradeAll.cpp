#include "game/cards/collection/UpgradeAll.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/CardNoun.h"
#include "game/cards/record/ConnectionCheck.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/OfferCheck.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/Tooltip.h"
#include "game/shared/core/text/Say.h"

REGISTER(UpgradeAll)

namespace {

int UnlockPercent() { return int(std::lround(UpgradeAll::UnlockedAtCrit * 100)); }

}  // namespace

bool UpgradeAll::UpgradeAllUnlocked() {
  return UserData::FinishedLoading() &&
         int(std::lround(UserData::Instance->CurrentCriticalMultiplier() * 100)) >= UnlockPercent();
}

void UpgradeAll::OnEnable() {
  Subscribe(Inventory::OnNumUpgradeChange, &UpgradeAll::Recount);
  Subscribe(Inventory::OnPlayerChange, &UpgradeAll::Recount);  // an upgradeable card may have got more copies
  Subscribe(UserData::OnFreemiumDiff, &UpgradeAll::Recount);
  Recount();
}

void UpgradeAll::Recount() {
  if (UpgradeAllUnlocked() && Inventory::FinishedLoading())
    Inventory::Instance()->CountTotalUpgrades(/*onlyAffordable*/ true);
  RefreshUpgradeAllDisplay();
}

void UpgradeAll::RefreshUpgradeAllDisplay() {
  const bool unlocked = UpgradeAllUnlocked() && Inventory::FinishedLoading();
  const int upgrades = unlocked ? Inventory::Instance()->totalUpgrades : 0;
  ShowPart(visContainer, unlocked || showWhileUnlocked);
  ShowPart(upgradeAllUnlockedContainer, unlocked);
  ShowPart(upgradeAllLockedContainer, !unlocked);
  SetText(totalUpgrades, std::to_string(upgrades));
  if (buttonImage) buttonImage->colour = upgrades > 0 ? enabledColour : disabledColour;
  if (upgradeAllButton) upgradeAllButton->look = upgrades > 0 ? "next" : "normal";
  if (!tooltipButton) return;
  tooltipButton->localizationTag = "";
  tooltipButton->tooltipText =
      unlocked ? SayTagged("NoUpgradesTooltip", "No " + CardNoun(true) + " upgradeable")
               : SayTagged("NotUnlockedTooltip",
                           "Easily upgrade all your " + CardNoun(true) + " when you reach {0}% crit multiplier!",
                           UnlockPercent());
}

void UpgradeAll::Press() {
  if (UpgradeAllUnlocked() && Inventory::Instance()->totalUpgrades > 0) return UpgradeAllCards();
  if (tooltipButton) tooltipButton->InstantiateTooltip();
}

void UpgradeAll::UpgradeAllCards() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!ConnectionCheck() || !menus || !Inventory::FinishedLoading()) return;
  Inventory& cards = *Inventory::Instance();
  cards.CountTotalUpgrades(/*onlyAffordable*/ true);
  // `affordableUpgrades` is only filled by an experiment. If it is empty, all upgradeable cards are upgraded.
  const size_t cardCount =
      cards.affordableUpgrades.empty() ? cards.upgradeableCards.size() : cards.affordableUpgrades.size();
  const std::string offer =
      SayTagged("PayToUpgradeAll", "Pay {0}  <sprite=1> to Upgrade {1} " + CardNoun(cardCount != 1) + " {2} times?",
                cards.totalUpgradeCost, cardCount, cards.totalUpgrades);
  const std::string gain = SayTagged("UpgradingGivesXP", "Upgrading gives +{0}%", cards.totalUpgradeXP);
  menus->ShowGenericPopup(
      {.title = SayTagged("txtUpgradeAll", "Upgrade All"),
       .messages = {GenericPopupMessage(offer, upgradeSprite, {}, true), GenericPopupMessage(gain, xpSprite, {}, true)},
       .ok = SayTagged("txtYes", "Yes"),
       .cancel = SayTagged("txtNotNow", "Not now"),
       .onOk = {this, [this, price = cards.totalUpgradeCost] { ContinueUpgradeAll(price); }},
       .okCosts = true,
       .titleColour = GenericPopup::Green,
       .alreadyLocalized = true});
}

// Counts again, since coins and cards may have changed while the dialog was open.
void UpgradeAll::ContinueUpgradeAll(int confirmedPrice) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  Inventory& cards = *Inventory::Instance();
  cards.CountTotalUpgrades(/*onlyAffordable*/ true);
  if (cards.totalUpgrades < 1 || UserData::Instance->FreemiumCurrency() < cards.totalUpgradeCost) {
    if (menus) menus->ShowPinchPopup(/*isGems*/ false);
    return;
  }
  if (!OfferCheck(cards.totalUpgradeCost == confirmedPrice)) return;
  cards.UpgradeAllPlayers(cards.affordableUpgrades);
  OnUpgradeAll.Raise();
  ToastInMenu(SayTagged("txtTowersUpgraded", CardNoun(true) + " upgraded!"));
  Recount();
}
