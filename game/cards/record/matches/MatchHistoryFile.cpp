#include "game/cards/record/matches/MatchHistoryFile.h"

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"

namespace {

constexpr char separator = '~';
constexpr size_t matchesKept = 300;  // limited, because the whole file is rewritten after each match

constexpr auto historyFile = Constants::FileType::History;

// The stored matches, including those that have not been written to disk yet. Returns nothing if the file can't be
// opened now, but may be intact.
std::optional<std::string> StoredText() {
  if (const auto pending = FileSave::SaveQueue.find(historyFile); pending != FileSave::SaveQueue.end())
    return pending->second.data();
  WriteQueue::Finish();
  std::string text;
  const auto take = [&](const std::string& content) {
    text = content;
    return true;  // Newest() checks each match
  };
  const auto path = StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(historyFile);
  return Files::Read(path, take) == Files::Found::Closed ? std::nullopt : std::optional(text);
}

// Escapes the separator, because a player's name may contain it.
std::string RecordText(const MatchData& match) {
  std::string text;
  for (char c : JsonText(ToJson(match))) {
    if (c == separator)
      text += "\\u007e";
    else
      text += c;
  }
  return text + separator;
}

}  // namespace

std::vector<std::string> MatchHistoryFile::Split(const std::string& text) {
  std::vector<std::string> pieces = SplitAt(text, separator);
  std::erase(pieces, "");
  return pieces;
}

void MatchHistoryFile::Append(const MatchData& match) {
  const std::optional<std::string> stored = StoredText();
  if (!stored) return LogWarning("[MatchHistory] a match is left out, since the file cannot be opened now");
  std::string text = *stored;
  if (!text.empty() && text.back() != separator) text += separator;  // the last write was incomplete
  size_t records = size_t(std::count(text.begin(), text.end(), separator));
  size_t start = 0;  // of the matches that are kept
  for (; records >= matchesKept; --records) start = text.find(separator, start) + 1;
  FileSave::SavePlain(historyFile, [text = text.substr(start) + RecordText(match)] { return text; });
}

void MatchHistoryFile::Replace(const MatchData& match, const MatchData& replacement) {
  std::string text = StoredText().value_or("");
  const std::string old = RecordText(match);
  const size_t position = text.rfind(old);
  if (position == std::string::npos)
    return LogWarning("[MatchHistory] the match to be replaced is not there as it was");
  text.replace(position, old.size(), RecordText(replacement));
  FileSave::SavePlain(historyFile, [text] { return text; });
}

std::vector<MatchData> MatchHistoryFile::Newest(size_t count) {
  std::vector<MatchData> matches;
  const std::vector<std::string> pieces = Split(StoredText().value_or(""));
  for (auto piece = pieces.rbegin(); piece != pieces.rend() && matches.size() < count; ++piece) {
    MatchData match;
    std::vector<std::string> errors;
    try {
      errors = FromJson(ParseJson(*piece), match);
    } catch (const std::exception& error) {
      errors.push_back(error.what());
    }
    if (errors.empty())
      matches.push_back(std::move(match));
    else
      LogWarning("[MatchHistory] a match is left out, since it cannot be read: {}", errors.front());
  }
  return matches;
}
