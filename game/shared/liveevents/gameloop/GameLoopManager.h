#pragma once
#include <functional>
#include <optional>

#include "game/Game.h"

namespace StandardModules::GameLoop {

// An offer: an entry of a loop, and where it stands.
struct LoopSelection {
  std::string CurrentDifficulty, CurrentLoopId, CurrentModeKey, CurrentDebugTag, DebugDisplayText;
  int CurrentSlotIndex = -1, CurrentLoopLength = 0;
};

// Hands out the entries of a loop one game at a time: a loop is a row of category names, such as "EASY" or "VERYHARD",
// for each mode of play. An offer stays the same until it is committed, so that an unfinished game is offered again.
// The place in a row is stored across runs; a changed row begins at its first entry.
//
// Loops are described to GameLoopRegistry.
class GameLoopManager {
 public:
  using Entries = std::vector<std::string>;
  using Validator = std::function<bool(const std::string&)>;
  static constexpr const char* unnamed =
      "default";  // a blank loop id or mode key; stored keys and GameLoopConfig hold it

  // How the text for testers describes the loop: a name, and a tag that is asked for each time.
  static void RegisterPresentation(const std::string& loopId, std::string debugLabel,
                                   std::function<std::string()> debugTagProvider);
  // Reads {"loops": {"default": ["EASY", …], …}}. The fallback is only used when the text is missing or not JSON: a
  // valid text without loops switches them off. With `requireExplicitModeKey` the loop is only on in modes with a row
  // of their own.
  static void Initialize(const std::string& loopId, const std::string& configJson, const Entries& fallbackSequence,
                         const Validator& isValidEntry, bool requireExplicitModeKey);
  static bool RequiresExplicitModeKey(const std::string& loopId);
  static std::string ResolveDebugTag(const std::string& loopId);

  static std::optional<std::string> TryGetNextCategory(const std::string& loopId, const std::string& modeKey);
  static void CommitSelection(const std::string& loopId, const std::string& modeKey);
  static void CommitCurrentSelection();  // of the latest offer

  static const LoopSelection& Current() { return current; }  // the latest offer
  static void ClearDebugDisplay() { current = {}; }
  static std::string BuildDebugDisplayText(const std::string& loopId, const std::string& debugTag,
                                           const std::string& modeKey, int index, int count, const std::string& entry);

 private:
  static inline LoopSelection current;
};

}  // namespace StandardModules::GameLoop

using StandardModules::GameLoop::GameLoopManager;
