#include "game/save/files/Crypto.h"

#include "engine/base/Crypto.h"
#include "services/Settings.h"

namespace StandardModules::Utils::QvFiles {

using enum Constants::FileType;

namespace {

std::string KeyBytes(Constants::FileType file) {
  auto key = FromBase64(Crypto::GetFileKey(file));
  if (!key || key->size() != 24) throw std::runtime_error("the key of a file is not 32 characters of Base64");
  key->resize(32);
  return *std::move(key);
}

std::string InitialVector() { return Settings::Need("save.iv"); }

}  // namespace

std::string Crypto::GetFileKey(Constants::FileType file) {
  const auto key = [](const char* name) { return Settings::Need(std::string("save.fileKeys.") + name); };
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
  return AesEncrypt(plain, KeyBytes(file), InitialVector());
}

std::optional<std::string> Crypto::Decrypt(std::string_view cipher, Constants::FileType file) {
  return AesDecrypt(cipher, KeyBytes(file), InitialVector());
}

}  // namespace StandardModules::Utils::QvFiles
