#pragma once
#include <filesystem>

// Every write of this file fails for as long as it lives.
struct DiskRefuses {
  explicit DiskRefuses(const std::filesystem::path& file) : inTheWay(file.string() + ".tmp") {
    std::filesystem::create_directories(inTheWay / "x");
  }
  ~DiskRefuses() { std::filesystem::remove_all(inTheWay); }
  const std::filesystem::path inTheWay;
};
