#include "game/driving/progression/racepass/RacePassSubscriptionSelection.h"

#include "game/driving/screens/CanvasManager.h"
#include "game/driving/shop/ShopListener.h"
#include "game/shared/core/text/Say.h"
#include "services/Settings.h"

REGISTER(RacePassSubscriptionSelection)

namespace {

struct PlanTerms {
  const char* product;
  const char* fallbackPrice;  // used if the store has no price; the same as in IapData.json
  const char* period;         // must match subscriptionDays in IapData.json
  bool freeTrial;             // lasts three days, as the texts below and productName in IapData.json also say
  bool weekly;
};
// A plan without a row here can't be bought.
constexpr PlanTerms planTerms[] = {{"subscription.01.pro", "$4.99", "{0}/week", true, true},
                                   {"subscription.02.pro", "$4.99", "{0}/week", false, true},
                                   {"subscription.03.pro", "$14.99", "{0}/month", false, false},
                                   {"subscription.04.pro", "$59.99", "{0}/year", false, false}};

std::string PlanId(const std::string& product) { return services::Settings::Text("store.prefix") + product; }

const PlanTerms* TermsOf(const std::string& id) {
  const auto found = std::ranges::find_if(planTerms, [&](const PlanTerms& plan) { return id.ends_with(plan.product); });
  return found == std::end(planTerms) ? nullptr : found;
}

// Returns the price with its period, or Purchaser::noPrice if the store doesn't know the product yet.
std::string PriceOf(const std::string& id, const PlanTerms& terms) {
  const std::string price = Purchaser::instance->GetPrice(id, 0);
  Log("{} : {}", id, price);
  if (price == Purchaser::noPrice) return price;
  return Say(terms.period, price.empty() ? terms.fallbackPrice : price);
}

}  // namespace

void RacePassSubscriptionSelection::OnStart() {
  if (defaultToggle) defaultToggle->Switch(true);
}

void RacePassSubscriptionSelection::OnEnable() {
  for (const SubscriptionPlan& plan : plans)
    Subscribe(plan.toggle->onChanged, &RacePassSubscriptionSelection::UpdateSubscribeButton);
  if (Purchaser::instance) {
    Subscribe(Purchaser::instance->onItemPurchased, &RacePassSubscriptionSelection::OnPurchaseSuccess);
    Subscribe(Purchaser::instance->onPurchaserInitialized, &RacePassSubscriptionSelection::ShowPrices);
  }

  const int missing = freeTrialUnlockThreshold - PlayerInfo::Instance()->carUpgradeTotal;
  freeTrialUnlocked = missing <= 0;
  if (freeTrialProgress) {
    freeTrialProgress->SetWords(freeTrialUnlocked ? Say("SELECT TO CLAIM 3-DAY FREE TRIAL")
                                                  : Say("<sprite=1> {0} TO UNLOCK A FREE TRIAL", missing));
    freeTrialProgress->colour = freeTrialUnlocked ? freeTrialUnlockedColor : Tint();
  }
  OfferOneWeeklyPlan();
  ShowPrices();
}

// Both weekly plans cost the same, so only one is shown: the one with the free trial once it is unlocked, and until
// then the other. If the hidden plan was selected, selects the shown one instead.
void RacePassSubscriptionSelection::OfferOneWeeklyPlan() {
  const PlanTerms* const selected = TermsOf(SelectedPlanId());
  for (const SubscriptionPlan& plan : plans) {
    const PlanTerms* terms = TermsOf(plan.product);
    if (!terms || !terms->weekly) continue;
    const bool offered = terms->freeTrial == freeTrialUnlocked;
    ShowPart(plan.toggle, offered);
    if (offered && selected && selected->weekly) plan.toggle->Switch(true);
  }
}

std::string RacePassSubscriptionSelection::SelectedPlanId() const {
  for (const SubscriptionPlan& plan : plans)
    if (plan.toggle->On()) return PlanId(plan.product);
  return "";
}

void RacePassSubscriptionSelection::ShowPrices() {
  if (!Purchaser::instance) return;
  for (const SubscriptionPlan& plan : plans)
    if (const PlanTerms* terms = TermsOf(plan.product); terms && plan.price)
      plan.price->SetWords(PriceOf(PlanId(plan.product), *terms));
  UpdateSubscribeButton(true);
}

void RacePassSubscriptionSelection::UpdateSubscribeButton(bool toggleChanged) {
  const std::string id = SelectedPlanId();
  if (!toggleChanged || id.empty() || !Purchaser::instance) return;
  const PlanTerms* terms = TermsOf(id);
  if (!terms) {
    LogError("[RacePassSubscriptionSelection] planTerms has no row for {}", id);
    subscribeButtonText->SetWords(Purchaser::noPrice);
    subscribeButton->interactable = false;
    return;
  }
  const std::string price = PriceOf(id, *terms);
  const bool known = price != Purchaser::noPrice;
  subscribeButtonText->SetWords(price);
  subscribeButtonBillingText->SetWords(terms->freeTrial && known ? Say("3-day Free Trial. Then {0}", price)
                                                                 : Say("Subscribe Now"));
  subscribeButton->interactable = known && (!terms->freeTrial || freeTrialUnlocked);
}

void RacePassSubscriptionSelection::OnRacePassButtonClick() {
  const CanvasManager* canvas = CanvasManager::IfAvailable();
  EnrichedPurchaseHelper::BuyProductWithEnrichedAnalytics(SelectedPlanId(),
                                                          canvas ? canvas->RacePassPurchaseContext : "race_pass");
}

void RacePassSubscriptionSelection::OnPurchaseSuccess(const IAPItem& item, int, const std::string&, const std::string&,
                                                      const services::Product&) {
  if (item.productType == PType::Subscription) object->SetActive(false);
}
