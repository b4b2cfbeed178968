// Decides which sale a popup offers, and when. Sales can belong to a collection: it offers up to `collectionBunch` of
// its sales, and then none until `popupAfterHours` have passed since the last one.
#include "engine/base/Format.h"
#include "game/cards/record/player/Session.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/sales/DailySale.h"
#include "game/shared/core/GameClock.h"
#include "game/shared/core/RemoteValues.h"
#include "game/shared/core/Renewal.h"
#include "game/shared/save/QvPrefs.h"
#include "game/shared/shop/Purchaser.h"

namespace {

int64_t TicksOf(const std::string& key, int64_t fallback) {
  return ParseInteger(QvPrefs::GetString(key)).value_or(fallback);
}

// The preference with the time of the last offer: of its collection, or of any sale outside collections.
std::string LastOfferKey(const IAPItem& item) {
  const std::string key = DailySale::lastOfferKey;
  return item.InCollection() ? key + "_" + item.saleCollection : key;
}

// The preference that counts the sales that the item's collection has offered since its last waiting time.
std::string BunchCountKey(const IAPItem& item) { return "collectionSaleBunchVal_" + item.saleCollection; }

// Whole hours since the last offer. Outside collections this is 0 before the first offer, so a sale with a waiting time
// can't be the first.
int64_t HoursSinceOffer(const IAPItem& item) {
  const int64_t now = GameClock::UtcNowTicks();
  int64_t last = TicksOf(LastOfferKey(item), item.InCollection() ? 0 : now);
  if (last > now && Renewal{last, 0}.Due()) last = 0;  // saved while the clock was wrong
  return (now - last) / TimeSpan::perHour;
}

// The time at which a sale ends if it is offered now.
int64_t OfferEnd(const IAPItem& item) {
  const int64_t now = GameClock::UtcNowTicks();
  if (item.saleActiveMinutes >= 1) return now + int64_t(item.saleActiveMinutes) * TimeSpan::perMinute;
  return item.endDateTicks >= 1 ? item.endDateTicks : now + TimeSpan::perHour;
}

bool OfferedInThisRun() {
  const Session* session = UserData::Instance->Session();
  return session && session->OfferedNewSale;
}

}  // namespace

// An end that is further away than any grace period was saved while the clock was wrong.
int64_t DailySale::OffersPausedUntil() {
  const int64_t end = TicksOf(quietUntilKey, 0);
  const int hours = std::max(Remote().SalePurchaseGraceHours, Remote().NonSalePurchaseGraceHours);
  const bool isWrong = end > GameClock::UtcNowTicks() && Renewal::Until(end, hours * TimeSpan::perHour).Due();
  return isWrong ? 0 : end;
}

// Rules whose result can change before the popup appears belong in IsSaleValid(), too.
bool DailySale::MayBeOffered(const IAPItem& item) const {
  const Purchaser& store = *Purchaser::instance;
  const UserData& user = *UserData::Instance;
  const int arena = user.Arena(), trophies = user.TotalTrophies();
  const int64_t now = GameClock::UtcNowTicks(), pausedUntil = OffersPausedUntil();
  const auto reject = [&]<class... A>(fmt::format_string<A...> words, A&&... values) {
    Diagnose(words, std::forward<A>(values)...);
    return false;
  };
  if (!item.isSaleItem || !store.IsProductAvailableToPurchase(item.productID))
    return reject("Is sale item? {} or available? {}", item.isSaleItem,
                  store.IsProductAvailableToPurchase(item.productID));
  if (now < pausedUntil && !item.ignoreGracePeriod)
    return reject("Ignore grace period? {} check ticks {} against grace end ticks {}", item.ignoreGracePeriod, now,
                  pausedUntil);
  if (!store.HasRemainingPurchases(item)) return reject("Has remaining purchases? {}", false);
  if (!item.showAllArenas && (item.standardUiPosition < 0 || arena < item.standardUiPosition))
    return reject("Show all arenas? {} standardUI position {} vs arena {}", item.showAllArenas, item.standardUiPosition,
                  arena);
  if (item.expireWithArena && item.standardUiPosition < arena)
    return reject("expire with arena? {} standardUI position {} vs arena {} ", item.expireWithArena,
                  item.standardUiPosition, arena);
  if (trophies < item.reqTrophies) return reject("Trophy count {} vs req trophies {}", trophies, item.reqTrophies);
  if (item.maxTrophies >= 1 && trophies > item.maxTrophies)
    return reject("Trophy count {} vs max trophies {}", trophies, item.maxTrophies);
  if (item.popupNextSession && OfferedInThisRun()) return reject("Popup next session? {}", item.popupNextSession);
  if (!item.IsInSeason()) return reject("Not in timeframe");
  if (item.abtest >= 1 && item.abtest != Remote().iapStarterTest) return reject("AB variant {}", item.abtest);

  if (item.InCollection())
    return HoursSinceOffer(item) >= item.popupAfterHours || QvPrefs::GetInt(BunchCountKey(item)) < item.collectionBunch;
  if (item.popupAfterHours > 0 && HoursSinceOffer(item) < item.popupAfterHours)
    return reject("Popup after hours {} > {}", item.popupAfterHours, HoursSinceOffer(item));
  return true;
}

// Finds the sales that popups may offer. The collections together only add one of theirs, which is drawn at random.
void DailySale::FindPopupSales() {
  if (!Purchaser::instance || !Purchaser::IsInitialized() || !UserData::FinishedLoading()) return;
  std::vector<IAPItem>& items = Purchaser::instance->iapItems;
  // A sale that was bought in the shop counts as the first offer: the waiting times of the others begin now.
  const auto bought = [](const IAPItem& item) {
    return item.isSaleItem && Purchaser::instance->HasPreviouslyPurchased(item.productID);
  };
  if (QvPrefs::GetString(lastOfferKey).empty() && std::ranges::any_of(items, bought))
    QvPrefs::SetString(lastOfferKey, std::to_string(GameClock::UtcNowTicks()));

  std::vector<int> candidates, fromCollections;
  int collectionCount = 0;  // including sales that have been offered before
  for (size_t i = 0; i < items.size(); ++i) {
    const IAPItem& item = items[i];
    if (!MayBeOffered(item)) continue;
    if (!item.InCollection()) {
      candidates.push_back(int(i));
      continue;
    }
    // After its waiting time, a collection may offer another `collectionBunch` sales.
    if (HoursSinceOffer(item) >= item.popupAfterHours) QvPrefs::SetInt(BunchCountKey(item), 0);
    ++collectionCount;
    if (!UserData::Instance->IapItemHasBeenOffered(item)) fromCollections.push_back(int(i));
  }

  if (!fromCollections.empty()) {
    const int pick = fromCollections[Random::Range(0, int(fromCollections.size()))];
    items[pick].validCollectionSaleCount = collectionCount;
    candidates.push_back(pick);
  } else if (collectionCount > 0) {
    UserData::Instance->ResetIapSaleCollection();  // all have been offered, so start again
  }
  allSales.clear();
  for (const int index : candidates) {
    const IAPItem& item = items[index];
    allSales.push_back(std::make_shared<CurrentSale>(OfferEnd(item), index, /*purchased*/ false, item.popupOffer,
                                                     /*purchaseCount*/ 0, item.maxPurchasesAtOnce));
    Diagnose("Added {} {} to valid sales, offer? {}", item.productName, item.productID, item.popupOffer);
  }
}

// Checks a candidate again, because the player may have had other offers or bought something since.
bool DailySale::IsSaleValid(const CurrentSale& sale) const {
  const IAPItem& item = sale.item;
  if (!sale.HasRemainingPurchases() || (!item.ignoreGracePeriod && GameClock::UtcNowTicks() < OffersPausedUntil()))
    return false;
  if (item.popupNextSession && OfferedInThisRun()) return false;
  if (item.popupAfterHours <= 0 || HoursSinceOffer(item) >= item.popupAfterHours) return true;
  return item.InCollection() && QvPrefs::GetInt(BunchCountKey(item)) < item.collectionBunch;
}

Sale DailySale::OfferSale() {
  Diagnose("==>Attempt to offer sale");
  if (!Purchaser::instance || !Purchaser::IsInitialized() || !UserData::FinishedLoading()) {
    Diagnose("Tried to offer sale but purchaser was not initialized");
    return nullptr;
  }
  // Search again if the store hadn't answered yet, or if a sale has expired while the menu was open.
  if (allSales.empty() || std::ranges::any_of(allSales, &CurrentSale::IsOver)) FindPopupSales();
  const UserData& user = *UserData::Instance;
  std::set<std::string> blockedGroups;  // a sale that can't be offered blocks the later ones in its group
  Sale best;
  for (const Sale& sale : allSales) {
    const IAPItem& item = sale->item;
    const bool offered = user.IapItemHasBeenOffered(item), valid = IsSaleValid(*sale);
    if (!blockedGroups.count(item.saleGroup) && sale->offerSale && (item.skipOfferedCheck || !offered) && valid) {
      if (item.priority > (best ? best->item.priority : -1)) best = sale;
      continue;
    }
    if (sale->IsGroupedSale()) blockedGroups.insert(item.saleGroup);
    Diagnose("Sale {} {} could not be offered: offer sale? {} skip offer check? {} Has been offered? {} Sale valid? {}",
             item.productName, item.productID, sale->offerSale, item.skipOfferedCheck, offered, valid);
  }
  if (!best) return nullptr;
  best->offerSale = false;
  QvPrefs::SetString(LastOfferKey(best->item), std::to_string(GameClock::UtcNowTicks()));
  if (best->item.InCollection())
    QvPrefs::SetInt(BunchCountKey(best->item), QvPrefs::GetInt(BunchCountKey(best->item)) + 1);
  Diagnose("Found sale {} {}", best->item.productName, best->item.productID);
  OnSaleCatalogLoaded.Raise();
  return best;
}
