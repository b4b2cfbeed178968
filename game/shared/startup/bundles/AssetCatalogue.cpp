#include "engine/base/Format.h"
#include "game/shared/core/Experiments.h"
#include "game/shared/startup/bundles/AssetManager.h"

// The part of AssetManager that looks up bundles in the content catalogue.
namespace StandardModule {
namespace {

void RemoveAll(std::string& text, std::string_view part) {
  for (size_t at = text.find(part); at != std::string::npos; at = text.find(part)) text.erase(at, part.size());
}

}  // namespace

std::string AssetManager::GetBundleName(BundleType type) { return LowerCase(std::string(NameOf(type))); }

std::string AssetManager::StripBundleSuffix(std::string name) {
  for (const std::string_view ending : OnDemandBundleName::copies)
    if (!ending.empty()) RemoveAll(name, ending);
  return name;
}

// An experiment can replace a bundle with another version. Each key consists of an experiment and a variant, such as
// "Cars_2"; a second "_" and what follows are ignored. The first key with the player's variant wins.
bool AssetManager::GetVariantInfo(const std::string& name, std::string& url, ContentHash& hash) {
  url.clear();
  hash = {};
  const RemoteAssetBundle* entry = remoteAssetBundles.Find(name);
  if (!entry || remoteAssetBundles.catalog->BuildType != BuildType::TestedSeparate) return false;
  for (const auto& [key, variantHash] : entry->variantHashes) {
    const size_t underscore = key.find('_');
    if (underscore == std::string::npos) continue;
    const std::string variant = key.substr(underscore + 1, key.find('_', underscore + 1) - underscore - 1);
    const auto address = entry->variantURIs.find(key);
    const int playersVariant = ExperimentValue(key.substr(0, underscore));
    if (ParseInteger(variant) != playersVariant || address == entry->variantURIs.end()) continue;
    url = address->second;
    hash = ContentHash::Parse(variantHash);
    return true;
  }
  return false;
}

ContentHash AssetManager::GetRemoteHash(const std::string& name) {
  std::string url;
  ContentHash hash;
  if (GetVariantInfo(name, url, hash)) return hash;
  return LookupOr(manifest, name, {});
}

ContentHash AssetManager::GetLocalHash(const std::string& name) {
  const RemoteAssetBundle* entry = remoteAssetBundles.Find(name);
  return entry ? entry->Hash() : ContentHash();
}

bool AssetManager::HasRemoteBundle(const std::string& name) {
  const auto& bundles = remoteAssetBundles.Bundles();
  return !name.empty() && std::any_of(bundles.begin(), bundles.end(), [&](const RemoteAssetBundle& bundle) {
    return StripBundleSuffix(bundle.name) == StripBundleSuffix(name);
  });
}

int AssetManager::CountRemoteBundles(const std::string& part) {
  if (part.empty()) return 0;
  const auto& bundles = remoteAssetBundles.Bundles();
  return int(std::count_if(bundles.begin(), bundles.end(), [&](const RemoteAssetBundle& bundle) {
    return bundle.name.find(part) != std::string::npos;
  }));
}

std::vector<std::string> AssetManager::GetRemoteBundleBaseNames(const std::string& prefix) {
  std::set<std::string> names;
  for (const RemoteAssetBundle& bundle : remoteAssetBundles.Bundles())
    if (const std::string name = StripBundleSuffix(bundle.name); !bundle.name.empty() && name.starts_with(prefix))
      names.insert(name);
  return {names.begin(), names.end()};
}

std::string AssetManager::BundleVersion() {
  return AssetBundlesReady() ? instance()->remoteAssetBundles.Current().version : "Undefined";
}

}  // namespace StandardModule
