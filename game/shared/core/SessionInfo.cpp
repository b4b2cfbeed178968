#include "game/shared/core/SessionInfo.h"

#include "engine/base/Crypto.h"
#include "engine/base/OrderedMap.h"

namespace {
engine::OrderedMap<std::string, std::string> facts;
}

void SessionInfo::Set(const std::string& key, const std::string& value) {
  if (!key.empty() && !value.empty()) facts[key] = value;
}
std::string SessionInfo::GetEncoded() {
  std::string text;
  for (const auto& [key, value] : facts) text += key + ":" + value + "|";
  return engine::ToBase64(text);
}
