#pragma once
#include <chrono>
#include <filesystem>
#include <thread>

// While this object exists, every write of `file` fails.
struct DiskRefuses {
  explicit DiskRefuses(const std::filesystem::path& file) : inTheWay(file.string() + ".tmp") {
    // Repeated until it works, since another thread may be writing the file just now.
    for (std::error_code fault; !std::filesystem::is_directory(inTheWay / "x");
         std::this_thread::sleep_for(std::chrono::milliseconds(1)))
      std::filesystem::create_directories(inTheWay / "x", fault);
  }
  ~DiskRefuses() { std::filesystem::remove_all(inTheWay); }
  const std::filesystem::path inTheWay;
};
