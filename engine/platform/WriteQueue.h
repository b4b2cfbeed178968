#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// Writes files in the background, one batch after the other. The files of a batch are written atomically: either all of
// them are new or none. Their content is also made on the writing thread. Call it on the main thread.
class WriteQueue {
 public:
  struct Later {
    std::filesystem::path file;
    // Returns nothing to leave the file out. An exception cancels the batch.
    std::function<std::optional<std::string>()> content;
  };
  static void Add(std::vector<Later> files, Action<bool> done);  // `done` gets whether the batch was stored
  // While one of these exists, everything that is added becomes one batch. Until then even Finish() doesn't write it,
  // so these files still have their old content.
  struct OneBatch {
    OneBatch();
    ~OneBatch();
    OneBatch(const OneBatch&) = delete;
  };
  static void Finish();                    // returns once all batches are written and every `done` was called
  static bool DiskIsFull();                // less than a mebibyte is left
  static inline Event<int> onWriteFailed;  // a batch failed; passes how many have failed in a row
};

}  // namespace engine
