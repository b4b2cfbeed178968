#include "game/driving/screens/BossCard.h"

#include "game/driving/player/missions/MissionData.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(BossCard)

void BossCard::Show(const MissionData& mission, const std::string& said) {
  const bool first = mission.markerType == MissionMarkerType::TutorialBoss;
  const Sprite portrait = AssetManager::GetSprite("UI/Portraits/" + (first ? "boss" : mission.titleText));
  if (face) face->picture = portrait;
  ShowPart(face, portrait != nullptr);
  ShowPart(sign, !portrait);
  Write(bossName, mission.BossName());
  Write(words, said);
  object->SetActive(true);
}
