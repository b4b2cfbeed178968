#include "game/online/liverace/LiveEventsScreen.h"

REGISTER(LiveEventsScreen)
void LiveEventsScreen::UpdateSetActive(bool) { NotBuilt("LiveEventsScreen::UpdateSetActive"); }
void LiveEventsScreen::CreateLiveEvent() { NotBuilt("LiveEventsScreen::CreateLiveEvent"); }
