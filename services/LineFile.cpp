#include "services/LineFile.h"

#include "engine/platform/Files.h"

namespace services {

void LineFile::Add(std::string_view line) {
  std::lock_guard guard(lock);
  if (!stream.is_open()) {
    const auto file = engine::Files::DataFolder() / name;
    std::error_code error;
    const bool full = std::filesystem::file_size(file, error) > longest && !error;
    stream.open(file, full ? std::ios::trunc : std::ios::app);
  }
  stream << line << '\n' << std::flush;
}

}  // namespace services
