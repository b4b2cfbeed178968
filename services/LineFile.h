#pragma once
#include <fstream>
#include <mutex>
#include <string>
#include <string_view>

namespace services {

// A text log in the data folder, which can be written from any thread. When it gets too long, it is renamed to
// "NAME.old", replacing an earlier one, so that a recurring error doesn't fill the disk.
class LineFile {
 public:
  explicit LineFile(std::string name) : name(std::move(name)) {}
  bool Add(std::string_view line);  // false if it couldn't be written

 private:
  static constexpr std::streamoff maxSize = 4 << 20;  // bytes
  std::mutex lock;
  std::string name;
  std::ofstream stream;
};

}  // namespace services
