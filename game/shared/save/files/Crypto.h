#pragma once
#include "game/Game.h"
#include "game/shared/save/files/Constants.h"

namespace StandardModules::Utils::QvFiles {

// The cipher of the per-feature files: AES with 256 bits, a key for each kind of content. Keys are settings, and must
// stay what they are for as long as players have files.
class Crypto {
 public:
  static std::string GetFileKey(Constants::FileType file);  // 32 characters of Base64
  static std::string Encrypt(std::string_view plain, Constants::FileType file);
  static std::optional<std::string> Decrypt(std::string_view cipher, Constants::FileType file);
};

}  // namespace StandardModules::Utils::QvFiles
