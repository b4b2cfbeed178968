#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// Writes files while the game goes on, one step after the other: the files of a step are all new, or none is. Their
// content is made on the writing thread as well. To be called on the main thread.
class WriteQueue {
 public:
  struct Later {
    std::filesystem::path file;
    std::function<std::optional<std::string>()> content;  // none leaves the file out; a failure ends the step
  };
  static void Add(std::vector<Later> files, Action<bool> done);  // `done` is told whether the step is stored
  // As long as one of these lives, all that is added becomes one step. Until then Finish() does not write it: who reads
  // such a file gets what was there before.
  struct Together {
    Together();
    ~Together();
    Together(const Together&) = delete;
  };
  static void Finish();                  // returns when every step has ended, and every `done` was called
  static bool DiskIsFull();              // there is hardly room for a step
  static inline Event<int> onNotStored;  // a step; how many in a row by now
};

}  // namespace engine
