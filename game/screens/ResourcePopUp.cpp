#include "game/screens/ResourcePopUp.h"

REGISTER(ResourcePopUp)
void ResourcePopUp::SetResourceText(int, const std::string&) { NotBuilt("ResourcePopUp::SetResourceText"); }
void ResourcePopUp::SetResourceText(int, KeyType) { NotBuilt("ResourcePopUp::SetResourceText"); }
void ResourcePopUp::OpenShopForCurrentResource() { NotBuilt("ResourcePopUp::OpenShopForCurrentResource"); }
void ResourcePopUp::OnPressedMoreOffers() { NotBuilt("ResourcePopUp::OnPressedMoreOffers"); }
void ResourcePopUp::OnPressedClose() { NotBuilt("ResourcePopUp::OnPressedClose"); }
void ResourcePopUp::OnAndroidBackButtonPressed() { NotBuilt("ResourcePopUp::OnAndroidBackButtonPressed"); }
