#include "services/Store.h"

#include <map>

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"

namespace services {
namespace {

constexpr const char* storeService = "store";

// In store.json by the names of its fields: under a new one, what players have paid for would be forgotten.
struct Ledger {
  std::vector<Purchase> pending;
  std::vector<std::string> owned;  // what can be bought only once, and subscriptions: here they never end
};
FIELDS(Ledger, pending, owned)

std::filesystem::path LedgerFile() { return engine::Files::DataFolder() / "store.json"; }

Ledger& CurrentLedger() {
  static Ledger ledger = [] {
    Ledger kept;
    engine::Guard("[Store] reading",
                  [&] { engine::FromJson(engine::Files::ReadJson(LedgerFile()), "store.json", kept); });
    return kept;
  }();
  return ledger;
}
// A change that could not be stored is not made.
bool KeepLedger(Ledger ledger) {
  if (!engine::Files::WriteJson(LedgerFile(), engine::ToJson(ledger).dump())) return false;
  CurrentLedger() = std::move(ledger);
  return true;
}

std::map<std::string, Product> catalogue;

void Hand(Purchase purchase) {
  engine::PostToMain([purchase = std::move(purchase)] { Store::bought.Raise(purchase); });
}
void TellWhatIsOwned() {
  for (const std::string& id : CurrentLedger().owned)
    engine::PostToMain([id] { Store::owned.Raise(Purchase{.product = id}); });
}
void Refuse(const std::string& product, PurchaseFailure why, const std::string& message) {
  engine::PostToMain([=] { Store::failed.Raise(product, why, message); });
}

// Tells why something cannot be bought now.
bool Refused(const std::string& id) {
  const std::vector<Purchase>& pending = CurrentLedger().pending;
  const bool waits = std::any_of(pending.begin(), pending.end(), [&](const Purchase& p) { return p.product == id; });
  if (Store::Owns(id))
    Refuse(id, PurchaseFailure::DuplicateTransaction, "already bought");
  else if (waits)
    Refuse(id, PurchaseFailure::ExistingPurchasePending, "still being delivered");
  return waits || Store::Owns(id);
}

void Complete(const std::string& product) {
  if (Refused(product)) return;  // the player was asked twice, and has agreed before
  Purchase purchase{product, engine::NewGuid()};
  // By names that ReceiptDataGoogle in ShopListener.h knows
  purchase.receipt =
      engine::Json{{"orderId", purchase.transaction}, {"productId", product}, {"purchaseToken", purchase.transaction}}
          .dump();
  Ledger ledger = CurrentLedger();
  ledger.pending.push_back(purchase);
  if (!KeepLedger(std::move(ledger)))
    return Refuse(product, PurchaseFailure::Unknown, "the purchase could not be stored");
  Hand(std::move(purchase));
}

}  // namespace

engine::Event<const Purchase&> Store::bought, Store::owned;
engine::Event<const std::string&, PurchaseFailure, const std::string&> Store::failed;

engine::Task<std::vector<Product>> Store::Open(std::vector<Product> wanted) {
  return Answers::Give<std::vector<Product>>(storeService, [wanted] {
    std::vector<Product> known = wanted;
    for (Product& product : known) {
      if (product.priceText.empty()) product.priceText = engine::Format("${0:F2}", product.price);
      catalogue[product.id] = product;
    }
    for (const Purchase& purchase : CurrentLedger().pending) Hand(purchase);
    TellWhatIsOwned();
    return known;
  });
}

void Store::Buy(const std::string& id, const std::string& title) {
  Answers::Later(storeService, [id, title](const std::string& failure) {
    const auto product = catalogue.find(id);
    if (!failure.empty()) return Refuse(id, PurchaseFailure::PurchasingUnavailable, failure);
    if (product == catalogue.end()) return Refuse(id, PurchaseFailure::ProductUnavailable, "no such product");
    if (Refused(id)) return;
    std::string name = title.empty() ? product->second.title : title;
    if (name.empty()) name = id;
    // The player is asked in his language if strings-*.xml have the sentence and the buttons by these very words.
    engine::SystemDialog::Show(name + ": " + product->second.priceText, "Buy it? No money is taken.",
                               {"Cancel", [id] { Refuse(id, PurchaseFailure::UserCancelled, "cancelled"); }},
                               {"Decline", [id] { Refuse(id, PurchaseFailure::PaymentDeclined, "card refused"); }},
                               {.text = "Buy", .action = [id] { Complete(id); }, .costs = true});
  });
}

// A product that is not in the catalogue counts as consumable.
bool Store::Confirm(const std::string& id) {
  Ledger ledger = CurrentLedger();
  if (!std::erase_if(ledger.pending, [&](const Purchase& purchase) { return purchase.product == id; })) return true;
  const auto product = catalogue.find(id);
  if (product != catalogue.end() && product->second.kind != ProductKind::Consumable) ledger.owned.push_back(id);
  return KeepLedger(std::move(ledger));
}

engine::Task<bool> Store::Restore() {
  return Answers::Give<bool>(storeService, [] {
    TellWhatIsOwned();
    return true;
  });
}

bool Store::Owns(const std::string& id) {
  const std::vector<std::string>& owned = CurrentLedger().owned;
  return engine::Contains(owned, id);
}

}  // namespace services
