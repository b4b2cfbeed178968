#include "game/cards/record/OfferCheck.h"

#include "game/cards/windows/MenuToast.h"
#include "game/shared/core/text/Say.h"

bool OfferCheck(bool isStillValid) {
  if (!isStillValid) ToastInMenu(SayTagged("txtOfferOver", "This offer has ended. You haven't been charged."));
  return isStillValid;
}
