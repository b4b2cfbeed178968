#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Ciphers, digests and their texts. Bytes are held in strings.
namespace engine {

std::string Sha256(std::string_view data);  // 32 bytes
std::string Md5(std::string_view data);
std::string Pbkdf2(std::string_view password, std::string_view salt, int iterations, size_t length);  // with SHA-1

// AES in CBC mode with PKCS#7 padding; the length of the key (16, 24 or 32 bytes) chooses the strength. A wrong length
// throws std::invalid_argument; data that was not written with this key gives none.
std::string AesEncrypt(std::string_view plain, std::string_view key, std::string_view iv);
std::optional<std::string> AesDecrypt(std::string_view cipher, std::string_view key, std::string_view iv);

// Ed25519: only the holder of a key can sign with it; anybody can check a signature with its public half.
std::string NewSigningKey();  // 32 bytes
std::string PublicKeyOf(std::string_view key);
std::string SignatureOf(std::string_view data, std::string_view key);
bool IsSignedBy(std::string_view publicKey, std::string_view data, std::string_view signature);

std::string RandomBytes(size_t count);  // fit for keys
std::string NewGuid();                  // "8-4-4-4-12" lower-case hexadecimal digits

std::string ToBase64(std::string_view data);
std::optional<std::string> FromBase64(std::string_view text);
std::string ToHex(std::string_view data);
std::optional<std::string> FromHex(std::string_view text);
std::string EscapeUrl(std::string_view text);  // everything but letters, digits and -_.~ becomes %XX

// A short, fixed number for a text, the same on every device and in every version.
uint32_t TextHash(std::string_view text);

}  // namespace engine
