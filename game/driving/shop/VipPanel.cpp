#include "game/driving/shop/VipPanel.h"

#include "game/driving/player/PlayerInfo.h"
#include "game/driving/shop/ShopListener.h"
#include "game/shared/core/ThisRun.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/ads/GameAdManager.h"

REGISTER(VipPanel)
REGISTER(NoAdsPanel)

void VipPanel::OnStart() { SetupVipButton(); }

void VipPanel::OnEnable() {
  SetupVipButton();
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Add(this, &VipPanel::OnPurchaseSuccess);
}

void VipPanel::OnDisable() {
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Remove(this, &VipPanel::OnPurchaseSuccess);
}

void VipPanel::SetupVipButton() {
  constexpr float fallbackPrice = 4.99f;
  const bool member = ThisRun().isVipPremium;
  SetText(SubscriptionText, Say(subscriptionDesc));
  if (vipButton) vipButton->interactable = !member;
  SetText(vipButtonText, member ? Say("VIP CLUB") : Say("Join"));
  if (!vipButtonDesc) return;
  if (member)
    vipButtonDesc->SetWords(Say("ACTIVATED"));
  else if (Purchaser::instance)
    vipButtonDesc->SetWords(Say("{0}/mo", Purchaser::instance->GetPrice(originalProductId, fallbackPrice)));
}

void VipPanel::OnVipPassPress() {
  EnrichedPurchaseHelper::BuyProductWithEnrichedAnalytics(originalProductId,
                                                          PlayerInfo::Instance()->GetGenericGameModeInfo());
}

void VipPanel::OnPurchaseSuccess(const IAPItem& item, int, const std::string&, const std::string&,
                                 const services::Product&) {
  if (item.productType == PType::Subscription) SetupVipButton();
}

void NoAdsPanel::OnUpdate() {
  const bool showsAds = GameAdManager::AdsAllowed();
  carPurchaseButton->forSale = showsAds;
  carPurchaseButton->SetInfo();
  SetText(descriptionText, showsAds ? Say("SUPPORT FUTURE UPDATES") : Say("ADS DISABLED"));
}
