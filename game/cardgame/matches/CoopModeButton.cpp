#include "game/cardgame/matches/CoopModeButton.h"

void CoopModeButton::SpendGem() { NotBuilt("CoopModeButton::SpendGem"); }
void CoopModeButton::AdReward() { NotBuilt("CoopModeButton::AdReward"); }
void CoopModeButton::IncreaseCoopCount(int) { NotBuilt("CoopModeButton::IncreaseCoopCount"); }
void CoopModeButton::OnPremiumCoopModePurchse() { NotBuilt("CoopModeButton::OnPremiumCoopModePurchse"); }
void CoopModeButton::BuyPremiumCoopModePurchse() { NotBuilt("CoopModeButton::BuyPremiumCoopModePurchse"); }
