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
  std::string configJson;  // `sequences` was made from this and the fallback
  Entries fallbackSequence;
  std::map<std::string, Entries> sequences;  // by sanitized mode key; each has at least one entry
};
std::map<std::string, Loop> loops;  // by sanitized loop id

std::string NormalizedKey(const std::string& key) {
  const std::string_view trimmed = Trimmed(key);
  return trimmed.empty() ? GameLoopManager::unnamed : std::string(trimmed);
}

// For use in saved keys: replaces all ASCII characters but letters and digits with underscores.
std::string Sanitize(std::string key) {
  for (char& character : key)
    if (uint8_t(character) < 0x80 && !std::isalnum(uint8_t(character))) character = '_';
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

// Fills the loop's sequences. Returns false if its text is empty or damaged: then the fallback may be used.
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

// The player's position in the sequence of one mode.
class PersistedLoopState {
 public:
  PersistedLoopState(const std::string& loop, const std::string& mode)
      : keyPrefix("GameLoop_" + Sanitize(loop) + "_" + Sanitize(mode) + "_") {}

  // The sequence that the position refers to: its entries, joined.
  std::string Signature() const { return QvPrefs::GetString(keyPrefix + "Signature"); }
  int Index() const { return QvPrefs::GetInt(keyPrefix + "Index"); }
  void Begin(const std::string& signature) {
    QvPrefs::SetString(keyPrefix + "Signature", signature);
    QvPrefs::SetInt(keyPrefix + "Index", 0);
  }

  void Offer(const std::string& signature, int index, int nextIndex) {
    QvPrefs::SetString(keyPrefix + "PendingSignature", signature);
    QvPrefs::SetInt(keyPrefix + "PendingIndex", index);
    QvPrefs::SetInt(keyPrefix + "PendingNextIndex", nextIndex);
  }
  void Commit() {
    const std::string pending = QvPrefs::GetString(keyPrefix + "PendingSignature");
    if (pending.empty() || pending != Signature()) return;
    const int index = QvPrefs::GetInt(keyPrefix + "PendingIndex", -1);
    const int next = QvPrefs::GetInt(keyPrefix + "PendingNextIndex", -1);
    if (index < 0 || next < 0) return;
    QvPrefs::SetInt(keyPrefix + "Index", next);
    Offer("", -1, -1);  // clears the offer
  }

 private:
  const std::string keyPrefix;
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
  // Functions can't be compared, so callers have to pass the same `isValidEntry` for a loop every time.
  const bool unchanged = loop.configJson == configJson && loop.fallbackSequence == fallbackSequence &&
                         loop.requireExplicitModeKey == requireExplicitModeKey;
  if (loop.initialized && unchanged) return;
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

  const std::string& entry = (*sequence)[index];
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
