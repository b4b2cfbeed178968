#include "engine/assets/Bundle.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/base/Crypto.h"
#include "engine/base/File.h"

namespace engine {
namespace {

// File format: bundleMark, the length of the index in 8 bytes, the index as JSON, then the assets one after another.
constexpr std::string_view bundleMark = "rovanta bundle 1\n";
constexpr size_t lengthSize = 8;

struct Index {
  std::string name;
  std::vector<BundleAsset> assets;
};
FIELDS(Index, name, assets)

// The folder and file ending of each kind. The engine's loaders get both from Resources::FileOf(), except for fonts:
// Atlas.cpp repeats their folder, because the theme names font files with their ending.
struct Kind {
  std::string_view name, folder, ending;
};
constexpr Kind kinds[] = {{"picture", "pictures/", ".webp"}, {"template", "templates/", ".json"},
                          {"mesh", "meshes/", ".mesh"},      {"material", "materials/", ".json"},
                          {"sound", "sounds/", ".flac"},     {"font", "fonts/", ".ttf"}};

const Kind* KindNamed(std::string_view name) {
  const auto kind = std::find_if(std::begin(kinds), std::end(kinds), [&](const Kind& k) { return k.name == name; });
  return kind == std::end(kinds) ? nullptr : kind;
}

}  // namespace

ContentHash ContentHash::Of(std::string_view data) {
  ContentHash hash;
  std::memcpy(hash.bytes.data(), Sha256(data).data(), hash.bytes.size());
  return hash;
}
ContentHash ContentHash::Parse(std::string_view text) {
  ContentHash hash;
  if (const auto bytes = FromHex(text); bytes && bytes->size() == hash.bytes.size())
    std::memcpy(hash.bytes.data(), bytes->data(), hash.bytes.size());
  return hash;
}
std::string ContentHash::Text() const { return ToHex({reinterpret_cast<const char*>(bytes.data()), bytes.size()}); }

std::string Bundle::KindOf(std::string_view path) {
  for (const Kind& kind : kinds)
    if (path.starts_with(kind.folder)) return std::string(kind.name);
  return "text";
}

std::string Bundle::Pack(std::string name, std::vector<std::pair<BundleAsset, std::string>> assets) {
  Index index{std::move(name), {}};
  std::string content;
  for (auto& [asset, bytes] : assets) {
    asset.offset = content.size();
    asset.size = bytes.size();
    index.assets.push_back(std::move(asset));
    content += bytes;
  }
  const std::string text = ToJson(index).dump();
  std::string data(bundleMark);
  for (size_t i = 0; i < lengthSize; ++i) data += char(text.size() >> (8 * i));
  return data + text + content;
}

std::shared_ptr<Bundle> Bundle::Parse(std::string data, ContentHash expected) {
  const auto bundle = std::make_shared<Bundle>();
  bundle->hash = ContentHash::Of(data);
  if (expected && bundle->hash != expected)
    throw std::runtime_error("the bundle has the hash " + bundle->hash.Text() + ", not " + expected.Text());
  const size_t headerSize = bundleMark.size() + lengthSize;
  if (!data.starts_with(bundleMark) || data.size() < headerSize) throw std::runtime_error("not a bundle");
  uint64_t indexSize = 0;
  for (size_t i = 0; i < lengthSize; ++i) indexSize |= uint64_t(uint8_t(data[bundleMark.size() + i])) << (8 * i);
  if (indexSize > data.size() - headerSize) throw std::runtime_error("the bundle is cut off");

  Index index;
  const auto errors = FromJson(ParseJson(std::string_view(data).substr(headerSize, indexSize), "bundle"), index);
  if (!errors.empty()) throw std::runtime_error("the bundle's index is damaged: " + errors[0]);
  const uint64_t contentSize = data.size() - headerSize - indexSize;
  for (const BundleAsset& asset : index.assets)
    if (asset.offset > contentSize || asset.size > contentSize - asset.offset)
      throw std::runtime_error("the bundle lacks part of " + asset.name);

  bundle->name = std::move(index.name);
  bundle->assets = std::move(index.assets);
  bundle->start = headerSize + indexSize;
  bundle->data = std::move(data);  // must not change from here on: the mounted files are views into it
  std::map<std::string, std::string_view, std::less<>> files;
  for (const BundleAsset& asset : bundle->assets)
    if (!asset.path.empty()) files.emplace(asset.path, bundle->BytesOf(asset));
  bundle->mountNumber = Content::Mount(std::move(files));
  return bundle;
}

std::shared_ptr<Bundle> Bundle::Load(const std::filesystem::path& file, ContentHash expected) {
  std::optional<std::string> text = ReadFile(file);
  if (!text) throw std::runtime_error("cannot read " + file.string());
  return Parse(std::move(*text), expected);
}

Bundle::~Bundle() { Unload(); }

void Bundle::Unload() {
  if (mountNumber) Content::Unmount(std::exchange(mountNumber, 0));
}

std::string_view Bundle::BytesOf(const BundleAsset& asset) const {
  return std::string_view(data).substr(start + asset.offset, asset.size);
}

const BundleAsset* Bundle::Find(std::string_view asset, std::string_view kind) const {
  if (!Loaded()) return nullptr;
  for (const BundleAsset& known : assets)
    if (known.name == asset && (kind.empty() || known.kind == kind)) return &known;
  return nullptr;
}

bool Bundle::Contains(std::string_view asset) const { return Find(asset, {}); }

std::optional<std::string> Bundle::Text(std::string_view asset, std::string_view kind) const {
  const BundleAsset* found = Find(asset, kind);
  return found ? std::optional<std::string>(BytesOf(*found)) : std::nullopt;
}

std::string Bundle::Path(std::string_view asset, std::string_view kind) const {
  const BundleAsset* found = Find(asset, kind);
  const Kind* known = KindNamed(kind);
  if (!found || !known || !found->path.starts_with(known->folder)) return "";
  return found->path.substr(known->folder.size(), found->path.size() - known->folder.size() - known->ending.size());
}

std::optional<std::string> Resources::Text(std::string_view path) {
  for (const std::string_view ending : {".json", ".txt", ".xml"})
    if (auto text = Content::Read("resources/" + std::string(path) + std::string(ending))) return text;
  return {};
}

std::string Resources::Path(std::string_view path, std::string_view kind) {
  return KindNamed(kind) && Content::Has(FileOf(path, kind)) ? std::string(path) : "";
}

std::string Resources::FileOf(std::string_view path, std::string_view kind) {
  const Kind* known = KindNamed(kind);
  if (!known) throw std::invalid_argument("no such kind of content: " + std::string(kind));
  return fmt::format("{}{}{}", known->folder, path, known->ending);
}

}  // namespace engine
