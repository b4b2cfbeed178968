#include "game/driving/screens/BossCard.h"

#include "game/driving/player/missions/MissionData.h"
#include "game/shared/core/text/Say.h"
#include "game/shared/startup/bundles/AssetManager.h"

REGISTER(BossCard)

void BossCard::Show(const MissionData& mission, const std::string& line) {
  const bool isTutorialBoss = mission.markerType == MissionMarkerType::TutorialBoss;
  const Sprite portrait = AssetManager::GetSprite("UI/Portraits/" + (isTutorialBoss ? "boss" : mission.titleText));
  if (face) face->picture = portrait;
  ShowPart(face, portrait != nullptr);
  ShowPart(sign, !portrait);
  SetText(bossName, mission.BossName());
  SetText(words, line);
  object->SetActive(true);
}

std::string BossCard::LastWords(const MissionData& mission) {
  if (mission.markerType == MissionMarkerType::TutorialBoss) return Say("The city is yours. Mind the paint.");
  // A zone has up to five bosses, and none of them repeats another one.
  static constexpr const char* lines[] = {
      ToSay("Same again tomorrow. And don't tell anyone."),
      ToSay("Not bad. I was thinking about lunch."),
      ToSay("My car was tired. I was not."),
      ToSay("Keep the trophy. It needed polishing anyway."),
      ToSay("The clock must be wrong. Somebody should check it."),
      ToSay("Nice car. Especially from behind."),
      ToSay("Enjoy the view from the front. It never lasts."),
  };
  return Say(lines[size_t(5 * mission.zoneId + mission.MissionNumber) % std::size(lines)]);
}
