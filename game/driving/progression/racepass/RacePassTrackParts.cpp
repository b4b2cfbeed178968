#include "game/driving/progression/racepass/RacePassTrackParts.h"

#include "engine/interface/Rect.h"
#include "engine/motion/Tween.h"
#include "game/driving/player/PlayerInfo.h"
#include "game/driving/player/RacePassDataManager.h"
#include "game/shared/core/text/Say.h"

REGISTER(RacePassLevelProgressDot)
REGISTER(RacePassSeparator)
REGISTER(PassingIcon)
REGISTER(SeasonCard)

PassProgress PassProgress::Now() {
  const PlayerInfo& player = *PlayerInfo::Instance();
  const int completedLevels = player.GetNumRacePassLevelsCompleted();
  const int lastLevel = RacePassDataManager::Instance()->GetMaxTierOfRacePass();
  const bool isComplete = lastLevel > 0 && completedLevels >= lastLevel;
  const float fraction = isComplete ? 1 : player.GetProgressTowardNextRacePassLevel();
  constexpr float pointsPerLevel = PlayerInfo::RACE_PASS_EXPERIENCE_PER_LEVEL;
  return {isComplete ? lastLevel : completedLevels, fraction,
          fmt::format("{:.0f}/{:.0f}", fraction * pointsPerLevel, pointsPerLevel)};
}

void RacePassLevelProgressDot::Populate(bool levelReached, int levelNumber) {
  levelObtainedDot->SetActive(levelReached);
  levelNumberText->colour = Theme::ColourNamed(levelReached ? "levelText" : "text");
  levelNumberText->SetWords(std::to_string(levelNumber));
}

void RacePassSeparator::SetStarLevel(int starLevel) { starLevelText->SetWords(std::to_string(starLevel)); }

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
