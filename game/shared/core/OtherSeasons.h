#pragma once
#include "game/Game.h"

// Keeps progress in seasons other than the current one. A wrong clock leads to a wrong season; once it is right again,
// the old season continues where the player left it. Each season pass has a record type for this, with a `season`
// number, and stores a list of them.
namespace OtherSeasons {

constexpr size_t maxKept = 4;

template <class Record>
const Record* Find(const std::vector<Record>& records, int season) {
  const auto found = std::ranges::find(records, season, &Record::season);
  return found == records.end() ? nullptr : &*found;
}

template <class Record>
void Keep(std::vector<Record>& records, Record record) {
  std::erase_if(records, [&](const Record& other) { return other.season == record.season; });
  records.push_back(std::move(record));
  if (records.size() > maxKept) records.erase(records.begin());
}

// The latest season in the list up to `season`.
template <class Record>
std::optional<int> Latest(const std::vector<Record>& records, int season) {
  std::optional<int> latest;
  for (const Record& record : records)
    if (record.season <= season) latest = std::max(latest.value_or(record.season), record.season);
  return latest;
}

}  // namespace OtherSeasons
