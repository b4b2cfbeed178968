#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string Gzip(std::string_view data);
// Returns nothing if the data is damaged or incomplete, or larger than `limit` once unpacked.
std::optional<std::string> Gunzip(std::string_view data, size_t limit = size_t(1) << 30);

}  // namespace engine
