// Tells the player why a purchase has failed. A non-consumable product that the player already owns is restored
// instead.
#include "game/shared/analytics/PlayerStat.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

using services::PurchaseFailure;
using StandardModule::PlayerStat;

namespace {

constexpr float RestorePurchaseAfterFailureGrantTimeoutSeconds = 30;

std::pair<std::string, std::string> TextsFor(PurchaseFailure reason, bool alreadyOwned) {
  if (reason == PurchaseFailure::UserCancelled)
    return {SayTagged("txtPurchaseCancelledReason", "Purchase Cancelled!"),
            SayTagged("txtPurchaseCancelledDesc", "Purchase has been cancelled!")};
  if (alreadyOwned)
    return {SayTagged("txtErrorTitle", "Error"),
            SayTagged("txtItemAlreadyPurchased",
                      "This item is already purchased. \n Please click Restore button to Restore purchase.")};
  return {SayTagged("txtPurchaseFailedTitle", "Purchase Failed!"),
          reason == PurchaseFailure::PaymentDeclined
              ? SayTagged("txtPaymentIssueDesc", "Issue with payment, please try again!")
              : SayTagged("txtTryAgainLaterMsg", "Please Try Again Later!")};
}

}  // namespace

void Purchaser::HandlePurchaseFailed(const std::string& productId, PurchaseFailure reason, const std::string& message) {
  awaitingAnswer.erase(productId);
  const IAPItem* item = GetIAPItem({.id = productId});
  const bool alreadyOwned =
      item && reason == PurchaseFailure::DuplicateTransaction && item->productType == PType::NonConsumable;
  const auto [title, text] = TextsFor(reason, alreadyOwned);
  const PurchaseFailureContext context{productId, reason, message, title, text};
  if (alreadyOwned)
    Run(RestorePurchaseAfterFailure(context));
  else
    ReportPurchaseFailure(context);
}

void Purchaser::ReportPurchaseFailure(const PurchaseFailureContext& context) {
  RemovePendingPurchase(context.ProductId);
  const services::Product* product = FindProduct(context.ProductId);
  PlayerStat::Report("Checkout Start", {.counter = "shop_04_purchase_failed",
                                        .type = context.ProductId,
                                        .game_mode = purchaseEventField,
                                        .price = product ? float(product->price) : 0,
                                        .ad_error = std::string(NameOf(context.FailureReason)),
                                        .ad_ready = context.FailureDescription});
  onPurchaseFailed.Raise(context.PurchaseFailReason, context.PurchaseFailDesc);
  LogError("OnPurchaseFailed: FAIL. Product: '{}', PurchaseFailureReason: {}, DetailedMessage: {}", context.ProductId,
           NameOf(context.FailureReason),
           context.FailureDescription.empty() ? "[none]" : context.FailureDescription.c_str());
}

// The store says that the player already owns the product. If restoring doesn't return it, the failure is reported.
Routine Purchaser::RestorePurchaseAfterFailure(PurchaseFailureContext context) {
  deliveredProducts.erase(context.ProductId);
  const auto isDelivered = [this, id = context.ProductId] { return deliveredProducts.count(id) > 0; };
  const Task<bool> restored = services::Store::Restore();
  co_await Until([restored] { return restored.Done(); });
  if (restored.Succeeded() && restored.Value())
    co_await Until(isDelivered, RestorePurchaseAfterFailureGrantTimeoutSeconds);
  if (isDelivered())
    RemovePendingPurchase(context.ProductId);
  else
    ReportPurchaseFailure(context);
}
