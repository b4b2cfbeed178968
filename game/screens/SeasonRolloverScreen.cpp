#include "game/screens/SeasonRolloverScreen.h"

REGISTER(SeasonRolloverScreen)
void SeasonRolloverScreen::Init(const std::vector<PlayerInfo::RacePassItemObtained>&, int) {
  NotBuilt("SeasonRolloverScreen::Init");
}
void SeasonRolloverScreen::PopupDismissed() { NotBuilt("SeasonRolloverScreen::PopupDismissed"); }
