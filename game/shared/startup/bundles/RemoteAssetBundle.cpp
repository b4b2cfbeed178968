#include "game/shared/startup/bundles/RemoteAssetBundle.h"

#include "engine/assets/Content.h"
#include "engine/assets/Resources.h"
#include "engine/base/Crypto.h"
#include "engine/base/File.h"
#include "engine/base/Format.h"
#include "engine/platform/Device.h"
#include "engine/platform/Preferences.h"

namespace {

constexpr std::string_view hashKey = "asset-hash-";

std::optional<RemoteAssetBundleData>& ForThisDevice(RemoteAssetBundleCatalog& catalog) {
  switch (Device::Profile().platform) {
    case Platform::Android:
      return catalog.AndroidBundles;
    case Platform::IOS:
      return catalog.IOSBundles;
    case Platform::Linux:
      break;
  }
  return catalog.LinuxBundles;
}

}  // namespace

RemoteAssetBundle::RemoteAssetBundle(std::string bundleName, std::string remoteBundleUri, std::string bundleVersion,
                                     const std::string& isBundleOnDemand, std::string bundleRequiredAsset)
    : name(std::move(bundleName)),
      bundleUri(std::move(remoteBundleUri)),
      requiredAsset(std::move(bundleRequiredAsset)),
      version(std::move(bundleVersion)),
      isOnDemand(ParseInteger(isBundleOnDemand).value_or(0) != 0) {}

// Stored on the device instead of in the save data, like the bundles themselves.
ContentHash RemoteAssetBundle::Hash() const {
  return ContentHash::Parse(Preferences::GetString(std::string(hashKey) + name));
}
void RemoteAssetBundle::SetHash(ContentHash hash) const {
  Preferences::SetString(std::string(hashKey) + name, hash.Text());
}

// The addresses in this catalogue point into the build's content folder, wherever that is installed.
std::string RemoteAssetBundleHandler::BuiltIn() {
  constexpr std::string_view placeholder = "{content}";  // as tools/bundles/main.cpp writes it
  std::string folder;                                    // escaped, because it may contain spaces
  for (const std::filesystem::path& name : Content::Folder().relative_path()) folder += "/" + EscapeUrl(name.string());
  std::string text = Resources::Text("AssetBundles").value_or("");
  for (size_t at = text.find(placeholder); at != std::string::npos; at = text.find(placeholder))
    text.replace(at, placeholder.size(), folder);
  return text;
}

void RemoteAssetBundleHandler::Parse(const std::string& text) {
  constexpr const char* name = "content catalogue";
  catalog = FromJsonOrThrow<RemoteAssetBundleCatalog>(ParseJson(text, name), name);
  if (Bundles().empty()) throw std::runtime_error("the content catalogue names nothing for this device");
}

RemoteAssetBundleData* RemoteAssetBundleHandler::GetCurrentBundleData() {
  if (!catalog) return nullptr;
  auto& data = ForThisDevice(*catalog);
  return data ? &*data : nullptr;
}

const RemoteAssetBundleData& RemoteAssetBundleHandler::Current() {
  static const RemoteAssetBundleData missing;
  const RemoteAssetBundleData* data = GetCurrentBundleData();
  return data ? *data : missing;
}

std::vector<RemoteAssetBundle>& RemoteAssetBundleHandler::Bundles() {
  RemoteAssetBundleData* data = GetCurrentBundleData();
  return data ? data->bundles : noBundles;
}

RemoteAssetBundle* RemoteAssetBundleHandler::Find(std::string_view name) {
  for (RemoteAssetBundle& bundle : Bundles())
    if (bundle.name == name) return &bundle;
  return nullptr;
}

bool RemoteAssetBundleHandler::IsBlank() { return Current().manifest.empty() || Bundles().empty(); }
