#include "game/cards/store/popups/TrophyResetPopup.h"

#include "engine/base/Format.h"
#include "game/cards/arenas/ArenaIconDisplay.h"
#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/cards/store/popups/CollectRewardsParticles.h"
#include "game/cards/windows/QvWindow.h"
#include "game/shared/core/text/Say.h"

REGISTER(TrophyResetPopup)

namespace {

constexpr float countUpSeconds = 1, pauseSeconds = 0.4f;
constexpr int countUpRange = 500;  // trophies; a number starts this far below its final value, but not below 0

void CountTo(Tween& countTween, const Ref<Text>& text, int from, int to, const std::string& prefix) {
  const auto show = [=](float t) {
    SetText(text, Format("{0} {1:N0}", prefix, from + int(std::lround(t * float(to - from)))));
  };
  show(0);
  countTween.Append(countUpSeconds, Ease::OutCubic, show);
}

}  // namespace

void TrophyResetPopup::OnUpdate() {
  if (pcWindow && tapToClose && tapToClose->ActiveSelf() && ClosePress()) pcWindow->CloseWindow();
}

void TrophyResetPopup::ShowArena(const Ref<ArenaIconDisplay>& icon, int trophies) {
  if (icon && Arena::instance) icon->SetArena(Arena::instance->GetCurrentArenaLevel(trophies));
}

// Counts up the trophies of the old and the new season, then the coins from the season pass's bonus bank. After that,
// the player can close the popup.
void TrophyResetPopup::Init(const NewSeasonInfo& info) {
  SetText(oldSeasonNameText, info.oldSeason < 1 ? Say("Pre-Season") : Say("Season {0}", info.oldSeason));
  SetText(newSeasonNameText, Say("Season {0}", info.newSeason));
  ShowArena(oldSeasonArenaIcon, info.oldTrophy);
  ShowArena(newSeasonArenaIcon, info.newTrophy);
  ShowArena(newSeasonArenaIconShiny, info.newTrophy);
  ShowPart(bonusBankRewardsText, info.coinsBanked > 0);
  ShowPart(tapToClose, false);

  const std::string trophy = "<sprite=trophy>", coins = "+ <sprite=1>";
  countTween.Kill();
  countTween = Tween::Of(this);
  countTween.Wait(pauseSeconds);
  CountTo(countTween, oldSeasonTrophies, std::max(0, info.oldTrophy - countUpRange), info.oldTrophy, trophy);
  countTween.Wait(pauseSeconds);
  CountTo(countTween, newSeasonTrophies, std::max(0, info.newTrophy - countUpRange), info.newTrophy, trophy);
  if (info.coinsBanked > 0) {
    countTween.Wait(pauseSeconds);
    CountTo(countTween, bonusBankRewardsText, 0, info.coinsBanked, coins);
    countTween.Call([] {
      if (CollectRewardsParticles::Instance) CollectRewardsParticles::Instance->EnqueueFreemiumParticle();
    });
  }
  countTween.Call([this] { ShowPart(tapToClose, true); });
}
