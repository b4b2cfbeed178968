#include "game/shared/liveevents/difficulty/ELOUtils.h"
#include "game/shared/liveevents/kit/KitLive.h"

REGISTER(KitRating)

using StandardModules::DynamicDifficulty::Generic::EloBracketController;
using StandardModules::DynamicDifficulty::Generic::ELOUtils;

void KitRating::LoadDataFromResources() {
  constexpr int count = 200;
  constexpr float lowest = 2000, highest = 4400;
  for (int i = 0; i < count; ++i)
    deals.push_back({.Deck = std::to_string(i), .Elo = Lerp(lowest, highest, float(i) / (count - 1))});
}

void KitRating::OnStart() {
  BaseDynamicDifficultyController::OnStart();
  if (deals.empty()) OnBundleLoaded();
  Deal();
  Show();
}

void KitRating::Deal() { current = GetEloGame(deals); }

void KitRating::Finish(bool won) {
  SetLastGameWon(won);
  UpdatePlayerElo(won, 1);
  UpdateGameResult(won, true, "");
  Deal();
  Show();
}

void KitRating::Lose() {
  warning->Open({this, [this] { Finish(false); }});
}

void KitRating::PlayHundred() {
  for (int i = 0; i < 100; ++i) Finish(Random::Chance(ELOUtils::PredictedWinRate(strength, current->Elo)));
}

void KitRating::Show() {
  SetText(rating, std::to_string(int(PlayerElo())));
  SetText(phase, std::string(NameOf(LastDealCategory())));
  const float chance = ELOUtils::PredictedWinRate(PlayerElo(), current->Elo);
  SetText(deal, fmt::format("Deal {:.0f}, to be won by {:.0f} %\n{} games, {} won", current->Elo, chance * 100,
                            EloGamesPlayed(), EloGamesWins()));
  const auto* division = EloBracketController::CurrentBracket();
  if (!division) return;
  SetText(bracket, division->name);
  if (badge) badge->picture = division->icon;
}
