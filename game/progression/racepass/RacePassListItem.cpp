#include "game/progression/racepass/RacePassListItem.h"

REGISTER(RacePassListItem)

void RacePassListItem::Populate(const RacePassReward*) { NotBuilt("RacePassListItem::Populate"); }
void RacePassListItem::DisplayObtainedItem(const PlayerInfo::RacePassItemObtained&) {
  NotBuilt("RacePassListItem::DisplayObtainedItem");
}
void RacePassListItem::SetClaimed(bool) { NotBuilt("RacePassListItem::SetClaimed"); }
void RacePassListItem::ClearSkinPreview() { _skinPreview.reset(); }
void RacePassListItem::ToggleOrangeOutlineActive() { NotBuilt("RacePassListItem::ToggleOrangeOutlineActive"); }
void RacePassListItem::ToggleClaimedOverlayActive() { NotBuilt("RacePassListItem::ToggleClaimedOverlayActive"); }
void RacePassListItem::OnGeneralClick() { NotBuilt("RacePassListItem::OnGeneralClick"); }
void RacePassListItem::OnClick() { NotBuilt("RacePassListItem::OnClick"); }
