#include "game/progression/racepass/RacePassSubscriptionSelection.h"

#include "game/core/text/Say.h"
#include "game/screens/CanvasManager.h"
#include "game/shop/ShopListener.h"
#include "services/Settings.h"

REGISTER(RacePassSubscriptionSelection)

namespace {

constexpr float defaultPrice = 4.99f;  // where the store does not know the product

struct PlanTerms {
  const char *product, *fallbackPrice, *period;
  bool freeTrial;
};
constexpr PlanTerms planTerms[] = {{"subscription.01.pro", "$4.99", "{0}/week", true},
                                   {"subscription.02.pro", "$4.99", "{0}/week", false},
                                   {"subscription.03.pro", "$14.99", "{0}/month", false},
                                   {"subscription.04.pro", "$59.99", "{0}/year", false}};

}  // namespace

void RacePassSubscriptionSelection::OnStart() {
  if (defaultToggle) defaultToggle->Switch(true);
}

void RacePassSubscriptionSelection::OnEnable() {
  for (const SubscriptionPlan& plan : plans)
    plan.toggle->onChanged.Add(this, &RacePassSubscriptionSelection::UpdateSubscribeButton);
  if (Purchaser::instance)
    Purchaser::instance->onItemPurchased.Add(this, &RacePassSubscriptionSelection::OnPurchaseSuccess);

  const int missing = freeTrialUnlockThreshold - PlayerInfo::Instance()->carUpgradeTotal;
  freeTrialUnlocked = missing <= 0;
  if (freeTrialProgress) {
    freeTrialProgress->SetWords(freeTrialUnlocked ? Say("SELECT TO CLAIM 3-DAY FREE TRIAL")
                                                  : Say("<sprite=1> {0} TO UNLOCK A FREE TRIAL", missing));
    freeTrialProgress->colour = freeTrialUnlocked ? freeTrialUnlockedColor : Tint();
  }
  UpdateSubscribeButton(true);
}

void RacePassSubscriptionSelection::OnDisable() {
  for (const SubscriptionPlan& plan : plans)
    plan.toggle->onChanged.Remove(this, &RacePassSubscriptionSelection::UpdateSubscribeButton);
  if (Purchaser::instance)
    Purchaser::instance->onItemPurchased.Remove(this, &RacePassSubscriptionSelection::OnPurchaseSuccess);
}

std::string RacePassSubscriptionSelection::ChosenProduct() const {
  for (const SubscriptionPlan& plan : plans)
    if (plan.toggle->On()) return services::Settings::Text("store.prefix") + plan.product;
  return "";
}

void RacePassSubscriptionSelection::UpdateSubscribeButton(bool toggleChanged) {
  const std::string id = ChosenProduct();
  if (!toggleChanged || id.empty() || !Purchaser::instance) return;
  std::string price = Purchaser::instance->GetPrice(id, defaultPrice);
  Log("{} : {}", id, price);
  for (const PlanTerms& plan : planTerms) {
    if (!id.ends_with(plan.product)) continue;
    if (price.empty()) price = plan.fallbackPrice;
    const std::string each = Say(plan.period, price);
    subscribeButtonText->SetWords(each);
    subscribeButtonBillingText->SetWords(plan.freeTrial ? Say("3-day Free Trial. Then {0}", each)
                                                        : Say("Subscribe Now"));
    subscribeButton->interactable = !plan.freeTrial || freeTrialUnlocked;
  }
}

void RacePassSubscriptionSelection::OnRacePassButtonClick() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  EnrichedPurchaseHelper::BuyProductWithEnrichedAnalytics(ChosenProduct(),
                                                          canvas ? canvas->RacePassPurchaseContext : "race_pass");
}

void RacePassSubscriptionSelection::OnPurchaseSuccess(const IAPItem& item, int, const std::string&, const std::string&,
                                                      const services::Product&) {
  if (item.productType == PType::Subscription) object->SetActive(false);
}
