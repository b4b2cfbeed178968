#include "game/screens/FadeOutText.h"

REGISTER(FadeOutText)
void FadeOutText::ShowText(const std::string&, float, Colour) { NotBuilt("FadeOutText::ShowText"); }
