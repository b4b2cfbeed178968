#include "game/cards/matches/streets/StreetOpponent.h"

#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/record/PlayerInfoStatic.h"

namespace {

constexpr float minThinkTime = 2, maxThinkTime = 5;         // seconds
constexpr float minPartnerTime = 0.8f, maxPartnerTime = 3;  // seconds
constexpr float maxResponseTime = 0.4f;                     // seconds after the player has sent a truck
constexpr float yieldTime = 3;                              // extra seconds in which the player may go first
constexpr int maxIdleStreets = 3;  // streets in a row in which the player's time runs out, before a partner leaves

}  // namespace

ComputerOpponent::ComputerOpponent(int side, StreetComputer::Manner manner, uint64_t seed)
    : side(side), computer(manner, seed), luck(seed + 1), timing(seed + 2) {}

void ComputerOpponent::OnStreetOpened(const StreetMatch& match) {
  coop = match.GetKind() == StreetMatch::Kind::Together;
  pick.reset();
  due = float(Time::now) +
        (coop ? timing.Range(minPartnerTime, maxPartnerTime) : timing.Range(minThinkTime, maxThinkTime));
  if (coop && timing.Range(0, 2) == 0) due += yieldTime;
  if (match.GetKind() != StreetMatch::Kind::First) pick = Choose(match);
}

void ComputerOpponent::OnPlayerSent(const StreetMatch& match, int playersPick, bool byItself) {
  missed = byItself ? missed + 1 : 0;
  const bool answers = coop ? Time::now < due : match.GetKind() == StreetMatch::Kind::First;
  if (answers) pick = computer.Answer(match, side, playersPick);
  if (byItself && !coop) pick = Choose(match);  // chooses again, because an idle player must not win
  due = std::min(due, float(Time::now) + timing.Range(0.1f, maxResponseTime));
}

std::optional<int> ComputerOpponent::Pick() { return Time::now >= due ? pick : std::nullopt; }

StreetOpponent::End ComputerOpponent::Ended() { return coop && missed >= maxIdleStreets ? End::OtherLeft : End::None; }

int RecordedOpponent::Choose(const StreetMatch& match) {
  for (const Cassette::Record& record : CassettePlayer::Instance().records) {
    if (record.wave != match.StreetIndex() + 1) continue;
    for (int truck : match.UnsentTrucks(side)) {
      if (std::to_string(match.Trucks(side)[truck].card->id) != record.action) continue;
      due = float(Time::now) + std::clamp(record.timeSinceWaveStart, minThinkTime, maxThinkTime);
      return truck;
    }
  }
  return ComputerOpponent::Choose(match);
}
