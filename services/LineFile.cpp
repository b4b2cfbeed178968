/*
 * Appends each line under a lock and flushes it, so that the result tells whether the stream
 * accepted it.
 */
#include "services/LineFile.h"

#include "engine/platform/Files.h"

namespace services {

bool LineFile::Add(std::string_view line) {
  std::lock_guard guard(lock);
  const auto file = engine::Files::DataFolder() / name;
  stream.clear();  // a disk that was full may have room again
  if (!stream.is_open()) stream.open(file, std::ios::app | std::ios::ate);
  // Checked before writing, so the last line may exceed the limit. A failed open gives −1 here,
  // and Add() then returns false.
  if (stream.tellp() > maxSize) {
    std::error_code error;
    std::filesystem::rename(file, file.string() + ".old", error);
    stream.close();
    stream.open(file, std::ios::trunc);
  }
  return bool(stream << line << '\n' << std::flush);
}

}  // namespace services
