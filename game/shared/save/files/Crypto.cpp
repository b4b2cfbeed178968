#include "game/shared/save/files/Crypto.h"

#include <mutex>

#include "engine/base/Crypto.h"
#include "services/Settings.h"

namespace StandardModules::Utils::QvFiles {

using enum Constants::FileType;

namespace {

struct Cipher {
  std::string key, iv;
};

std::string KeyBytes(Constants::FileType file) {
  auto key = FromBase64(Crypto::GetFileKey(file));
  if (!key || key->size() != 24) throw std::runtime_error("the key of a file is not 32 characters of Base64");
  key->resize(32);  // the last 8 bytes are zero, as they were when players' files were encrypted
  return *std::move(key);
}

// Never destroyed, because files may still be written while the program ends.
const Cipher& CipherOf(Constants::FileType file) {
  static std::mutex lock;
  static auto* const ciphers = new std::map<Constants::FileType, Cipher>;
  const std::lock_guard hold(lock);
  if (const auto found = ciphers->find(file); found != ciphers->end()) return found->second;
  return ciphers->emplace(file, Cipher{KeyBytes(file), Settings::RequiredText("save.iv")}).first->second;
}

}  // namespace

// An existing type must never get another key: players have files that were encrypted with it.
std::string Crypto::GetFileKey(Constants::FileType file) {
  const auto key = [](const char* name) { return Settings::RequiredText(std::string("save.fileKeys.") + name); };
  switch (file) {
    case Inventory:
      return key("inventoryKey");
    case Chests:
      return key("chestKey");
    case Deals:
      return key("dealKey");
    case Quests:
      return key("questKey");
    case QvAnalytics:
      return key("analyticsKey");
    default:
      return key("hahaKey");
  }
}

std::string Crypto::Encrypt(std::string_view plain, Constants::FileType file) {
  const Cipher& cipher = CipherOf(file);
  return AesEncrypt(plain, cipher.key, cipher.iv);
}

std::optional<std::string> Crypto::Decrypt(std::string_view cipher, Constants::FileType file) {
  const Cipher& fileCipher = CipherOf(file);
  return AesDecrypt(cipher, fileCipher.key, fileCipher.iv);
}

}  // namespace StandardModules::Utils::QvFiles
