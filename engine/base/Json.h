#pragma once
#include <nlohmann/json.hpp>

extern template class nlohmann::basic_json<nlohmann::ordered_map>;  // compiled once, in Json.cpp

namespace engine {

using Json = nlohmann::ordered_json;  // members stay in the order in which they were written

// Reads a JSON text; comments are allowed. Throws std::runtime_error with `name` and the place of the fault.
Json ParseJson(std::string_view text, std::string_view name = "JSON");

std::string JsonText(const Json& json);  // in one line; bytes that are no UTF-8 are replaced

}  // namespace engine
