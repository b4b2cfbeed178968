#pragma once
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "services/Answers.h"

namespace services {

enum class ProductKind { Consumable, NonConsumable, Subscription };
struct Product {
  std::string id;
  ProductKind kind = ProductKind::Consumable;
  std::string title, description, priceText, currency = "USD";
  double price = 0;
};
FIELDS(Product, id, kind, title, description, priceText, currency, price)

// The names of these fields are stored, like those of Ledger in Store.cpp.
struct Purchase {
  std::string product, transaction;
  std::string receipt, signature;  // the store's record of the purchase, as JSON, and the store's signature for it
};
FIELDS(Purchase, product, transaction, receipt, signature)

enum class PurchaseFailure {
  PurchasingUnavailable,
  ExistingPurchasePending,
  ProductUnavailable,
  SignatureInvalid,
  UserCancelled,
  PaymentDeclined,
  DuplicateTransaction,
  Unknown
};

// Sells products for real money. The local version takes no money, and asks with a system dialog. A purchase stays
// pending, and is reported again at every start, until the game confirms that the player has received it. Products that
// aren't consumable are reported at every start.
class Store {
 public:
  // Returns those that the store knows, with prices.
  static engine::Task<std::vector<Product>> Open(std::vector<Product> wanted);
  // The dialog shows `title`, since the language may have changed since the store was opened. If `title` is empty, it
  // shows the title from then.
  static void Buy(const std::string& product, const std::string& title = "");
  // Call it after Open(), otherwise a product that isn't consumable is not stored as owned. Returns false if the
  // purchase couldn't be stored: it is then reported again.
  static bool Confirm(const std::string& product);
  static engine::Task<bool> Restore();  // raises `owned` for everything that the player owns
  static bool Owns(const std::string& product);
  static engine::Event<const Purchase&> bought;  // has to be delivered and confirmed
  static engine::Event<const Purchase&> owned;   // was delivered earlier
  static engine::Event<const std::string& /*product*/, PurchaseFailure, const std::string& /*message*/> failed;
};

}  // namespace services
