#include "game/cards/record/matches/MatchRules.h"

// There is no `default`, so that the compiler warns about a new type without rules.
MatchRules MatchRules::Of(MatchType type) {
  switch (type) {
    case MatchType::New:
      return {.ranked = true};
    case MatchType::Rematch:
      return {.cards = Cards::Kept};
    case MatchType::Tutorial:
    case MatchType::Tutorial2:
      return {.entry = Entry::Free, .guided = true};
    case MatchType::Multiplayer:
      return {.cards = Cards::FromRoom, .ranked = true, .online = true};
    case MatchType::Coop:
      return {.entry = Entry::PlayTogether, .coop = true};
    case MatchType::MultiplayerCoop:
      return {.entry = Entry::PlayTogether, .cards = Cards::FromRoom, .coop = true, .online = true};
    case MatchType::SpecialEvent:
      return {.entry = Entry::Free, .cards = Cards::OfEvent};
    case MatchType::CoopTutorial:
      return {.entry = Entry::PlayTogether, .coop = true, .guided = true};
    case MatchType::None:
      break;
  }
  return {};
}
