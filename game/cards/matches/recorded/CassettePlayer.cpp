#include "game/cards/matches/recorded/CassettePlayer.h"

#include <charconv>

#include "engine/base/Format.h"

namespace {

// Throws unless the whole text is one number.
template <class T>
T NumberOf(std::string_view text) {
  T number{};
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc() || end != text.data() + text.size())
    throw std::runtime_error(fmt::format("\"{}\" is no number", text));
  return number;
}

// Parses "wave#seconds,action". For street matches RecordedOpponent expects the number of the street as the wave,
// counted from 1, and the id of the card that was sent there as the action.
Cassette::Record RecordOf(std::string_view line) {
  const size_t comma = line.find(','), hash = line.find('#');
  if (comma == line.npos || hash > comma) throw std::runtime_error(fmt::format("\"{}\" is no recorded action", line));
  return {NumberOf<int>(line.substr(0, hash)), NumberOf<float>(line.substr(hash + 1, comma - hash - 1)),
          std::string(line.substr(comma + 1))};
}

}  // namespace

int CassetteMetadata::PlayerWinRatio100() const {
  if (player_wins == 0) return 1;
  if (player_loses == 0) return 1'000'000'000;
  return int(player_wins * 100.0 / player_loses);
}

std::string CassetteMetadata::ToString() const {
  return fmt::format("path is null? {}, path: {}, arena: {}, game_type: {}, playerWinRatio100: {}",
                     path.empty() ? "True" : "False", path, arena, game_type, PlayerWinRatio100());
}

std::string Cassette::Record::ToString() const {
  return fmt::format("[{}#{}] RECORDING {}", wave, timeSinceWaveStart, action);
}

CassettePlayer& CassettePlayer::Instance() {
  static CassettePlayer player;
  return player;
}

bool CassettePlayer::UseAndReady() { return Instance().Use(); }

void CassettePlayer::SetUse(bool on) {
  use = on;
  if (on) shutdownReason = ShutdownCode::NoShutdown;
}

void CassettePlayer::SetShutdownReason(ShutdownCode reason) {
  if (shutdownReason == ShutdownCode::NoShutdown) shutdownReason = reason;
}

// Keeps the bosses' titles until a recording replaces them. Nothing reads them so far.
void CassettePlayer::Init() {
  const std::vector<std::string> titles = bossTitlesToRoll;
  *this = CassettePlayer();
  bossTitlesToRoll = titles;
}

void CassettePlayer::SetMetadata(const ::CassetteMetadata& cassetteDBinfo) {
  const ::CassetteMetadata given = cassetteDBinfo;  // a copy, since this may be our own metadata, which Init() clears
  Init();
  CassetteMetadata = given;
}

void CassettePlayer::SetRecording(const std::string& recording) {
  for (const std::string& line : SplitAt(recording, '\n')) {
    if (line.empty()) continue;
    if (line.starts_with("Boss rolls")) {
      const std::vector<std::string> parts = SplitAt(line, ':');
      bossTitlesToRoll = SplitAt(parts.size() > 1 ? parts[1] : "", ',');
    } else {
      records.push_back(RecordOf(line));
    }
  }
  SetUse(true);
}
