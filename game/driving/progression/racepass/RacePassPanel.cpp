#include "game/driving/progression/racepass/RacePassPanel.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/cars/CarDataManager.h"
#include "game/driving/screens/CanvasManager.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(RacePassPanel)
REGISTER(RacePassItem)

namespace {

int StarsToGo(const RacePassReward& reward) { return reward.UnlocksAt - PlayerInfo::Instance()->carUpgradeTotal; }

}  // namespace

void RacePassPanel::OnStart() {
  SubscriptionText->SetWords(subscriptionDesc);
  setupRacePassButton();
}

void RacePassPanel::OnEnable() {
  setupRacePassButton();
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &RacePassPanel::OnPurchaseSuccess);
  StarProgress->SetWords(Say("Progress <sprite=\"Currency_UI\" index=1> {0}/{1}",
                             PlayerInfo::Instance()->carUpgradeTotal,
                             CarDataManager::Instance()->TotalPossibleUpgrades()));
}

void RacePassPanel::setupRacePassButton() {
  const bool active = ThisRun().isPremium;
  racePassButton->interactable = !active;
  RacePassButtonText->SetWords(active ? Say("Race Pass") : Say("Continue"));
  RacePassButtonDesc->SetWords(active ? Say("ACTIVATED") : Say("Activate Race Pass"));
}

void RacePassPanel::OnPurchaseSuccess(const IAPItem& item, int, const std::string&, const std::string&,
                                      const services::Product&) {
  if (item.productType == PType::Subscription) setupRacePassButton();
}

void RacePassItem::updateItemState() {
  const RacePassReward* reward =
      RacePassDataManager::Available() ? RacePassDataManager::Instance()->GetRacePassData(itemId) : nullptr;
  if (!reward) return _racePassReward.reset();
  _racePassReward = *reward;
  const PlayerInfo& player = *PlayerInfo::Instance();
  if (StarsToGo(*reward) > 0)
    currentState = racePassItemState::locked;
  else if (player.OwnsRacePassItem(itemId))
    currentState = racePassItemState::claimed;
  else if (player.CanCaimRacePassItem(itemId))
    currentState = racePassItemState::unlocked;
  // With enough stars but without the pass, the state stays the same, which is `locked` at first.

  SetText(starRequirement, std::to_string(reward->UnlocksAt));
  const bool premium = reward->RacePassItemTier == RacePassItemTier::RacePass;
  if (bgGradient) bgGradient->colour = Theme::ColourNamed(premium ? "#FFAD00" : "black");
  ShowRewards();
  ShowState();
}

void RacePassItem::ShowRewards() {
  ShowPart(coinImage, false);
  ShowPart(diamondImage, false);
  image->object->SetActive(false);
  textAmount->object->SetActive(false);
  for (const ResourceItem& item : _racePassReward->Rewards) {
    if (item.rType == ResourceType::Coin || item.rType == ResourceType::Diamond) {
      ShowPart(item.rType == ResourceType::Coin ? coinImage : diamondImage, true);
      textAmount->object->SetActive(true);
      textAmount->SetWords(std::to_string(item.value));
    }
    const CarDataInfo* car =
        item.rType == ResourceType::Car ? CarDataManager::Instance()->GetCarData(item.value) : nullptr;
    if (!car) continue;
    image->object->SetActive(true);
    image->picture = AssetManager::Instance()->LoadCarPreviewSprite(*car);
  }
}

void RacePassItem::ShowState() {
  const bool premium = _racePassReward->RacePassItemTier == RacePassItemTier::RacePass;
  const bool locked = currentState == racePassItemState::locked, claimed = currentState == racePassItemState::claimed;
  const bool reached = StarsToGo(*_racePassReward) <= 0;
  const bool showLock = locked && !(premium && reached);
  claimButton->interactable = !claimed && (!locked || premium);
  ShowPart(buyButton, !claimed);
  ShowPart(claimClaimed, claimed);
  ShowPart(claimedText, claimed);
  ShowPart(claimLocked, showLock);
  ShowPart(fingerPointer, currentState == racePassItemState::unlocked);
  ShowPart(unlockedImage, reached);
  if (!claimed) claimButtonText->SetWords(showLock ? Say("LOCKED") : Say("CLAIM"));
}

void RacePassItem::ClaimItem() {
  if (!_racePassReward) return;
  const auto showText = [](const std::string& title, const std::string& text) {
    CanvasManager::Instance()->ShowGenericText(title, text, /*toast*/ true);
  };
  const auto showPassNeeded = [&] { showText(Say("Can't Claim"), Say("Activate Race Pass to Claim!")); };
  const int stars = StarsToGo(*_racePassReward);
  const bool isPremiumReward = _racePassReward->RacePassItemTier == RacePassItemTier::RacePass;
  const bool isPremium = ThisRun().isPremium;
  if (currentState == racePassItemState::locked && !isPremium)
    showPassNeeded();  // even for a free reward that only needs more stars
  else if (stars > 0)
    showText(Say("Item Locked"), Say("Collect <sprite=\"Currency_UI\" index=1> {0} more to Unlock!", stars));
  if (currentState == racePassItemState::unlocked && isPremiumReward && !isPremium) return showPassNeeded();
  PlayerInfo::Instance()->ClaimRacePassItem(itemId);  // even after a message: the season's levels count, not the stars
  updateItemState();
}
