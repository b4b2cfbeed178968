#include "game/driving/shop/offers/StarterPackScreenManager.h"

#include "engine/base/Format.h"
#include "game/driving/gameplay/GameplayManager.h"
#include "game/driving/screens/ScreenQueue.h"
#include "game/driving/tutorial/CratesFTUE.h"
#include "game/shared/core/ExtensionMethods.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/save/QvPrefs.h"

REGISTER(StarterPackScreen)
REGISTER(StarterPackScreenManager)

namespace {

// The offer of one of the two packs, and what is stored about it.
struct PackOffer {
  int number;
  TimeSpan length;
  const char* product;  // part of its product id

  // EconomyOptions.cpp also contains the names of these keys, so that testers can reset the offers.
  std::string Key(const char* pattern) const { return Format(pattern, number); }

  // The history also has orders from earlier runs, which are granted before these screens exist and can record them.
  bool Purchased() const {
    if (QvPrefs::GetBool(Key("_wasStarterPack{0}Purchased"))) return true;
    const Purchaser* store = Purchaser::instance.Get();
    return store && std::ranges::any_of(store->iapItems, [&](const IAPItem& item) {
             return item.productID.find(product) != std::string::npos && store->HasPreviouslyPurchased(item.productID);
           });
  }
  void SetPurchased() const { QvPrefs::SetBool(Key("_wasStarterPack{0}Purchased"), true); }
  bool Started() const { return QvPrefs::GetBool(Key("_wasStarterPack{0}Shown")); }
  void Start() const {
    QvPrefs::SetBool(Key("_wasStarterPack{0}Shown"), true);
    QvPrefs::SetDate(Key("_starterPack{0}OfferAvailableTime"), GameClock::UtcNow());
  }
  // Negative once the offer is over.
  TimeSpan Left() const {
    const DateTime notStarted(std::numeric_limits<int64_t>::max());
    const DateTime start = QvPrefs::GetDate(Key("_starterPack{0}OfferAvailableTime"), notStarted);
    // At most `length`, even if the clock was ahead when the offer started.
    return std::min(length, length - (GameClock::UtcNow() - start));
  }
  TimeSpan SinceShown() const {
    return GameClock::UtcNow() - QvPrefs::GetDate(Key("_lastStarterPack{0}ShownTime"), DateTime());
  }
  void SetShown() const { QvPrefs::SetDate(Key("_lastStarterPack{0}ShownTime"), GameClock::UtcNow()); }
};

// The store's ids have the reverse order. They must not change, because they are in the players' histories.
const PackOffer firstPack{1, StarterPackScreenManager::STARTER_PACK_1_TIMEOUT, "starterpack.02"},
    secondPack{2, StarterPackScreenManager::STARTER_PACK_2_TIMEOUT, "starterpack.01"};

}  // namespace

std::string OfferTimeText(TimeSpan left) {
  return StandardModule::ExtensionMethods::DaysHoursMinutes(std::max(left, TimeSpan{}));
}

void StarterPackScreen::OnEnable() {
  QvDialogMono::OnEnable();
  if (Purchaser::instance) Subscribe(Purchaser::instance->onItemPurchased, &StarterPackScreen::OnItemPurchased);
}

void StarterPackScreen::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&,
                                        const services::Product&) {
  if (IsStarterPack(item.productID)) Hide();
}

void StarterPackScreen::Show(TimeSpan timeRemaining) {
  object->SetActive(true);
  if (animator) animator->Play("Quests_Window");
  SetText(starterPackTimerText, OfferTimeText(timeRemaining));
  offerExpired = false;
}

void StarterPackScreen::OnUpdate() {
  const TimeSpan left = StarterPackScreenManager::GetCurrentStarterPackTimeRemaining();
  if (left > TimeSpan{}) return SetText(starterPackTimerText, OfferTimeText(left));
  if (offerExpired) return;
  offerExpired = true;
  Hide();
}

void StarterPackScreen::Hide() {
  if (!object->Active()) return;
  if (animator)
    animator->Play("Quest_Window_Close");
  else
    Vanish();
}

int StarterPackScreenManager::GetCurrentStarterPack() {
  if (!GameplayManager::IsTutorialShown()) return -1;
  for (const PackOffer& pack : {firstPack, secondPack})
    if (!pack.Purchased() && pack.Started()) return pack.Left() >= TimeSpan{} ? pack.number : -1;
  return -1;
}

TimeSpan StarterPackScreenManager::GetCurrentStarterPackTimeRemaining() {
  const int current = GetCurrentStarterPack();
  if (current < 0) return {};
  return (current == 1 ? firstPack : secondPack).Left();
}

void StarterPackScreenManager::TryShowStarterPack1() {
  if (!firstPack.Purchased()) Remind(1, starterPack1Screen.Get());
}

void StarterPackScreenManager::TryShowStarterPack2() {
  if (firstPack.Purchased() && !secondPack.Purchased()) Remind(2, starterPack2Screen.Get());
}

void StarterPackScreenManager::Remind(int number, StarterPackScreen* screen) {
  const PackOffer& pack = number == 1 ? firstPack : secondPack;
  if (!pack.Started())
    pack.Start();
  else if (pack.Left() < TimeSpan{} || pack.SinceShown() < TimeSpan::Days(1))
    return;
  pack.SetShown();
  if (screen) screen->Show(pack.Left());
}

void StarterPackScreenManager::OnStart() {
  StrictSingleton::OnStart();
  if (Purchaser::instance) Purchaser::instance->onItemPurchased.Add(this, &StarterPackScreenManager::OnItemPurchased);
  if (cratesFTUE) cratesFTUE->OnCratesTutorialComplete.Add(this, &StarterPackScreenManager::RemindWhenFree);
  Tandrel::EventManager::Instance()->AddListener(this);
}

void StarterPackScreenManager::OnEventHappend(Tandrel::EventType eventType) {
  if (eventType == Tandrel::EventType::GarageLoaded) RemindWhenFree();
}

void StarterPackScreenManager::RemindWhenFree() {
  ScreenQueue::OpenWhenFree(ScreenQueue::StarterPack, {this, [this] {
                                                         TryShowStarterPack1();
                                                         TryShowStarterPack2();
                                                       }});
}

void StarterPackScreenManager::OnItemPurchased(const IAPItem& item, int, const std::string&, const std::string&,
                                               const services::Product&) {
  for (const PackOffer& pack : {firstPack, secondPack})
    if (item.productID.find(pack.product) != std::string::npos) pack.SetPurchased();
}
