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

// Stored by the names of its fields, like the Ledger in Store.cpp.
struct Purchase {
  std::string product, transaction;
  std::string receipt, signature;  // the store's record of it as JSON, and what proves that the store wrote it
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

// Buying with real money; the local version takes none and asks with a system dialog. A purchase stays pending, and
// comes again at every start, until the game confirms that the player has it. Lasting products come at every start.
class Store {
 public:
  static engine::Task<std::vector<Product>> Open(std::vector<Product> wanted);  // those the store knows, with prices
  // Asks for it by `title`, which may be in another language than when the store was opened; else by its first title.
  static void Buy(const std::string& product, const std::string& title = "");
  // Only after Open(), or a lasting product would not be kept. False: not stored, so it comes again.
  static bool Confirm(const std::string& product);
  static engine::Task<bool> Restore();  // what the player has comes again through `owned`
  static bool Owns(const std::string& product);
  static engine::Event<const Purchase&> bought;  // to be handed out and confirmed
  static engine::Event<const Purchase&> owned;   // handed out long ago
  static engine::Event<const std::string& /*product*/, PurchaseFailure, const std::string& /*message*/> failed;
};

}  // namespace services
