// Opponents about as strong as the player, regardless of trophies.
#include "game/cards/matches/lineup/LineUps.h"
#include "game/cards/matches/lineup/OpponentProfile.h"
#include "game/cards/record/Inventory.h"

namespace {

// How much weaker than the player's average an opponent's card may be. Negative values mean stronger.
struct Window {
  int least = 0, most = 0;
};

// Picks one of three windows at random, for an easier, an even or a harder match, and moves it by `shift`.
Window DrawWindow(float shift, const std::array<Window, 3>& windows) {
  constexpr int easierUntil = 30, harderAbove = 70;  // percent
  const int draw = Random::Range(0, 101);
  size_t which = 1;
  if (draw <= easierUntil) which = 0;
  if (draw > harderAbove) which = 2;
  return {int(shift + float(windows[which].least)), int(shift + float(windows[which].most))};
}

// How far a difficulty moves the window, in pull. For a hard match this is below 0, towards stronger cards.
float ShiftOf(float difficulty) {
  constexpr float perStep = -1.8f;
  return difficulty * perStep;
}

int AveragePull(const MatchupList& cards) {
  int sum = 0;
  for (const auto& [card, state] : cards) sum += card->OverallAt(state.cardLevel);
  return cards.empty() ? 0 : sum / int(cards.size());
}

// All cards of this type that fall into the window, at every level that does.
MatchupList Fitting(const std::string& type, int highestArena, int average, Window window) {
  MatchupList fitting;
  for (const PlayerInfoStatic* card : Inventory::Instance()->playerInfoStatic) {
    if (card->type != type || card->Arena() > highestArena) continue;
    for (int level = 0; level < int(card->overall.size()); ++level)
      if (const int weaker = average - card->OverallAt(level); weaker >= window.least && weaker <= window.most)
        fitting.push_back({card, {.cardLevel = level}});
  }
  return fitting;
}

int ArenaOfOpponent() { return OpponentProfile::Instance ? OpponentProfile::Instance->arena : 0; }

}  // namespace

float LineUps::CreateMatchupDifficulty(float winRatio, const ArenaInfo& currentArena) {
  const float ahead = winRatio - float(currentArena.targetWPercent);  // percentage points
  if (ahead > 10) return 3;
  if (ahead > 5) return 2;
  if (ahead > 2.5f) return 1.5f;
  if (ahead >= -2.5f) return 1;
  if (ahead > -5) return -1.5f;
  return ahead > -10 ? -2.f : -3.f;
}

MatchupList LineUps::GenerateMatchupLevel(float difficulty) {
  const Window window = DrawWindow(ShiftOf(difficulty), {{{-3, 7}, {-5, 5}, {-7, 3}}});
  MatchupList list = GetUserRoster();
  const MatchupList own = list;
  const int average = AveragePull(own);
  constexpr int arenasAhead = 2;  // the opponent may have cards from this many arenas further on
  for (const auto& entry : own) {
    const MatchupList fitting = Fitting(entry.first->type, ArenaOfOpponent() + arenasAhead, average, window);
    list.push_back(fitting.empty() ? entry : Random::OneOf(fitting));
  }
  return list;
}

ValuedMatchup LineUps::GenerateMatchup(float difficulty) {
  const float shift = ShiftOf(difficulty);
  const Window window = DrawWindow(shift, {{{-3, 5}, {-3, 3}, {-5, 3}}});
  const MatchupList own = GetUserRoster();
  const int target = AveragePull(own) + int(shift);  // cancels out the shift of the window
  ValuedMatchup list;
  for (const auto& [card, state] : own) list.push_back({card, card->OverallAt(state.cardLevel)});
  for (const auto& [card, state] : own) list.push_back(GetClosestPlayerInfo(card, target, window.least, window.most));
  return list;
}

ValuedMatchup::value_type LineUps::GetClosestPlayerInfo(const PlayerInfoStatic* playerToMatch, int targetOverall,
                                                        int minVariance, int maxVariance) {
  const MatchupList fitting =
      Fitting(playerToMatch->type, ArenaOfOpponent(), targetOverall, {minVariance, maxVariance});
  if (fitting.empty()) return {playerToMatch, targetOverall};
  const auto& [card, state] = Random::OneOf(fitting);
  return {card, card->OverallAt(state.cardLevel)};
}
