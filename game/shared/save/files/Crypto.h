#pragma once
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// Encrypts the per-feature files (see Constants::FileType) with 256-bit AES. Some types have a key of their own, the
// others share one. The keys are settings that must never change, because players have files that were encrypted with
// them.
class Crypto {
 public:
  static std::string GetFileKey(Constants::FileType file);  // 32 characters of Base64
  static std::string Encrypt(std::string_view plain, Constants::FileType file);
  static std::optional<std::string> Decrypt(std::string_view cipher, Constants::FileType file);
};

}  // namespace StandardModules::Utils::QvFiles
