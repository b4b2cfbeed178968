// How a street is shown once both trucks are on their way.
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/record/PlayerInfoStatic.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr int closeRace = 1, landslide = 18;            // how far the trucks are apart: at most, at least
constexpr float longestBreath = 1, heartBeats = 0.25f;  // seconds, before the last trucks of a close match collide
constexpr float stamps = 0.12f, numbersStand = 0.22f;   // seconds
constexpr float charges = 0.2f, shoutStands = 0.55f;    // seconds
constexpr float stampShakes = 0.3f;                     // of the hardest shake
constexpr float applauseStands = 1;                     // seconds: it says why an equal truck has won
constexpr float matchCalled = 1.1f;                     // seconds
constexpr float gainStands = 0.6f;                      // seconds: how many guests have been won
constexpr float leastShake = 0.5f, leastFlash = 0.5f;   // after a win that is neither close nor clear
constexpr float leastThrill = 0.6f;                     // of the hardest shake, for one guest
constexpr int richStreet = 4;                           // guests from which on they cheer as they run

// What people shout as a truck wins a street by so much.
std::string ShoutAt(int apart) {
  if (apart <= closeRace) return LocalizationManager::Translate("txtMatchPhoto", "Photo finish!");
  return apart >= landslide ? LocalizationManager::Translate("txtMatchLandslide", "Landslide!") : "";
}

// What its last upgrade has given a truck: nothing if an event lends it at a level of its own.
int GainOfUpgrade(const StreetMatch& match, const StreetMatch::Truck& truck) {
  const int pull = truck.pull - match.TasteOf(truck.kind);
  const bool own = truck.card && truck.card->Level() > 0 && pull == truck.card->CurrentOverall();
  return own ? pull - truck.card->OverallAt(truck.card->Level() - 1) : 0;
}

// How much a street thrills by its guests, up to 1.
float AtStake(const StreetTile& tile) {
  return Lerp(leastThrill, 1, std::min(float(tile.Guests()) / StreetMatch::size, 1.f));
}

}  // namespace

// Which truck the other has sent is the moment of a street: both numbers land at once, and the trucks drive at each
// other.
Routine MatchScreen::Collide(Ref<StreetTile> tile, StreetMatch::Picks pulls, bool decides) {
  if (decides) {
    const double ends = Time::now + longestBreath;
    tile->Tremble(longestBreath);
    ShowPart(hintPlate, true);  // what is at stake
    while (!hurried && Time::now < ends) {
      AudioManager::PlaySFX("Match_Heart");
      co_await Show(std::min(heartBeats, float(ends - Time::now)));
    }
    if (hurried) tile->Hurry();
    ShowPart(hintPlate, false);
  }
  tile->StampNumbers(pulls, stamps);
  AudioManager::PlaySFX("Match_Stamp");
  co_await Show(stamps);
  shake = hardestShake * stampShakes;
  co_await Show(numbersStand);
  if (match->GetKind() == StreetMatch::Kind::Together) co_return;  // nobody is to be beaten

  tile->Collide(charges);
  co_await Show(charges);
}

// Both trucks drop in and collide, and the guests run over to the winner. One tap brings the numbers, the next one
// brings the guests.
Routine MatchScreen::Reveal(Ref<StreetTile> street, StreetMatch::Street played, StreetMatch::Picks pulls,
                            bool decides) {
  StreetTile& tile = *street;
  const StreetMatch::Picks numbers = AsSeen(played.numbers);
  const int apart = std::abs(pulls[0] - pulls[1]);
  AudioManager::PlaySFX("Match_RollIn");
  tile.RollIn(rollIn);
  co_await Seconds(rollIn - stamps);  // the numbers land as both trucks stop

  hurried = false;  // a second tap on the card was none of these
  co_await Collide(street, pulls, decides);
  if (hurried) tile.Hurry();
  if (match->GetKind() == StreetMatch::Kind::Mirror && played.winner >= 0 && numbers[0] == numbers[1]) {
    Write(hint, SayTagged("txtMatchAllEqual", "All equal! The guests follow whoever won last."));
    ShowPart(hintPlate, true);
  }
  if (played.applause != StreetMatch::Picks{}) {
    static_assert(StreetMatch::maxApplause == 1, "txtTipApplause says that luck never beats a better truck");
    if (played.encores > 0) tile.Call(LocalizationManager::Translate("txtMatchEncore", "Encore!"), {});
    AudioManager::PlaySFX("Match_Applause");
    Write(hint,
          LocalizationManager::Translate(
              "txtTipApplause", "<sprite=applause> Applause is luck. Equal trucks tie, unless one gets applause."));
    ShowPart(hintPlate, true);
    tile.Applaud(AsSeen(played.applause), applause);
    co_await Show(applause);
    if (hurried) tile.Hurry();
  }
  Log("[Match] street {}: {} against {}", match->Now(), numbers[0], numbers[1]);
  hurried = false;
  co_await Declare(street, played, apart);
}

Routine MatchScreen::Declare(Ref<StreetTile> street, StreetMatch::Street played, int apart) {
  StreetTile& tile = *street;
  const bool together = match->GetKind() == StreetMatch::Kind::Together;
  int winner = 0;
  if (played.winner >= 0) winner = played.winner == me ? 1 : -1;
  const bool good = winner > 0 || played.fed;
  const bool callsMatch = !together && match->Over();
  const bool ahead = match->Crowds(me) > match->Crowds(Other());
  const bool applauded = winner != 0 && apart == 0 && played.applause != StreetMatch::Picks{};
  const std::string applauseDecides = LocalizationManager::Translate("txtMatchApplause", "Applause decides!");
  if (callsMatch && (apart > 0 || winner == 0)) {
    const auto [fewer, more] = std::minmax({match->Crowds(me), match->Crowds(Other())});
    Write(hint, SayTagged("txtMatchGuestsDecide", "More guests win: {0} to {1}!", more, fewer));
    ShowPart(hintPlate, true);
  }
  if (callsMatch && apart == 0) {  // why, before who has won
    tile.Call(applauded ? applauseDecides : Say("Tie"), {});
    co_await Show(applauseStands);
  }
  if (callsMatch)
    AudioManager::PlaySFX(ahead ? "Match_Won" : "Match_Lost");
  else
    AudioManager::PlaySFX(good ? "Match_StreetWon" : "Match_StreetLost");
  std::string shout = winner != 0 ? ShoutAt(apart) : "";
  if (winner > 0 && apart > 0 && apart <= GainOfUpgrade(*match, match->Trucks(me)[size_t(played.picks[size_t(me)])]))
    shout = LocalizationManager::Translate("txtMatchUpgrade", "Your upgrade won it!");
  if (applauded) shout = applauseDecides;
  if (callsMatch) shout = ahead ? Say("Won") : Say("Lost");  // as the result will
  float stands = shout.empty() ? 0 : shoutStands;
  if (applauded) stands = applauseStands;
  if (winner == 0 && !together) Want(std::nullopt);  // more guests wait in the next street than he knew
  const bool won = callsMatch ? ahead : winner > 0;

  const float hit = std::min(float(apart) / landslide, 1.f);
  if (winner != 0) {
    const bool thrills = !shout.empty();
    AudioManager::PlaySFX("Match_Hit");
    if (thrills || tile.Guests() >= richStreet) AudioManager::PlaySFX("Match_Applause");
    shake = hardestShake * AtStake(tile) * (thrills ? 1 : Lerp(leastShake, 1, hit));
    if (apart <= closeRace)
      tile.Flash({}, 1);
    else
      tile.Flash(tile.ColourOf(winner), Lerp(leastFlash, 1, hit));
  }
  tile.Declare(winner, played.fed, verdict, together ? 0 : hit);
  if (!shout.empty()) tile.Call(shout, tile.ColourOf(won ? 1 : -1));
  if (callsMatch) {
    for (int i = match->Now(); i < StreetMatch::size; ++i) TileOf(i).Cheer();
    co_await Show(std::max(matchCalled, verdict + tile.GuestsNeed() + guestsArrived));
    if (hurried)
      for (const Ref<StreetTile>& one : tiles) one->Hurry();
    co_return;
  }
  co_await Show(stands);
  float guestsNeed = verdict + tile.GuestsNeed();
  if (winner != 0) {
    tile.Call(fmt::format("+{} <sprite=people>", tile.Guests()), tile.ColourOf(winner));
  } else if (!together) {
    tile.Call(LocalizationManager::Translate("txtMatchTie", "Tie! Walking on."), {});
    guestsNeed = tile.GiveGuestsTo(TileOf(match->Now()));
  }
  co_await Show(std::max(guestsNeed + guestsArrived - stands, gainStands));
  if (hurried) tile.Hurry();
}
