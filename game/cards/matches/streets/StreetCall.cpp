#include "game/cards/matches/streets/StreetCall.h"

#include "game/cards/record/PlayerInfoStatic.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr float shoutDuration = 0.55f, reasonDuration = 1;  // seconds
constexpr int cheeringGuests = 4;                           // number of guests from which they cheer as they run

// How much pull the truck's last upgrade has added. 0 if an event lends the truck, at a level of its own.
int LastUpgradeGain(const StreetMatch& match, const StreetMatch::Truck& truck) {
  const int pull = truck.pull - match.TasteOf(truck.kind);
  const bool ownTruck = truck.card && truck.card->Level() > 0 && pull == truck.card->CurrentOverall();
  return ownTruck ? pull - truck.card->OverallAt(truck.card->Level() - 1) : 0;
}

// The announcement for a street that was won, but not by applause.
std::string AnnouncementOf(const StreetMatch& match, const StreetMatch::Street& played, int me) {
  const int pullDifference = played.PullDifference();
  const StreetMatch::Truck& ownTruck = match.Trucks(me)[played.picks[me]];
  if (played.winner == me && pullDifference > 0 && pullDifference <= LastUpgradeGain(match, ownTruck))
    return SayTagged("txtMatchUpgrade", "Your upgrade won it!");
  if (pullDifference <= StreetCall::closeRace) return SayTagged("txtMatchPhoto", "Photo finish!");
  return pullDifference >= StreetCall::landslide ? SayTagged("txtMatchLandslide", "Landslide!") : "";
}

}  // namespace

StreetCall StreetCall::Of(const StreetMatch& match, const StreetMatch::Street& played, int me) {
  const bool hasWinner = played.winner >= 0, applauded = played.applause != StreetMatch::PerSide{};
  const std::string applause = SayTagged("txtMatchApplause", "Applause decides it!");
  StreetCall call;
  if (match.Winner() >= 0) {
    const bool won = match.Winner() == me;
    call.winner = won ? 1 : -1;
    call.words = won ? Say("Won") : Say("Lost");  // the same words as in the result
    call.sounds = {won ? "Match_Won" : "Match_Lost"};
    if (played.PullDifference() == 0) {
      call.reason = applauded ? applause : Say("Tie");
      call.seconds = reasonDuration;
    }
    const auto [fewer, more] = std::minmax({match.GuestsWon(0), match.GuestsWon(1)});
    // If one of two equal trucks has won, the hint already explains why.
    if (played.PullDifference() > 0 || !hasWinner)
      call.hint = SayTagged("txtMatchGuestsDecide", "Most guests wins: {0} to {1}!", more, fewer);
  } else {
    call.sounds = {played.winner == me || played.fed ? "Match_StreetWon" : "Match_StreetLost"};
    if (hasWinner) {
      call.winner = played.winner == me ? 1 : -1;
      call.words = applauded ? applause : AnnouncementOf(match, played, me);
    }
    if (!call.words.empty()) call.seconds = applauded ? reasonDuration : shoutDuration;
  }
  if (hasWinner) call.sounds.push_back("Match_Hit");
  if (hasWinner && (!call.words.empty() || played.worth >= cheeringGuests)) call.sounds.push_back("Match_Applause");
  return call;
}
