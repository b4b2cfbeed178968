#include "game/cards/matches/streets/StreetRival.h"

#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/record/PlayerInfoStatic.h"

namespace {

constexpr float leastThought = 2, mostThought = 5;             // seconds
constexpr float leastWithPartner = 0.8f, mostWithPartner = 3;  // seconds
constexpr float answersWithin = 0.4f;                          // once the player has sent his truck
constexpr float givesWay = 3;                                  // seconds more for a player who may go first
constexpr int patienceWithPartner = 3;                         // streets in a row

}  // namespace

ComputerRival::ComputerRival(int side, StreetComputer::Manner manner, uint64_t seed)
    : side(side), computer(manner, seed), luck(seed + 1), patience(seed + 2) {}

void ComputerRival::Opened(const StreetMatch& match) {
  together = match.GetKind() == StreetMatch::Kind::Together;
  pick.reset();
  due = float(Time::now) +
        (together ? patience.Range(leastWithPartner, mostWithPartner) : patience.Range(leastThought, mostThought));
  if (together && patience.Range(0, 2) == 0) due += givesWay;
  if (match.GetKind() != StreetMatch::Kind::First) pick = Choose(match);
}

void ComputerRival::Saw(const StreetMatch& match, int playersPick, bool byItself) {
  missed = byItself ? missed + 1 : 0;
  const bool answers = together ? Time::now < due : match.GetKind() == StreetMatch::Kind::First;
  if (answers) pick = computer.Answer(match, side, playersPick);
  if (byItself && !together) pick = Choose(match);  // nobody wins by doing nothing
  due = std::min(due, float(Time::now) + patience.Range(0.1f, answersWithin));
}

std::optional<int> ComputerRival::Pick() { return Time::now >= due ? pick : std::nullopt; }

StreetRival::End ComputerRival::Ended() {
  return together && missed >= patienceWithPartner ? End::OtherLeft : End::None;
}

int RecordedRival::Choose(const StreetMatch& match) {
  for (const Cassette::Record& record : CassettePlayer::Instance().records) {
    if (record.wave != match.Now() + 1) continue;
    for (int truck : match.Waiting(side)) {
      if (std::to_string(match.Trucks(side)[size_t(truck)].card->id) != record.action) continue;
      due = float(Time::now) + std::clamp(record.timeSinceWaveStart, leastThought, mostThought);
      return truck;
    }
  }
  return ComputerRival::Choose(match);
}
