#pragma once
#include "game/cards/record/matches/MatchData.h"

// The matches that the player has played: one text for each, followed by "~".
struct MatchHistoryFile {
  static void Append(const MatchData& match);
  static void Replace(const MatchData& match, const MatchData& by);  // if it is still there
  // The newest first. What cannot be read is left out.
  static std::vector<MatchData> Newest(size_t count);
  static std::vector<std::string> Split(const std::string& text);
};
