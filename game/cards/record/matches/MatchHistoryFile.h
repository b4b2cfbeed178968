#pragma once
#include "game/cards/record/matches/MatchData.h"

// The file with the matches that the player has played: a JSON text for each, followed by "~".
struct MatchHistoryFile {
  static void Append(const MatchData& match);
  static void Replace(const MatchData& match, const MatchData& replacement);  // if it is still stored
  // The newest first. Entries that can't be read are left out.
  static std::vector<MatchData> Newest(size_t count);
  static std::vector<std::string> Split(const std::string& text);
};
