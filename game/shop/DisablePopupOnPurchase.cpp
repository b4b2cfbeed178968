#include "game/shop/DisablePopupOnPurchase.h"

REGISTER(DisablePopupOnPurchase)
