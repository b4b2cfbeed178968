#include "engine/base/Crypto.h"

#include <fmt/format.h>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace engine {
namespace {

// Initialises the library before anything uses it. It is never cleaned up, because saves and requests may still be in
// progress when the program ends.
const bool libraryInitialised = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

const unsigned char* In(std::string_view data) { return reinterpret_cast<const unsigned char*>(data.data()); }
unsigned char* Out(std::string& data) { return reinterpret_cast<unsigned char*>(data.data()); }

std::string DigestOf(const EVP_MD* kind, std::string_view data) {
  std::string digest(size_t(EVP_MD_get_size(kind)), '\0');
  if (!EVP_Digest(data.data(), data.size(), Out(digest), nullptr, kind, nullptr))
    throw std::runtime_error("the digest failed");
  return digest;
}

const EVP_CIPHER* CipherFor(size_t keyLength) {  // null for other lengths
  if (keyLength == 16) return EVP_aes_128_cbc();
  if (keyLength == 24) return EVP_aes_192_cbc();
  return keyLength == 32 ? EVP_aes_256_cbc() : nullptr;
}

std::optional<std::string> Aes(std::string_view data, std::string_view key, std::string_view iv, bool encrypt) {
  const EVP_CIPHER* kind = CipherFor(key.size());
  if (!kind || iv.size() != 16) throw std::invalid_argument("a key of 16, 24 or 32 bytes and 16 more are needed");
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                               &EVP_CIPHER_CTX_free);
  std::string result(data.size() + 16, '\0');
  int length = 0, rest = 0;
  if (!EVP_CipherInit_ex(cipher.get(), kind, nullptr, In(key), In(iv), encrypt) ||
      !EVP_CipherUpdate(cipher.get(), Out(result), &length, In(data), int(data.size())) ||
      !EVP_CipherFinal_ex(cipher.get(), Out(result) + length, &rest))
    return {};
  result.resize(size_t(length + rest));
  return result;
}

constexpr std::string_view hexDigits = "0123456789abcdef";

int HexValue(char c) {
  const size_t at = hexDigits.find(char(std::tolower(c)));
  return at == std::string_view::npos ? -1 : int(at);
}

}  // namespace

std::string Sha256(std::string_view data) { return DigestOf(EVP_sha256(), data); }
std::string Md5(std::string_view data) { return DigestOf(EVP_md5(), data); }

std::string Pbkdf2(std::string_view password, std::string_view salt, int iterations, size_t length) {
  std::string key(length, '\0');
  if (!PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), In(salt), int(salt.size()), iterations, EVP_sha1(),
                         int(length), Out(key)))
    throw std::invalid_argument("no key can be made from these values");
  return key;
}

std::string AesEncrypt(std::string_view plain, std::string_view key, std::string_view iv) {
  if (auto cipher = Aes(plain, key, iv, true)) return *std::move(cipher);
  throw std::runtime_error("encryption failed");
}
std::optional<std::string> AesDecrypt(std::string_view cipher, std::string_view key, std::string_view iv) {
  return Aes(cipher, key, iv, false);
}

std::string RandomBytes(size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(Out(bytes), int(count)) != 1) throw std::runtime_error("the system gives no random bytes");
  return bytes;
}

std::string NewGuid() {
  std::string bytes = RandomBytes(16);
  bytes[6] = char((bytes[6] & 0x0F) | 0x40);  // the bits that mark a random GUID
  bytes[8] = char((bytes[8] & 0x3F) | 0x80);
  std::string text = ToHex(bytes);
  for (const size_t at : {20, 16, 12, 8}) text.insert(at, "-");  // backwards, since each one moves what follows it
  return text;
}

namespace {

constexpr size_t signingKeyLength = 32, signatureLength = 64;  // bytes; public and private keys have the same length
using SigningKey = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using SignatureContext = std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)>;

SigningKey PrivateKey(std::string_view key) {
  SigningKey made(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, In(key), key.size()), EVP_PKEY_free);
  if (!made) throw std::invalid_argument("not a key to sign with");
  return made;
}

}  // namespace

std::string NewSigningKey() { return RandomBytes(signingKeyLength); }

std::string PublicKeyOf(std::string_view key) {
  std::string publicHalf(signingKeyLength, '\0');
  size_t length = publicHalf.size();
  if (EVP_PKEY_get_raw_public_key(PrivateKey(key).get(), Out(publicHalf), &length) != 1)
    throw std::runtime_error("a key has no public half");
  return publicHalf;
}

std::string SignatureOf(std::string_view data, std::string_view key) {
  const SigningKey signingKey = PrivateKey(key);
  const SignatureContext context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  std::string signature(signatureLength, '\0');
  size_t length = signature.size();
  if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, signingKey.get()) != 1 ||
      EVP_DigestSign(context.get(), Out(signature), &length, In(data), data.size()) != 1)
    throw std::runtime_error("cannot sign");
  return signature;
}

bool IsSignedBy(std::string_view publicKey, std::string_view data, std::string_view signature) {
  if (publicKey.size() != signingKeyLength) return false;
  const SigningKey key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, In(publicKey), publicKey.size()),
                       EVP_PKEY_free);
  const SignatureContext context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
         EVP_DigestVerify(context.get(), In(signature), signature.size(), In(data), data.size()) == 1;
}

std::string ToBase64(std::string_view data) {
  std::string text((data.size() + 2) / 3 * 4 + 1, '\0');  // EVP_EncodeBlock() appends a 0
  text.resize(size_t(EVP_EncodeBlock(Out(text), In(data), int(data.size()))));
  return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
  if (text.size() % 4) return {};
  const size_t padding = size_t(text.ends_with("=")) + size_t(text.ends_with("=="));
  if (text.find('=') < text.size() - padding) return {};
  std::string data(text.size() / 4 * 3, '\0');
  const int length = EVP_DecodeBlock(Out(data), In(text), int(text.size()));
  if (length < 0 || size_t(length) != data.size()) return {};
  data.resize(data.size() - padding);
  return data;
}

std::string ToHex(std::string_view data) {
  std::string text;
  text.reserve(data.size() * 2);
  for (const char c : data) text += {hexDigits[uint8_t(c) >> 4], hexDigits[uint8_t(c) & 15]};
  return text;
}

std::optional<std::string> FromHex(std::string_view text) {
  if (text.size() % 2) return {};
  std::string data;
  for (size_t i = 0; i < text.size(); i += 2) {
    const int high = HexValue(text[i]), low = HexValue(text[i + 1]);
    if (high < 0 || low < 0) return {};
    data += char(high << 4 | low);
  }
  return data;
}

std::string EscapeUrl(std::string_view text) {
  std::string escaped;
  for (const char c : text)
    if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
        std::string_view("-_.~").find(c) != std::string_view::npos)
      escaped += c;
    else
      escaped += fmt::format("%{:02X}", uint8_t(c));
  return escaped;
}

uint32_t TextHash(std::string_view text) {  // FNV-1a
  uint32_t hash = 2166136261u;
  for (const char c : text) hash = (hash ^ uint8_t(c)) * 16777619u;
  return hash;
}

}  // namespace engine
