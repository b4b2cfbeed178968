#include "game/driving/missions/map/MapPrefabContainer.h"

REGISTER(MapPrefabContainer)

void MapPrefabContainer::OnStart() {
  for (size_t i = 1; i < Maps.size(); ++i) Maps[i]->SetActive(false);
  PreviousButton->interactable = activeMap != 0;
  NextButton->interactable = activeMap + 1 != int(Maps.size());
  acceptButton->label = "ACCEPT";
  lockedMessageText->SetWords(originalLockedMessageText->Words());
  ShowName();
}

void MapPrefabContainer::ShowName() {
  if (size_t(activeMap) < mapNames.size()) mapNameText->SetWords(mapNames[activeMap]);
}

// Going past either end returns to the first map.
void MapPrefabContainer::SwitchMap(int incrementMap) {
  const int count = int(Maps.size()), wanted = activeMap + incrementMap;
  if (!count) return;
  Maps[activeMap]->SetActive(false);
  activeMap = wanted < 0 || wanted >= count ? 0 : wanted;
  Maps[activeMap]->SetActive(true);

  const bool first = activeMap == 0;
  NextButton->interactable = activeMap + 1 != count;
  PreviousButton->interactable = !first;
  acceptButton->interactable = first;
  acceptButton->label = first ? "ACCEPT" : "LOCKED";
  lockedMessageText->SetWords(first ? "PICKUP AND DELIVER 3 PASSENGERS" : "PLAY MORE MISSION TO UNLOCK NEW AREAS.");
  ShowParts(disableObjects, first);
  ShowName();
}
