#include "game/cards/store/purchases/IAPRestorePurchaseButton.h"

#include "game/cards/menus/StandardUIController.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/shop/Purchaser.h"

REGISTER(IAPRestorePurchaseButton)

void IAPRestorePurchaseButton::RestorePurchase() {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  const Action<> ask(this, [this] {
    if (Purchaser::instance) Purchaser::instance->RestorePurchases({this, &IAPRestorePurchaseButton::ShowResult});
  });
  menus->ShowGenericPopup({.title = SayTagged("txtMessage", "Message"),
                           .message = SayTagged("txtRestorePurchasedItem", "Restore purchased item."),
                           .ok = SayTagged("txtOk", "Ok"),
                           .cancel = SayTagged("txtCancel", "Cancel"),
                           .onOk = ask,
                           .alreadyLocalized = true});
}

void IAPRestorePurchaseButton::ShowResult(bool restored) {
  StandardUIController* menus = StandardUIController::IfAvailable();
  if (!menus) return;
  menus->ShowGenericPopup(
      {.title = SayTagged("txtMessage", "Message"),
       .message = restored ? SayTagged("txtPurchasesRestored", "Purchases restored.")
                           : SayTagged("txtPurchaseRestoreFail", "Purchases cannot be restored. \n Try again later."),
       .ok = SayTagged("txtOk", "Ok"),
       .alreadyLocalized = true});
}
