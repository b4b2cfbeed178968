/*
 * Registers the gas popup. Closing it deactivates its object without destroying it; the other
 * methods pass their names to NotBuilt.
 */
#include "game/screens/PopupAskGas.h"

REGISTER(PopupAskGas)
void PopupAskGas::RequestAdReward() { NotBuilt("PopupAskGas::RequestAdReward"); }
void PopupAskGas::PurchaseFullGas() { NotBuilt("PopupAskGas::PurchaseFullGas"); }
void PopupAskGas::OpenRacePass() { NotBuilt("PopupAskGas::OpenRacePass"); }
void PopupAskGas::OnCloseButton() { object->SetActive(false); }
void PopupAskGas::ToggleAdsButton(bool) { NotBuilt("PopupAskGas::ToggleAdsButton"); }
