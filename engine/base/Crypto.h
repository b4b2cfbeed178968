#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Encryption, hashes, signatures and encodings. Binary data is held in strings.
namespace engine {

std::string Sha256(std::string_view data);  // 32 bytes
std::string Md5(std::string_view data);
std::string Pbkdf2(std::string_view password, std::string_view salt, int iterations, size_t length);  // with SHA-1

// AES in CBC mode with PKCS#7 padding. The length of the key (16, 24 or 32 bytes) selects the strength; `iv` has 16
// bytes. Other lengths throw std::invalid_argument. AesDecrypt returns nothing if the padding is wrong, which reveals
// most wrong keys, but not all.
std::string AesEncrypt(std::string_view plain, std::string_view key, std::string_view iv);
std::optional<std::string> AesDecrypt(std::string_view cipher, std::string_view key, std::string_view iv);

// Ed25519 signatures: only the owner of a key can sign with it, but anybody can check a signature with its public key.
std::string NewSigningKey();  // 32 bytes
std::string PublicKeyOf(std::string_view key);
std::string SignatureOf(std::string_view data, std::string_view key);
bool IsSignedBy(std::string_view publicKey, std::string_view data, std::string_view signature);

std::string RandomBytes(size_t count);  // cryptographically secure
std::string NewGuid();                  // "8-4-4-4-12" lower-case hexadecimal digits

std::string ToBase64(std::string_view data);
std::optional<std::string> FromBase64(std::string_view text);
std::string ToHex(std::string_view data);
std::optional<std::string> FromHex(std::string_view text);
std::string EscapeUrl(std::string_view text);  // everything but letters, digits and -_.~ becomes %XX

// A 32-bit hash that is the same on every device and in every version.
uint32_t TextHash(std::string_view text);

}  // namespace engine
