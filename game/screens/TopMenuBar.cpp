#include "game/screens/TopMenuBar.h"

REGISTER(TopMenuBar)
void TopMenuBar::OnBackButtonClick() { NotBuilt("TopMenuBar::OnBackButtonClick"); }
void TopMenuBar::OnPurchaseButtonClick() { NotBuilt("TopMenuBar::OnPurchaseButtonClick"); }
void TopMenuBar::OnEnergyBarClick() { NotBuilt("TopMenuBar::OnEnergyBarClick"); }
void TopMenuBar::BackFromGarage() { NotBuilt("TopMenuBar::BackFromGarage"); }
void TopMenuBar::UpdateShopButtonActiveStatus() { NotBuilt("TopMenuBar::UpdateShopButtonActiveStatus"); }
void TopMenuBar::OnEventHappend(Tandrel::EventType) { NotBuilt("TopMenuBar::OnEventHappend"); }
