#include "services/Store.h"

#include <map>

#include "engine/base/Crypto.h"
#include "engine/base/Format.h"
#include "engine/platform/Files.h"
#include "engine/platform/SystemDialog.h"

namespace services {
namespace {

constexpr const char* storeService = "store";

// The names of these fields are stored in store.json: if one of them changes, players lose what they have paid for.
struct Ledger {
  std::vector<Purchase> pending;
  std::vector<std::string> owned;  // everything that isn't consumable; here, subscriptions never end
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
// If a change can't be stored, it isn't made.
bool SaveLedger(Ledger ledger) {
  if (!engine::Files::WriteJson(LedgerFile(), engine::ToJson(ledger).dump())) return false;
  CurrentLedger() = std::move(ledger);
  return true;
}

std::map<std::string, Product> catalogue;

void Deliver(Purchase purchase) {
  engine::PostToMain([purchase = std::move(purchase)] { Store::bought.Raise(purchase); });
}
void ReportOwned() {
  for (const std::string& id : CurrentLedger().owned)
    engine::PostToMain([id] { Store::owned.Raise(Purchase{.product = id}); });
}
void ReportFailure(const std::string& product, PurchaseFailure why, const std::string& message) {
  engine::PostToMain([=] { Store::failed.Raise(product, why, message); });
}

// Returns whether a product can't be bought now, and reports the reason.
bool ReportIfUnavailable(const std::string& id) {
  const bool isOwned = Store::Owns(id);
  const bool isPending = std::ranges::count(CurrentLedger().pending, id, &Purchase::product) > 0;
  if (isOwned)
    ReportFailure(id, PurchaseFailure::DuplicateTransaction, "already bought");
  else if (isPending)
    ReportFailure(id, PurchaseFailure::ExistingPurchasePending, "still being delivered");
  return isOwned || isPending;
}

void CompletePurchase(const std::string& product) {
  if (ReportIfUnavailable(product)) return;  // if the player has already agreed in another dialog
  Purchase purchase{product, engine::NewGuid()};
  // ReceiptDataGoogle in ShopListener.h uses the same names.
  purchase.receipt =
      engine::Json{{"orderId", purchase.transaction}, {"productId", product}, {"purchaseToken", purchase.transaction}}
          .dump();
  Ledger ledger = CurrentLedger();
  ledger.pending.push_back(purchase);
  if (!SaveLedger(std::move(ledger)))
    return ReportFailure(product, PurchaseFailure::Unknown, "the purchase could not be stored");
  Deliver(std::move(purchase));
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
    for (const Purchase& purchase : CurrentLedger().pending) Deliver(purchase);
    ReportOwned();
    return known;
  });
}

void Store::Buy(const std::string& id, const std::string& title) {
  Answers::Later(storeService, [id, title](const std::string& failure) {
    const auto product = catalogue.find(id);
    if (!failure.empty()) return ReportFailure(id, PurchaseFailure::PurchasingUnavailable, failure);
    if (product == catalogue.end()) return ReportFailure(id, PurchaseFailure::ProductUnavailable, "no such product");
    if (ReportIfUnavailable(id)) return;
    std::string name = title.empty() ? product->second.title : title;
    if (name.empty()) name = id;
    // The question is shown in the player's language if strings-*.xml contain it and the buttons, word for word.
    engine::SystemDialog::Show(
        name + ": " + product->second.priceText, "Buy it? You won't be charged.",
        {"Cancel", [id] { ReportFailure(id, PurchaseFailure::UserCancelled, "cancelled"); }},
        {"Decline", [id] { ReportFailure(id, PurchaseFailure::PaymentDeclined, "card refused"); }},
        {.text = "Buy", .action = [id] { CompletePurchase(id); }, .costs = true});
  });
}

// A product that is not in the catalogue counts as consumable.
bool Store::Confirm(const std::string& id) {
  Ledger ledger = CurrentLedger();
  const auto erased = std::erase_if(ledger.pending, [&](const Purchase& purchase) { return purchase.product == id; });
  if (erased == 0) return true;  // there is nothing to confirm
  const auto product = catalogue.find(id);
  if (product != catalogue.end() && product->second.kind != ProductKind::Consumable) ledger.owned.push_back(id);
  return SaveLedger(std::move(ledger));
}

engine::Task<bool> Store::Restore() {
  return Answers::Give<bool>(storeService, [] {
    ReportOwned();
    return true;
  });
}

bool Store::Owns(const std::string& id) { return engine::Contains(CurrentLedger().owned, id); }

}  // namespace services
