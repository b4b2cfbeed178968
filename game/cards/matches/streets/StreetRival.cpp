#include "game/cards/matches/streets/StreetRival.h"

#include "game/cards/matches/recorded/CassettePlayer.h"
#include "game/cards/record/PlayerInfoStatic.h"

namespace {

constexpr float leastThought = 0.8f, mostThought = 3;  // seconds
constexpr float answersWithin = 0.4f;                  // once the player has sent his truck

bool AnswersIn(const StreetMatch& match) {
  return match.GetKind() == StreetMatch::Kind::First || match.GetKind() == StreetMatch::Kind::Together;
}

}  // namespace

ComputerRival::ComputerRival(int side, StreetComputer::Manner manner, uint64_t seed)
    : side(side), computer(manner, seed), luck(seed + 1), patience(seed + 2) {}

void ComputerRival::Opened(const StreetMatch& match) {
  pick.reset();
  due = float(Time::now) + patience.Range(leastThought, mostThought);
  if (!AnswersIn(match)) pick = Choose(match);
}

void ComputerRival::Saw(const StreetMatch& match, int playersPick, bool byItself) {
  missed = byItself ? missed + 1 : 0;
  if (AnswersIn(match)) pick = StreetComputer::Answer(match, side, playersPick);
  due = std::min(due, float(Time::now) + patience.Range(0.1f, answersWithin));
}

std::optional<int> ComputerRival::Pick() { return Time::now >= due ? pick : std::nullopt; }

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
