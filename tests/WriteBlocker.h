#pragma once
#include <chrono>
#include <filesystem>
#include <thread>

// While this object exists, every write of `file` fails.
struct WriteBlocker {
  explicit WriteBlocker(const std::filesystem::path& file) : blocker(file.string() + ".tmp") {
    // Retries until it works, since another thread may just be writing the file.
    for (std::error_code error; !std::filesystem::is_directory(blocker / "x");
         std::this_thread::sleep_for(std::chrono::milliseconds(1)))
      std::filesystem::create_directories(blocker / "x", error);
  }
  ~WriteBlocker() { std::filesystem::remove_all(blocker); }
  const std::filesystem::path blocker;
};
