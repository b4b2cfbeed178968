#include "game/shop/CurrencyShopPopup.h"

REGISTER(CurrencyShopPopup)
void CurrencyShopPopup::ChangeShopTab(ShopPanel) { NotBuilt("CurrencyShopPopup::ChangeShopTab"); }
