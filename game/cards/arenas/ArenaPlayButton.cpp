#include "game/cards/arenas/ArenaPlayButton.h"

#include "game/cards/record/matches/Arena.h"
#include "game/cards/record/player/UserData.h"
#include "game/shared/core/text/Say.h"

REGISTER(ArenaPlayButton)

// Leaves the boosts to the PvpModeButton on the same object.
void ArenaPlayButton::OnEnable() { Subscribe(UserData::OnFreemiumChange, &ArenaPlayButton::FreemiumChange); }

void ArenaPlayButton::FreemiumChange(int) {
  if (currentArena) UpdateEntryFee(ArenaInfo(*currentArena));  // a copy, since `currentArena` is set again
}

void ArenaPlayButton::UpdateEntryFee(const ArenaInfo& currentArenaInfo) {
  currentArena = currentArenaInfo;
  const int fee = currentArenaInfo.betAmount, prize = Arena::Prize(fee);
  const bool isFree = fee < 1;
  const bool affordable = UserData::Instance && UserData::Instance->FreemiumCurrency() >= fee;
  ShowPart(entryFee, !isFree);
  if (button) {
    button->aside =
        isFree ? ""
               : fmt::format("<style=D6>{} <sprite=1> {}\n{} <sprite=1> {}</style>",
                             SayTagged("txtArenaStake", "Stake"), fee, SayTagged("txtArenaPrize", "Prize"), prize);
    if (!affordable) button->aside = "<color=#FF5C70>" + button->aside + "</color>";
  }
  if (!entryFee || isFree) return;
  SetText(entryFee, Say("Entry: {0}  <sprite=1>    Prize: {1} <sprite=1>", fee, prize));
  entryFee->colour = affordable ? Colour{1, 1, 1, 1} : Colour{1, 0, 0, 1};
}
