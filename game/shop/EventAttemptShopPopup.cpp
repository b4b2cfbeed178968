#include "game/shop/EventAttemptShopPopup.h"

REGISTER(EventAttemptShopPopup)
