#pragma once
#include <fstream>
#include <mutex>
#include <string>
#include <string_view>

namespace services {

// A log of the data folder that a person can read. What earlier runs wrote stays until it has grown too long. From any
// thread.
class LineFile {
 public:
  explicit LineFile(std::string name) : name(std::move(name)) {}
  void Add(std::string_view line);

 private:
  static constexpr size_t longest = 4 << 20;  // bytes
  std::mutex lock;
  std::string name;
  std::ofstream stream;
};

}  // namespace services
