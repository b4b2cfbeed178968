#pragma once
#include <fstream>
#include <mutex>
#include <string>
#include <string_view>

namespace services {

// A log of the data folder that a person can read. One that has grown too long is kept under its name and ".old", in
// place of an earlier one, so that a fault that repeats itself fills no disk. From any thread.
class LineFile {
 public:
  explicit LineFile(std::string name) : name(std::move(name)) {}
  bool Add(std::string_view line);  // false when the disk refused

 private:
  static constexpr std::streamoff longest = 4 << 20;  // bytes
  std::mutex lock;
  std::string name;
  std::ofstream stream;
};

}  // namespace services
