// Shows how a street is decided, once both trucks are on their way.
#include "game/cards/matches/streets/MatchScreen.h"
#include "game/cards/matches/streets/StreetCall.h"
#include "game/shared/core/audio/AudioManager.h"
#include "game/shared/core/text/Say.h"

namespace {

constexpr float suspenseDuration = 1;       // seconds, before the last trucks collide in a showdown
constexpr float heartbeatInterval = 0.25f;  // seconds
constexpr float stampDuration = 0.12f;      // seconds in which the numbers land on the street
constexpr float numbersDuration = 0.22f;    // seconds for which they are shown before the trucks collide
constexpr float chargeDuration = 0.2f;      // seconds
constexpr float stampShake = 0.3f;          // fraction of the hardest shake
constexpr float minFinalCall = 1.1f;        // seconds for which the end of the match is shown
constexpr float minGainDuration = 0.6f;     // seconds for which the number of guests won is shown
constexpr float minShake = 0.5f;            // fraction of the full shake, for the smallest difference in pull
constexpr float minFlash = 0.5f;            // fraction of the full flash, for the smallest difference in pull
constexpr float minGuestShake = 0.6f;       // fraction of the hardest shake, however few guests there are

// How hard a street shakes because of its guests, as a fraction of the hardest shake.
float ShakeByGuests(const StreetTile& tile) {
  return Lerp(minGuestShake, 1, std::min(float(tile.Guests()) / StreetMatch::size, 1.f));
}

}  // namespace

// The key moment of a street: both numbers appear at once, and the trucks drive at each other.
Routine MatchScreen::Collide(Ref<StreetTile> tile, StreetMatch::PerSide pulls, bool showdown) {
  if (showdown) {
    const double ends = Time::now + suspenseDuration;
    tile->Tremble(suspenseDuration);
    ShowPart(hintPlate, true);  // says what is at stake
    while (!hurried && Time::now < ends) {
      AudioManager::PlaySFX("Match_Heart");
      co_await WaitUnlessHurried(std::min(heartbeatInterval, float(ends - Time::now)));
    }
    if (hurried) tile->Hurry();
    ShowPart(hintPlate, false);
  }
  tile->StampNumbers(pulls, stampDuration);
  AudioManager::PlaySFX("Match_Stamp");
  co_await WaitUnlessHurried(stampDuration);
  shake = hardestShake * stampShake;
  co_await WaitUnlessHurried(numbersDuration);
  if (IsCoop()) co_return;  // there is nobody to beat

  tile->Collide(chargeDuration);
  co_await WaitUnlessHurried(chargeDuration);
}

// Both trucks roll in and collide, and the guests run to the winner. The first tap skips the collision, the next one
// the guests' run.
Routine MatchScreen::Reveal(Ref<StreetTile> street, StreetMatch::Street played, bool showdown) {
  StreetTile& tile = *street;
  const StreetMatch::PerSide numbers = AsSeen(played.numbers);
  AudioManager::PlaySFX("Match_RollIn");
  tile.RollIn(rollIn);
  co_await Seconds(rollIn - stampDuration);  // the numbers land as both trucks stop

  hurried = false;  // ignores the second tap of a double tap on the card
  co_await Collide(street, AsSeen(played.Pulls()), showdown);
  if (hurried) tile.Hurry();
  if (match->GetKind() == StreetMatch::Kind::Mirror && played.winner >= 0 && numbers[0] == numbers[1]) {
    SetText(hint, SayTagged("txtMatchAllEqual", "Dead heat! The guests follow whoever won last."));
    ShowPart(hintPlate, true);
  }
  if (played.applause != StreetMatch::PerSide{}) {
    static_assert(StreetMatch::maxApplause == 1, "txtTipApplause says that luck never beats a better truck");
    if (played.encores > 0) tile.Call(SayTagged("txtMatchEncore", "Encore!"), {});
    AudioManager::PlaySFX("Match_Applause");
    SetText(hint, SayTagged("txtTipApplause",
                            "<sprite=applause> Applause is luck. Equal trucks tie, unless one gets applause."));
    ShowPart(hintPlate, true);
    tile.Applaud(AsSeen(played.applause), applause);
    co_await WaitUnlessHurried(applause);
    if (hurried) tile.Hurry();
  }
  Log("[Match] street {}: {} against {}", match->StreetIndex(), numbers[0], numbers[1]);
  hurried = false;
  co_await Declare(street, played);
}

Routine MatchScreen::Declare(Ref<StreetTile> street, StreetMatch::Street played) {
  StreetTile& tile = *street;
  const StreetCall call = StreetCall::Of(*match, played, me);
  if (!call.hint.empty()) {
    SetText(hint, call.hint);
    ShowPart(hintPlate, true);
  }
  if (!call.reason.empty()) {
    tile.Call(call.reason, {});
    co_await WaitUnlessHurried(call.seconds);
  }

  for (const std::string& sound : call.sounds) AudioManager::PlaySFX(sound);
  const float hit = played.winner < 0 ? 0 : std::min(float(played.PullDifference()) / StreetCall::landslide, 1.f);
  tile.Declare(played, me, verdict, hit);
  if (played.winner >= 0) {
    const float shakeByHit = call.words.empty() ? Lerp(minShake, 1, hit) : 1;  // full if words announce the result
    shake = hardestShake * ShakeByGuests(tile) * shakeByHit;
    if (played.PullDifference() <= StreetCall::closeRace)
      tile.Flash({}, 1);
    else
      tile.Flash(tile.ColourOf(tile.Winner()), Lerp(minFlash, 1, hit));
  }
  if (!call.words.empty()) tile.Call(call.words, tile.ColourOf(call.winner));
  if (match->Winner() >= 0) {
    for (int i = match->StreetIndex(); i < StreetMatch::size; ++i) TileOf(i).Cheer();
    co_await WaitUnlessHurried(std::max(minFinalCall, verdict + tile.GuestRunSeconds() + guestsArrived));
    if (hurried)
      for (const Ref<StreetTile>& one : tiles) one->Hurry();
    co_return;
  }

  co_await WaitUnlessHurried(call.seconds);
  float guestSeconds = verdict + tile.GuestRunSeconds();
  if (played.winner >= 0) {
    tile.Call(fmt::format("+{} <sprite=people>", tile.Guests()), tile.ColourOf(tile.Winner()));
  } else if (!IsCoop()) {
    QueueTruck(std::nullopt);  // the next street now has more guests than when the player chose a truck for it
    tile.Call(SayTagged("txtMatchTie", "It's a tie! The crowd moves on."), {});
    guestSeconds = tile.GiveGuestsTo(TileOf(match->StreetIndex()));
  }
  co_await WaitUnlessHurried(std::max(guestSeconds + guestsArrived - call.seconds, minGainDuration));
  if (hurried) tile.Hurry();
}
