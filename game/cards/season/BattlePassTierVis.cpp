#include "game/cards/season/BattlePassTierVis.h"

#include "engine/base/Format.h"
#include "game/cards/menus/StandardUIController.h"
#include "game/cards/record/Inventory.h"
#include "game/cards/record/chests/ChestInfo.h"
#include "game/cards/record/chests/Chests.h"
#include "game/cards/record/events/SeasonCalendar.h"
#include "game/cards/record/player/GameStatTracker.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/windows/MenuToast.h"
#include "game/cards/windows/lists/ScrollRectElementCull.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(BattlePassTierIcon)
REGISTER(BattlePassRewardVis)
REGISTER(BattlePassTierVis)
REGISTER(BattlePassFeatureBar)
REGISTER(BattlePassEnd)
REGISTER(BattlePassEndBonusBank)

namespace {

int TierOfPlayer() { return UserData::Instance ? UserData::Instance->BattlePassTier() : 0; }
bool OwnsPass() { return UserData::Instance && UserData::Instance->IsBattlePassUnlocked(); }

std::string FeatureText(const BattlePassRewardInfo& reward) {
  const std::string& id = reward.rewardId;
  const auto amount = [&](const std::string& what) { return Format("x{0} {1}", reward.amount, what); };
  switch (reward.Kind()) {
    case RewardType::Gem:
      return amount("<sprite=0>");
    case RewardType::Gold:
      return amount("<sprite=1>");
    case RewardType::EventTicket:
      return amount("<sprite=12>");
    case RewardType::Emote:
      return SayTagged("txtNewEmote", "New Emote!");
    case RewardType::Avatar:
      return SayTagged("txtNewAvatar", "New Avatar!");
    case RewardType::Chest: {
      const auto chest = Parse<ChestType>(id);
      return chest ? Chests::GetChestNameFromType(*chest) : "";
    }
    case RewardType::None:
    case RewardType::CommonCard:  // the data only has CardGrant, with a card or a rarity as id
    case RewardType::RareCard:
    case RewardType::EpicCard:
    case RewardType::LegendaryCard:
      return "";
    case RewardType::CardGrant:
      break;
  }
  if (!Inventory::FinishedLoading()) return "";
  const auto number = ParseInteger(id);
  if (!number) return amount(SayTagged("txt" + id, id));  // any card of a rarity
  const PlayerInfoStatic* card = Inventory::Instance()->GetPlayerInfoStatic(int(*number));
  return card ? amount(card->Name()) : "";
}

// The window handles the answer, because a new season may replace this column while the dialog is open.
Action<> BuyTierOfThisSeason(const Ref<BattlePassController>& window) {
  return [window, season = BattlePassController::Season()] {
    if (window) window->BuyTier(season);
  };
}

}  // namespace

// The tier number

void BattlePassTierIcon::SetTier(int tier) {
  SetText(tierNumberText, std::to_string(tier));
  ShowPart(bankIcon, OwnsPass() && tier > BattlePassController::BattlePassTierCount());
  if (!tierImage || tierIcons.empty()) return;
  const int colourIndex = tierThreshold > 0 ? std::max(0, tier) / tierThreshold : 0;
  tierImage->colour = tierIcons[std::min(colourIndex, int(tierIcons.size()) - 1)];
  if (!showsAhead) return;
  const bool isAhead = tier > TierOfPlayer();
  if (isAhead) tierImage->colour = ahead;
  if (tierNumberText) tierNumberText->colour = isAhead ? aheadText : reachedText;
}

// A reward

void BattlePassRewardVis::SetRewardInfo(const BattlePassRewardInfo& rewardInfo, const State& state) {
  const bool isInColumn = state.index >= 0;
  rewardHandler = state.claim;
  isPremium = state.premium;
  uniqueID = rewardInfo.uniqueID;
  ShowPart(VexelPassImage, false);
  SetRewardDisplay(rewardInfo.rewardType, rewardInfo.amount, rewardInfo.rewardId, rewardInfo.rewardArena,
                   state.received, state.receivable, state.index, isInColumn);
  const PlayerInfoStatic* possibleCard = nullptr;
  if (rewardInfo.playerToShow >= 0 && isInColumn && Inventory::FinishedLoading())
    possibleCard = Inventory::Instance()->GetPlayerInfoStatic(rewardInfo.playerToShow);
  ShowPart(CardChanceContainer, possibleCard);
  if (possibleCard && CardChancePlayer) CardChancePlayer->Initialize(possibleCard, {.hideProgress = true});
  ShowPart(premiumParticle, isPremium && !state.isFinalTier);
  ShowPart(finalParticle, state.isFinalTier);
  ShowPart(finalOverlay, state.isFinalTier);
  constexpr float fadedAlpha = 0.6f;
  if (aheadGroup) aheadGroup->alpha = isInColumn && IsLocked() && !isPremium ? fadedAlpha : 1;
}

void BattlePassRewardVis::SetPassInfo() {
  HideRewardVisuals();
  ShowPart(VexelPassImage, true);
}

std::string BattlePassRewardVis::CannotReceive() const {
  return SayTagged("txtGetMoreHeartsToUnlock", "Get more hearts to unlock this tier!");
}

bool BattlePassRewardVis::BeforeReceiveCheck() {
  if (!isPremium || OwnsPass()) return true;
  ToastInMenuNow(SayTagged("txtGetTheVexelPass", "Get the Vexel Pass to unlock Premium rewards!"));
  return false;
}

bool BattlePassRewardVis::IsClaimSaved() const {
  return UserData::Instance && UserData::Instance->HasReceivedBattlePassReward(uniqueID, isPremium);
}

void BattlePassRewardVis::OnEnable() { Subscribe(OnClaimed, &BattlePassRewardVis::Claimed); }
void BattlePassRewardVis::Claimed() { GameStatTracker::BattlePassTierClaimed(uniqueID); }

// A tier

void BattlePassTierVis::OnEnable() {
  if (freeRewardVis) Subscribe(freeRewardVis->OnClaimed, &BattlePassTierVis::OnRewardClaimed);
  if (premiumRewardVis) Subscribe(premiumRewardVis->OnClaimed, &BattlePassTierVis::OnRewardClaimed);
}

void BattlePassTierVis::SetTier(BattlePassController& window, const BattlePassTier& shown, int index,
                                bool isFinalTier) {
  const UserData* player = UserData::Instance.Get();
  if (!player) return;
  passWindow = &window;
  tier = shown;
  const int number = tier.GetTier(), reached = player->BattlePassTier();
  if (tierIcon) tierIcon->SetTier(number);
  const BattlePassController::RequestRewardHandler claimAll{passWindow.Get(),
                                                            &BattlePassController::OnRewardBtnClicked};
  const auto show = [&](const Ref<BattlePassRewardVis>& tile, const std::optional<BattlePassRewardInfo>& reward,
                        bool premium) {
    if (tile && reward)
      tile->SetRewardInfo(*reward, {.claim = claimAll,
                                    .index = index,
                                    .premium = premium,
                                    .isFinalTier = isFinalTier,
                                    .received = player->HasReceivedBattlePassReward(reward->uniqueID, premium),
                                    .receivable = tier.CanClaim(premium)});
  };
  show(freeRewardVis, tier.freeReward, false);
  show(premiumRewardVis, tier.premiumReward, true);
  OnRewardClaimed();
  ShowPart(unlockTierContainer, number == reached + 1);
  SetText(unlockPrice, fmt::format("{} <sprite=0>", BattlePassController::UnlockedTierPrice()));
  ShowPart(lockedTint, reached < number);
  if (way) {  // this section runs from half a tier before the number to half a tier after it
    const int length = std::max(1, BattlePassController::BattlePassTierLength());
    const float progress = float(reached) + float(player->BattlePassCurrentTierPoints()) / float(length);
    way->amount = glm::clamp(progress - float(number) + 0.5f, 0.f, 1.f);
  }
  if (culler) culler->Init();
}

void BattlePassTierVis::OnRewardClaimed() { ShowPart(claimableShine, tier.CanClaimAny()); }

void BattlePassTierVis::UnlockTier() {
  StandardUIController* menu = StandardUIController::IfAvailable();
  if (!menu || !UserData::Instance) return;
  if (!StandardUIController::SeasonActive())
    return menu->ShowGenericPopup({.title = SayTagged("txtSeasonOver", "Season Over"),
                                   .message = SayTagged("txtUnableToPurchaseTier", "Unable to purchase Tier"),
                                   .ok = SayTagged("txtOk", "Ok"),
                                   .alreadyLocalized = true});
  const int price = BattlePassController::UnlockedTierPrice();
  const char* button = UserData::Instance->PremiumCurrency() < price ? "<color=red>{0}</color> {1}" : "{0} {1}";
  std::vector<GenericPopupMessage> messages{GenericPopupMessage(
      SayTagged("txtFillUpProgress", "Fill up progress to unlock Tier {0}?", tier.GetTier()), unlockSprite, {}, true)};
  if (!tier.freeReward && !OwnsPass())  // this tier has no reward for players without the pass
    messages.emplace_back(SayTagged("txtGetTheVexelPass", "Get the Vexel Pass to unlock Premium rewards!"), "",
                          std::vector<std::string>(), true);
  menu->ShowGenericPopup({.title = SayTagged("txtUnlockTier", "Unlock Tier"),
                          .messages = std::move(messages),
                          .ok = Format(button, price, "<sprite=0>"),
                          .cancel = SayTagged("txtNotNow", "Not now"),
                          .onOk = BuyTierOfThisSeason(passWindow),
                          .okCosts = true,
                          .alreadyLocalized = true});
}

// The feature bar

void BattlePassFeatureBar::SetFeatureRewards(const OrderedMap<int, BattlePassRewardInfo>& rewards) {
  featureRewards = rewards;
  current.reset();
  lastTier = -1;
  if (rewards.empty()) object->SetActive(false);
}

void BattlePassFeatureBar::UpdateFeatureBar(int tier) {
  if (TierOfPlayer() >= BattlePassController::BattlePassTierCount()) {
    object->SetActive(false);
    current.reset();
    return;
  }
  if (featureRewards.empty()) return;
  const bool limitHit = UserData::Instance->HasHitBattlePassDailyLimit();
  const bool offersPass = !current;
  if (tier == lastTier && limitHit == offersPass) return;  // already shown
  lastTier = tier;
  if (limitHit) return SetPurchaseFeature();
  for (const auto& [number, reward] : featureRewards)
    if (number > tier) return SetReward(reward);
  object->SetActive(false);
  current.reset();
}

void BattlePassFeatureBar::SetReward(const BattlePassRewardInfo& reward) {
  if (current && current->tier == reward.tier) return;
  const bool first = !current;
  current = reward;
  object->SetActive(true);
  if (first || !barContainer) return DrawReward();

  constexpr float slide = 0.15f;  // seconds each way
  if (!showRewardSequence.Playing()) restingY = barContainer->At().y;
  showRewardSequence.Kill();
  showRewardSequence = Tween::Of(this).Unscaled();
  const auto move = [this](float by) { barContainer->SetAt({barContainer->At().x, restingY + by}); };
  showRewardSequence.Append(slide, Ease::InCubic, [=, this](float t) { move(hiddenBy * t); })
      .Call([this] { DrawReward(); })
      .Append(slide, Ease::OutCubic, [=, this](float t) { move(hiddenBy * (1 - t)); });
}

void BattlePassFeatureBar::DrawReward() {
  if (!current) return;
  if (rewardVis) rewardVis->SetRewardInfo(*current, {});
  SetText(rewardText, Format("{0} {1}: ", SayTagged("txtTier", "Tier"), current->tier) + FeatureText(*current));
}

void BattlePassFeatureBar::SetPurchaseFeature() {
  object->SetActive(true);
  current.reset();
  if (rewardVis) rewardVis->SetPassInfo();
  SetText(rewardText,
          SayTagged("VexelPassUnlimitedHearts", "Purchase Vexel Pass for Unlimited Daily") + "  <sprite=13>");
}

void BattlePassFeatureBar::OnFeatureBarClick() { OnFeatureBarClicked.Raise(current ? current->tier : 0); }

// The end

void BattlePassEnd::PassEndClick() {
  if (bpCtrl) bpCtrl->ScrollToClaimable();
}

void BattlePassEndBonusBank::OnEnable() {
  Subscribe(UserData::OnBattlePassChange, &BattlePassEndBonusBank::SetActiveDisplay);
  ShowPart(collectBankParticle, false);  // already seen
  SetActiveDisplay();
}

void BattlePassEndBonusBank::Init(BattlePassController& window) {
  BattlePassEnd::Init(window);
  SetActiveDisplay();

  // Play the effect for coins that were banked since the last visit.
  const int tier = TierOfPlayer();
  const bool isNew = tier > QvPrefs::GetInt(BattlePassController::celebratedTier);
  if (!isNew || tier <= BattlePassController::BattlePassTierCount()) return;
  QvPrefs::SetInt(BattlePassController::celebratedTier, tier);
  ShowPart(collectBankParticle, true);
}

void BattlePassEndBonusBank::SetActiveDisplay() {
  const BattlePassData* pass = BattlePassController::PassData();
  if (!pass) return;
  const bool filling = bpCtrl && bpCtrl->IsAccumulatingBank(true), owned = OwnsPass();
  const std::string description =
      filling ? SayTagged("BankDescriptionLong2",
                          "<size=75%>Bonus Bank Unlocked!</size>\nEvery {1} Hearts you earn adds {2} Coins to your "
                          "Bonus Bank.\nThe Bonus Bank can hold up to {3} coins.\nBonus Bank Coins will be "
                          "rewarded when the Season ends.")
              : SayTagged("BankDescriptionLong",
                          "After completing all {0} Reward Tiers, every {1} Hearts you earn adds {2} Coins to "
                          "your Bonus Bank!");
  SetText(bonusBankDescription, Format(description, BattlePassController::BattlePassTierCount(), pass->passTierLength,
                                       pass->coinsPerBonusTier, pass->maxBonusCoins));
  SetText(bankProgress, Format("{0}: {1} {2:N0}", SayTagged("BankProgress", "Banked Coins"), "<sprite=1>",
                               BattlePassController::BankedCoins()));
  ShowPart(bankProgress, owned);
  ShowPart(bankActive, owned);
  ShowPart(bankInactive, !owned);
  ShowPart(lockIcon, !owned);
  if (endButton) endButton->interactable = !owned;
}

void BattlePassEndBonusBank::PassEndClick() {
  if (bpCtrl && !OwnsPass()) bpCtrl->PurchasePassClicked();
}
