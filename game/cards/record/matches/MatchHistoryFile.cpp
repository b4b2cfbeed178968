#include "game/cards/record/matches/MatchHistoryFile.h"

#include "engine/base/Format.h"
#include "engine/base/Json.h"
#include "engine/platform/Files.h"
#include "engine/platform/WriteQueue.h"
#include "game/shared/save/files/FileSave.h"
#include "game/shared/save/files/FileSerializer.h"

namespace {

constexpr char separator = '~';
constexpr size_t matchesKept = 300;  // the whole file is written again after each match

constexpr auto kindOfFile = Constants::FileType::History;

// The stored matches, including those that still wait to be written.
std::string Stored() {
  if (const auto waiting = FileSave::SaveQueue.find(kindOfFile); waiting != FileSave::SaveQueue.end())
    return waiting->second.data();
  WriteQueue::Finish();
  return Files::Read(StandardModules::Utils::QvFiles::FileSerializer::GetFilePath(kindOfFile)).value_or("");
}

// A name may hold the separator.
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
  std::vector<std::string> pieces = Pieces(text, separator);
  std::erase(pieces, "");
  return pieces;
}

void MatchHistoryFile::Append(const MatchData& match) {
  std::string text = Stored();
  if (!text.empty() && text.back() != separator) text += separator;  // the last write broke off
  size_t records = size_t(std::count(text.begin(), text.end(), separator));
  size_t start = 0;
  for (; records >= matchesKept; --records) start = text.find(separator, start) + 1;
  FileSave::SavePlain(kindOfFile, [text = text.substr(start) + RecordText(match)] { return text; });
}

void MatchHistoryFile::Replace(const MatchData& match, const MatchData& by) {
  std::string text = Stored();
  const std::string old = RecordText(match);
  const size_t place = text.rfind(old);
  if (place == std::string::npos) return LogWarning("[MatchHistory] the match to be replaced is not there as it was");
  text.replace(place, old.size(), RecordText(by));
  FileSave::SavePlain(kindOfFile, [text] { return text; });
}

std::vector<MatchData> MatchHistoryFile::Newest(size_t count) {
  std::vector<MatchData> matches;
  const std::vector<std::string> pieces = Split(Stored());
  for (auto piece = pieces.rbegin(); piece != pieces.rend() && matches.size() < count; ++piece) {
    MatchData match;
    std::vector<std::string> faults;
    try {
      faults = FromJson(ParseJson(*piece), match);
    } catch (const std::exception& fault) {
      faults.push_back(fault.what());
    }
    if (faults.empty())
      matches.push_back(std::move(match));
    else
      LogWarning("[MatchHistory] a match is left out, since it cannot be read: {}", faults.front());
  }
  return matches;
}
