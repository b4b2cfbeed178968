#include "game/driving/shop/DisablePopupOnPurchase.h"

REGISTER(DisablePopupOnPurchase)
