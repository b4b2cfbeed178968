#include "game/shared/startup/BuildInfo.h"

#include "engine/assets/Content.h"

namespace standardmodules::Scripts {

const BuildInfo& BuildInfo::Load() {
  static const BuildInfo info = [] {
    BuildInfo read;
    constexpr const char* file = "resources/BuildInfo.json";
    if (const auto text = engine::Content::Read(file)) engine::FromText(*text, file, read);
    return read;
  }();
  return info;
}

}  // namespace standardmodules::Scripts
