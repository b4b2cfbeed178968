#pragma once
#include <array>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Members.h"

namespace engine {

// Identifies one version of a bundle: a 128-bit hash of all its bytes, written as 32 hexadecimal digits.
struct ContentHash {
  std::array<uint8_t, 16> bytes{};

  static ContentHash Of(std::string_view data);
  static ContentHash Parse(std::string_view text);  // zero for anything but 32 hexadecimal digits
  std::string Text() const;
  explicit operator bool() const { return *this != ContentHash(); }
  auto operator<=>(const ContentHash&) const = default;
};

struct BundleAsset {
  std::string name, kind;  // "CarData", "text"
  std::string path;        // of the file that it adds to the content; empty if it adds none
  uint64_t offset = 0, size = 0;
};
FIELDS(BundleAsset, name, kind, path, offset, size)

// A file of packed game data, which comes with the game or is downloaded: assets by name and kind. While a bundle is
// loaded, its files are part of the content, so its templates can find their meshes and pictures.
class Bundle {
 public:
  static constexpr std::string_view ending = ".bundle";

  static std::string KindOf(std::string_view contentPath);  // "picture", "template", …; "text" if it is none of these
  // Returns the bytes of a bundle file. Each asset comes with its data; its `offset` and `size` are set here.
  static std::string Pack(std::string name, std::vector<std::pair<BundleAsset, std::string>> assets);
  // Throws std::runtime_error if the file is damaged, or if its hash isn't `expected`. A zero hash accepts any file.
  static std::shared_ptr<Bundle> Parse(std::string data, ContentHash expected = {});
  static std::shared_ptr<Bundle> Load(const std::filesystem::path& file, ContentHash expected = {});
  Bundle() = default;
  Bundle(const Bundle&) = delete;
  ~Bundle();

  const std::string& Name() const { return name; }
  ContentHash Hash() const { return hash; }
  const std::vector<BundleAsset>& Assets() const { return assets; }
  bool Contains(std::string_view asset) const;
  // The text of an asset. Returns nothing if the bundle doesn't contain it or has been unloaded.
  std::optional<std::string> Text(std::string_view asset, std::string_view kind = "text") const;
  // The path of an asset for Template::Load and similar functions, without folder and ending. Empty if there is none.
  std::string Path(std::string_view asset, std::string_view kind) const;

  void Unload();  // removes its files from the content; assets that are already loaded stay valid
  bool Loaded() const { return mountNumber != 0; }

 private:
  std::string_view BytesOf(const BundleAsset& asset) const;
  const BundleAsset* Find(std::string_view asset, std::string_view kind) const;  // an empty `kind` matches any

  std::string name, data;
  ContentHash hash;
  std::vector<BundleAsset> assets;
  size_t start = 0;     // offset of the first asset in `data`
  int mountNumber = 0;  // returned by Content::Mount(); 0 = unloaded
};

}  // namespace engine
