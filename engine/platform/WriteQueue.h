#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace engine {

// Writes files in the background, one batch after the other. The files of a batch are written atomically: either all of
// them are new or none. Use it on the main thread.
class WriteQueue {
 public:
  // A file to write. Its content is created later, on the writing thread.
  struct Later {
    std::filesystem::path file;
    // Returns nothing to leave the file out. An exception cancels the batch.
    std::function<std::optional<std::string>()> content;
  };
  static void Add(std::vector<Later> files, Action<bool> done);  // `done` gets whether the batch was stored
  // While one of these exists, everything that is added is collected in one batch. Until it is destroyed, even Finish()
  // doesn't write these files, so they keep their old content.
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
