#pragma once
#include <functional>
#include <optional>

#include "game/Game.h"

namespace StandardModules::GameLoop {

// An entry that was offered, and its position in the loop.
struct LoopSelection {
  std::string CurrentDifficulty, CurrentLoopId, CurrentModeKey, CurrentDebugTag, DebugDisplayText;
  int CurrentSlotIndex = -1, CurrentLoopLength = 0;
};

// Steps through a loop of difficulties, one entry per game. A loop has a sequence of category names, such as "EASY" or
// "VERYHARD", for each game mode. An entry is offered again until it is committed, in case a game isn't finished. The
// position in a sequence is saved; a changed sequence starts from its first entry.
//
// Loops are registered with GameLoopRegistry.
class GameLoopManager {
 public:
  using Entries = std::vector<std::string>;
  using Validator = std::function<bool(const std::string&)>;
  static constexpr const char* unnamed = "default";  // for blank ids and keys; part of saved keys and GameLoopConfig

  // How the debug text describes the loop: its name, and a function that returns a tag.
  static void RegisterPresentation(const std::string& loopId, std::string debugLabel,
                                   std::function<std::string()> debugTagProvider);
  // Reads {"loops": {"default": ["EASY", …], …}}. The fallback is only used if the text is empty or isn't valid JSON:
  // valid JSON without loops disables them. With `requireExplicitModeKey`, there is no fallback, and the loop is only
  // active in modes that have their own sequence.
  static void Initialize(const std::string& loopId, const std::string& configJson, const Entries& fallbackSequence,
                         const Validator& isValidEntry, bool requireExplicitModeKey);
  static bool RequiresExplicitModeKey(const std::string& loopId);
  static std::string ResolveDebugTag(const std::string& loopId);

  static std::optional<std::string> TryGetNextCategory(const std::string& loopId, const std::string& modeKey);
  static void CommitSelection(const std::string& loopId, const std::string& modeKey);
  static void CommitCurrentSelection();  // commits the latest offer

  static const LoopSelection& Current() { return current; }  // the latest offer
  static void ClearDebugDisplay() { current = {}; }
  static std::string BuildDebugDisplayText(const std::string& loopId, const std::string& debugTag,
                                           const std::string& modeKey, int index, int count, const std::string& entry);

 private:
  static inline LoopSelection current;
};

}  // namespace StandardModules::GameLoop

using StandardModules::GameLoop::GameLoopManager;
