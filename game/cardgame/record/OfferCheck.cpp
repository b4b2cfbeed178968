/*
 * Hands the caller's verdict on an offer back unchanged and, when it is false, first tells the
 * player so in a toast.
 */
#include "game/cardgame/record/OfferCheck.h"

#include "game/cardgame/menus/MenuToast.h"
#include "game/core/text/Say.h"

// The caller works out the verdict; nothing about the offer is looked up here. For a sale that is
// over, !sale->IsOver() is false, so the toast appears, false comes back and the caller returns
// before the price is taken. With true there is no toast.
bool OfferCheck(bool asShown) {
  if (!asShown) ToastInMenu(SayTagged("txtOfferOver", "This offer is over. You have not been charged."));
  return asShown;
}
