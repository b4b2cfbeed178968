#include "game/driving/screens/BossCard.h"

#include "game/driving/player/missions/MissionData.h"

REGISTER(BossCard)

void BossCard::Show(const MissionData& mission, const std::string& said) {
  const bool first = mission.markerType == MissionMarkerType::TutorialBoss;
  ShowPart(face, first);
  ShowPart(sign, !first);
  Write(bossName, mission.BossName());
  Write(words, said);
  object->SetActive(true);
}
