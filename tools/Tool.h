#pragma once
#include <filesystem>
#include <stdexcept>
#include <string>

#include "engine/base/File.h"

// What a program that makes content consists of, besides the main function they all share: it turns files of `content`
// into what the game loads, below `out`. A failure ends it with one line.
void MakeContent(const std::filesystem::path& content, const std::filesystem::path& out);

// A file of content that must be there.
inline engine::Json ReadJson(const std::filesystem::path& file) {
  return engine::ParseJson(engine::NeedFile(file), file.string());
}

// Fails if a record of content has another word than these: the program would pass over a misspelt one in silence.
inline void NeedOnly(std::initializer_list<std::string_view> known, const engine::Json& record,
                     const std::string& what) {
  for (const auto& [word, value] : record.items())
    if (!engine::Contains(known, word)) throw std::runtime_error(what + " has no \"" + word + "\"");
}

// Runs `work`; its failure names what it was about.
template <class F>
void About(const std::string& what, F&& work) try {
  work();
} catch (const std::exception& error) {
  throw std::runtime_error(what + ": " + error.what());
}
