#include "game/shared/startup/bundles/EmbeddedBundleProvider.h"

#include "engine/assets/Content.h"

namespace {

constexpr std::string_view EmbeddedDir = "embedded_bundles/", ManifestFile = "manifest.json";

}  // namespace

void EmbeddedBundleProvider::LoadManifest() {
  _hashes.clear();
  available = false;
  const auto text = Content::Read(std::string(EmbeddedDir) + std::string(ManifestFile));
  if (!text || text->empty()) return;
  try {
    const Json manifest = ParseJson(*text);
    for (const auto& [name, hash] : manifest.items()) _hashes[name] = ContentHash::Parse(hash.get<std::string>());
  } catch (const std::exception& error) {
    return LogError("[EmbeddedBundleProvider] Failed to parse embedded manifest: {}", error.what());
  }
  available = !_hashes.empty();
  if (available) Log("[EmbeddedBundleProvider] {} embedded bundle(s) shipped in build.", _hashes.size());
}

std::optional<ContentHash> EmbeddedBundleProvider::TryGetHash(const std::string& bundleName) const {
  const ContentHash* known = Lookup(_hashes, bundleName);
  return known ? std::optional(*known) : std::nullopt;
}

std::shared_ptr<Bundle> EmbeddedBundleProvider::Load(const std::string& bundleName) const {
  const auto file = Content::Folder() / EmbeddedDir / (bundleName + std::string(Bundle::ending));
  try {
    return Bundle::Load(file, TryGetHash(bundleName).value_or(ContentHash()));
  } catch (const std::exception&) {
    LogError("[EmbeddedBundleProvider] Embedded bundle in manifest but failed to load: {}", file.string());
    return nullptr;
  }
}
