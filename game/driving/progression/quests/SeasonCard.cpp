#include "game/driving/progression/quests/SeasonCard.h"

#include "engine/interface/Rect.h"
#include "engine/motion/Tween.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/driving/progression/racepass/PassProgress.h"

REGISTER(PassingIcon)
REGISTER(SeasonCard)

void SeasonCard::OnEnable() {
  Show();
  if (PlayerInfo* player = PlayerInfo::IfAvailable())
    Subscribe(player->OnRacePassExperienceValueChanged, &SeasonCard::OnPointsEarned);
}

void SeasonCard::OnPointsEarned() { Later(flight, &SeasonCard::OnIconArrived); }

void SeasonCard::OnIconArrived() {
  Show();
  if (!landing) return;
  constexpr float pulseScale = 1.15f, seconds = 0.3f;
  Tween::Of(landing.Get()).Append(seconds, Ease::OutCubic, [this](float t) {
    landing->SetScale(vec3(vec2(Lerp(pulseScale, 1, t)), 1));
  });
}

void SeasonCard::Show() {
  if (!PlayerInfo::Available() || !RacePassDataManager::Available()) return;
  SetText(season, RacePassDataManager::SeasonName());
  SetText(timer, RacePassDataManager::TimeLeftText());
  const PassProgress now = PassProgress::Now();
  SetText(level, std::to_string(now.level));
  SetText(points, now.points);
  if (Rect* filled = static_cast<Rect*>(bar.Get())) filled->SetAnchorMax({now.fraction, filled->AnchorMax().y});
}
