// How a street is shown once both trucks are on their way.
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/matches/streets/StreetCall.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr float longestBreath = 1, heartBeats = 0.25f;  // seconds, before the last trucks of a close match collide
constexpr float stamps = 0.12f, numbersStand = 0.22f;   // seconds
constexpr float charges = 0.2f;                         // seconds
constexpr float stampShakes = 0.3f;                     // of the hardest shake
constexpr float matchCalled = 1.1f;                     // seconds
constexpr float gainStands = 0.6f;                      // seconds: how many guests have been won
constexpr float leastShake = 0.5f, leastFlash = 0.5f;   // after a win that is neither close nor clear
constexpr float leastThrill = 0.6f;                     // of the hardest shake, for one guest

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
Routine MatchScreen::Reveal(Ref<StreetTile> street, StreetMatch::Street played, bool decides) {
  StreetTile& tile = *street;
  const StreetMatch::Picks numbers = AsSeen(played.numbers);
  AudioManager::PlaySFX("Match_RollIn");
  tile.RollIn(rollIn);
  co_await Seconds(rollIn - stamps);  // the numbers land as both trucks stop

  hurried = false;  // a second tap on the card was none of these
  co_await Collide(street, AsSeen(played.Pulls()), decides);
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
  co_await Declare(street, played);
}

Routine MatchScreen::Declare(Ref<StreetTile> street, StreetMatch::Street played) {
  StreetTile& tile = *street;
  const StreetCall call = StreetCall::Of(*match, played, me);
  if (!call.hint.empty()) {
    Write(hint, call.hint);
    ShowPart(hintPlate, true);
  }
  if (!call.reason.empty()) {
    tile.Call(call.reason, {});
    co_await Show(call.seconds);
  }

  for (const std::string& sound : call.sounds) AudioManager::PlaySFX(sound);
  const float hit = played.winner < 0 ? 0 : std::min(float(played.Apart()) / StreetCall::landslide, 1.f);
  tile.Declare(played, me, verdict, hit);
  if (played.winner >= 0) {
    shake = hardestShake * AtStake(tile) * (call.words.empty() ? Lerp(leastShake, 1, hit) : 1);
    if (played.Apart() <= StreetCall::closeRace)
      tile.Flash({}, 1);
    else
      tile.Flash(tile.ColourOf(tile.Winner()), Lerp(leastFlash, 1, hit));
  }
  if (!call.words.empty()) tile.Call(call.words, tile.ColourOf(call.winner));
  if (match->Winner() >= 0) {
    for (int i = match->Now(); i < StreetMatch::size; ++i) TileOf(i).Cheer();
    co_await Show(std::max(matchCalled, verdict + tile.GuestsNeed() + guestsArrived));
    if (hurried)
      for (const Ref<StreetTile>& one : tiles) one->Hurry();
    co_return;
  }

  co_await Show(call.seconds);
  float guestsNeed = verdict + tile.GuestsNeed();
  if (played.winner >= 0) {
    tile.Call(fmt::format("+{} <sprite=people>", tile.Guests()), tile.ColourOf(tile.Winner()));
  } else if (match->GetKind() != StreetMatch::Kind::Together) {
    Want(std::nullopt);  // more guests wait in the next street than he knew
    tile.Call(LocalizationManager::Translate("txtMatchTie", "Tie! Walking on."), {});
    guestsNeed = tile.GiveGuestsTo(TileOf(match->Now()));
  }
  co_await Show(std::max(guestsNeed + guestsArrived - call.seconds, gainStands));
  if (hurried) tile.Hurry();
}
