#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>

#include "engine/base/File.h"

// Each content tool defines this function, and tools/main.cpp calls it. It converts files in `content` into what the
// game loads, and writes that below `out`. If it throws, the tool ends with a one-line error message.
void MakeContent(const std::filesystem::path& content, const std::filesystem::path& out);

// Editors keep other files beside the one that is being edited: .NAME.swp, .#NAME or NAME~.
inline bool IsEditorsFile(const std::filesystem::path& file) {
  const std::string name = file.filename();
  return name.starts_with('.') || name.ends_with('~');
}

// Throws if the file is missing or invalid.
inline engine::Json ReadJson(const std::filesystem::path& file) {
  return engine::ParseJson(engine::ReadFileOrThrow(file), file.string());
}

// Throws if a record has any other key than these. Otherwise a misspelt key would be ignored without notice.
inline void CheckKeys(std::initializer_list<std::string_view> known, const engine::Json& record,
                      const std::string& what) {
  for (const auto& [word, value] : record.items())
    if (!engine::Contains(known, word)) throw std::runtime_error(what + " has no \"" + word + "\"");
}

// Runs `work`. If it throws, puts `what` in front of the error message.
template <class F>
void WithContext(const std::string& what, F&& work) try {
  work();
} catch (const std::exception& error) {
  throw std::runtime_error(what + ": " + error.what());
}
