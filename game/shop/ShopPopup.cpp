#include "game/shop/ShopPopup.h"

REGISTER(ShopPopup)
void ShopPopup::OpenShop(UIState) { NotBuilt("ShopPopup::OpenShop"); }
void ShopPopup::CloseShop() { NotBuilt("ShopPopup::CloseShop"); }
