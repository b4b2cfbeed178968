#include "game/shared/save/files/Crypto.h"

#include <mutex>

#include "engine/base/Crypto.h"
#include "services/Settings.h"

namespace StandardModules::Utils::QvFiles {

using enum Constants::FileType;

namespace {

struct Secret {
  std::string key, iv;
};

std::string KeyBytes(Constants::FileType file) {
  auto key = FromBase64(Crypto::GetFileKey(file));
  if (!key || key->size() != 24) throw std::runtime_error("the key of a file is not 32 characters of Base64");
  key->resize(32);  // the last 8 bytes are zero, as they were when players' files were encrypted
  return *std::move(key);
}

// Never destroyed, because files may still be written while the program ends.
const Secret& SecretOf(Constants::FileType file) {
  static std::mutex lock;
  static auto* const secrets = new std::map<Constants::FileType, Secret>;
  const std::lock_guard hold(lock);
  if (const auto found = secrets->find(file); found != secrets->end()) return found->second;
  return secrets->emplace(file, Secret{KeyBytes(file), Settings::RequiredText("save.iv")}).first->second;
}

}  // namespace

// An existing type must never get another key.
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
  const Secret& secret = SecretOf(file);
  return AesEncrypt(plain, secret.key, secret.iv);
}

std::optional<std::string> Crypto::Decrypt(std::string_view cipher, Constants::FileType file) {
  const Secret& secret = SecretOf(file);
  return AesDecrypt(cipher, secret.key, secret.iv);
}

}  // namespace StandardModules::Utils::QvFiles
