#pragma once
#include "engine/base/Members.h"
#include "tools/Tool.h"

// Reads a table from the content folder. Throws if it has a key that T doesn't know, because that may be a typo. Also
// throws if a value is still null afterwards: types without a sensible default are null until they have been read.
template <class T>
T ReadTable(const std::filesystem::path& file) {
  using engine::Json;
  const Json text = ReadJson(file);
  T table = engine::FromJsonOrThrow<T>(text, file.string());
  const Json read = engine::ToJson(table), textKeys = text.flatten(), readKeys = read.flatten();
  for (const auto& [key, value] : textKeys.items())
    if (!read.contains(Json::json_pointer(key)))
      throw std::runtime_error(fmt::format("{}: nobody knows \"{}\"", file.string(), key));
  for (const auto& [key, value] : readKeys.items())
    if (read.at(Json::json_pointer(key)).is_null())
      throw std::runtime_error(fmt::format("{}: \"{}\" is missing", file.string(), key));
  return table;
}

// A colour that has to be given: "#FF6BB8".
struct Rgb {
  std::optional<uint32_t> value;
  operator uint32_t() const { return value.value(); }  // 0xff6bb8

  void ReadJson(const engine::Json& json, engine::ReadContext& context) {
    engine::Colour read;
    engine::ReadValue(json, read, context);
    const auto byte = [](float x) { return uint32_t(std::lround(x * 255)); };
    value = byte(read.r) << 16 | byte(read.g) << 8 | byte(read.b);
  }
  engine::Json WriteJson() const { return value ? engine::Json(*value) : engine::Json(); }
};

// A list of at least one colour.
struct Palette : std::vector<Rgb> {
  void ReadJson(const engine::Json& json, engine::ReadContext& context) {
    engine::ReadValue<std::vector<Rgb>>(json, *this, context);
  }
  engine::Json WriteJson() const { return empty() ? engine::Json() : engine::ToJson<std::vector<Rgb>>(*this); }
};
