#include "game/shared/liveevents/gameloop/GameLoopManager.h"

#include <cctype>

#include "engine/base/Format.h"
#include "game/shared/save/QvPrefs.h"

namespace StandardModules::GameLoop {
namespace {

using Entries = GameLoopManager::Entries;

struct Loop {
  std::string debugLabel;
  std::function<std::string()> debugTagProvider;

  bool initialized = false, requireExplicitModeKey = false;
  std::string configJson;  // with the fallback: what `sequences` were made from
  Entries fallbackSequence;
  std::map<std::string, Entries> sequences;  // by sanitized mode key; none is empty
};
std::map<std::string, Loop> loops;  // by sanitized loop id

std::string NormalizedKey(const std::string& key) {
  const std::string_view trimmed = Trimmed(key);
  return trimmed.empty() ? GameLoopManager::unnamed : std::string(trimmed);
}

// Makes a key fit to be part of a stored one: only letters and digits stay, those of other alphabets too.
std::string Sanitize(std::string key) {
  for (char& letter : key)
    if (uint8_t(letter) < 0x80 && !std::isalnum(uint8_t(letter))) letter = '_';
  return key;
}

Loop& LoopOf(const std::string& normalizedId) { return loops[Sanitize(normalizedId)]; }

std::string EntryText(const Json& entry) {
  if (entry.is_string()) return std::string(Trimmed(entry.get_ref<const std::string&>()));
  return entry.is_structured() || entry.is_null() ? "" : entry.dump();
}

Entries ValidEntries(const Entries& entries, const GameLoopManager::Validator& isValidEntry) {
  Entries valid;
  for (const std::string& entry : entries) {
    const std::string name(Trimmed(entry));
    if (name.empty()) continue;
    if (!isValidEntry || isValidEntry(name))
      valid.push_back(name);
    else
      LogError("[GameLoop] '{}' is no entry of this loop. It is left out.", name);
  }
  return valid;
}

// Fills the loop's sequences. Returns whether there was anything to read; if not, the fallback may be used.
bool ReadLoops(Loop& loop, const GameLoopManager::Validator& isValidEntry) {
  if (Trimmed(loop.configJson).empty()) return false;
  try {
    const Json config = ParseJson(loop.configJson, "game loops");
    if (config.is_null()) return false;
    const auto modes = config.find("loops");
    if (modes == config.end() || !modes->is_object()) return true;
    for (const auto& [mode, list] : modes->items()) {
      Entries entries;
      if (list.is_array())
        for (const Json& entry : list) entries.push_back(EntryText(entry));
      entries = ValidEntries(entries, isValidEntry);
      if (!entries.empty()) loop.sequences[Sanitize(NormalizedKey(mode))] = std::move(entries);
    }
    return true;
  } catch (const std::exception& error) {
    LogError("[GameLoop] {}", error.what());
    loop.sequences.clear();
    return false;
  }
}

const Entries* SequenceOf(const Loop& loop, const std::string& mode) {
  auto found = loop.sequences.find(Sanitize(mode));
  if (found == loop.sequences.end() && !loop.requireExplicitModeKey)
    found = loop.sequences.find(GameLoopManager::unnamed);
  return found == loop.sequences.end() ? nullptr : &found->second;
}

// The player's place in the row of one mode. Every call reads or writes the stored values directly.
class PersistedLoopState {
 public:
  PersistedLoopState(const std::string& loop, const std::string& mode)
      : start("GameLoop_" + Sanitize(loop) + "_" + Sanitize(mode) + "_") {}

  // The row that the place belongs to, its entries joined.
  std::string Signature() const { return QvPrefs::GetString(start + "Signature"); }
  int Index() const { return QvPrefs::GetInt(start + "Index"); }
  void Begin(const std::string& signature) {
    QvPrefs::SetString(start + "Signature", signature);
    QvPrefs::SetInt(start + "Index", 0);
  }

  void Offer(const std::string& signature, int index, int nextIndex) {
    QvPrefs::SetString(start + "PendingSignature", signature);
    QvPrefs::SetInt(start + "PendingIndex", index);
    QvPrefs::SetInt(start + "PendingNextIndex", nextIndex);
  }
  void Commit() {
    const std::string pending = QvPrefs::GetString(start + "PendingSignature");
    if (pending.empty() || pending != Signature()) return;
    const int index = QvPrefs::GetInt(start + "PendingIndex", -1);
    const int next = QvPrefs::GetInt(start + "PendingNextIndex", -1);
    if (index < 0 || next < 0) return;
    QvPrefs::SetInt(start + "Index", next);
    Offer("", -1, -1);  // none
  }

 private:
  const std::string start;  // of its keys
};

}  // namespace

void GameLoopManager::RegisterPresentation(const std::string& loopId, std::string debugLabel,
                                           std::function<std::string()> debugTagProvider) {
  Loop& loop = LoopOf(NormalizedKey(loopId));
  loop.debugLabel = std::move(debugLabel);
  loop.debugTagProvider = std::move(debugTagProvider);
}

void GameLoopManager::Initialize(const std::string& loopId, const std::string& configJson,
                                 const Entries& fallbackSequence, const Validator& isValidEntry,
                                 bool requireExplicitModeKey) {
  Loop& loop = LoopOf(NormalizedKey(loopId));
  // Functions can't be compared: a loop has to come with the same `isValidEntry` each time.
  const bool same = loop.configJson == configJson && loop.fallbackSequence == fallbackSequence &&
                    loop.requireExplicitModeKey == requireExplicitModeKey;
  if (loop.initialized && same) return;
  loop.configJson = configJson;
  loop.fallbackSequence = fallbackSequence;
  loop.requireExplicitModeKey = requireExplicitModeKey;
  loop.sequences.clear();

  if (!ReadLoops(loop, isValidEntry) && !requireExplicitModeKey) {
    Entries entries = ValidEntries(fallbackSequence, isValidEntry);
    if (!entries.empty()) loop.sequences[unnamed] = std::move(entries);
  }
  loop.initialized = true;
}

bool GameLoopManager::RequiresExplicitModeKey(const std::string& loopId) {
  return LoopOf(NormalizedKey(loopId)).requireExplicitModeKey;
}

std::string GameLoopManager::ResolveDebugTag(const std::string& loopId) {
  const Loop& loop = LoopOf(NormalizedKey(loopId));
  std::string tag;
  if (loop.debugTagProvider) Guard("[GameLoop] debug tag", [&] { tag = loop.debugTagProvider(); });
  return tag;
}

std::optional<std::string> GameLoopManager::TryGetNextCategory(const std::string& loopId, const std::string& modeKey) {
  const std::string id = NormalizedKey(loopId), mode = NormalizedKey(modeKey);
  const Entries* sequence = SequenceOf(LoopOf(id), mode);
  if (!sequence) {
    ClearDebugDisplay();
    return {};
  }

  const std::string signature = fmt::format("{}", fmt::join(*sequence, "|"));
  PersistedLoopState state(id, mode);
  if (state.Signature() != signature) state.Begin(signature);
  const int count = int(sequence->size());
  int index = state.Index();
  if (index < 0 || index >= count) index = 0;
  state.Offer(signature, index, (index + 1) % count);

  const std::string& entry = (*sequence)[size_t(index)];
  const std::string tag = ResolveDebugTag(id);
  current = {.CurrentDifficulty = entry,
             .CurrentLoopId = id,
             .CurrentModeKey = mode,
             .CurrentDebugTag = tag,
             .DebugDisplayText = BuildDebugDisplayText(id, tag, mode, index, count, entry),
             .CurrentSlotIndex = index,
             .CurrentLoopLength = count};
  return entry;
}

void GameLoopManager::CommitSelection(const std::string& loopId, const std::string& modeKey) {
  PersistedLoopState(NormalizedKey(loopId), NormalizedKey(modeKey)).Commit();
}

void GameLoopManager::CommitCurrentSelection() {
  if (current.CurrentSlotIndex >= 0) CommitSelection(current.CurrentLoopId, current.CurrentModeKey);
}

std::string GameLoopManager::BuildDebugDisplayText(const std::string& loopId, const std::string& debugTag,
                                                   const std::string& modeKey, int index, int count,
                                                   const std::string& entry) {
  const std::string& label = LoopOf(NormalizedKey(loopId)).debugLabel;
  return fmt::format("{}: {}{}{} {}/{} {}", label.empty() ? loopId : label, debugTag, debugTag.empty() ? "" : " ",
                     modeKey, index + 1, count, entry);
}

}  // namespace StandardModules::GameLoop
