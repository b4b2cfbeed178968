// Packs the content bundles that content/bundles/bundles.json lists, and writes the manifest with their hashes and the
// catalogue from which the game loads them.
#include "engine/assets/Bundle.h"
#include "engine/base/File.h"
#include "engine/base/Json.h"
#include "tools/Tool.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

// Files come from the content folder, or else from the output of the other tools. Don't mix both in one folder: if it
// exists in the content folder, the bundle only gets the files from there.
struct Sources {
  fs::path content, generated;
  const fs::path& Of(const std::string& path) const { return fs::exists(content / path) ? content : generated; }
};

// Returns the paths of all files below an entry that is a folder, otherwise the entry itself.
std::vector<std::string> FilesOf(const fs::path& content, const std::string& entry) {
  if (!fs::is_directory(content / entry)) return {entry};
  std::vector<std::string> files;
  for (const auto& file : fs::recursive_directory_iterator(content / entry))
    if (file.is_regular_file() && !IsEditorsFile(file)) files.push_back(fs::relative(file, content).generic_string());
  std::sort(files.begin(), files.end());
  return files;
}

// The game finds an asset by its file name, without folder and extension. If two files of the same kind had the same
// name, it would only ever load the first.
std::string Pack(const Sources& sources, const Json& bundle) {
  std::vector<std::pair<BundleAsset, std::string>> assets;
  std::set<std::pair<std::string, std::string>> taken;  // name and kind
  for (const Json& entry : bundle.at("assets")) {
    const fs::path& content = sources.Of(entry);
    for (const std::string& path : FilesOf(content, entry)) {
      std::string data = ReadFileOrThrow(content / path);
      if (path.ends_with(".json")) ParseJson(data, path);  // invalid files have to fail here, not in the game
      const std::string name = fs::path(path).stem().string(), kind = Bundle::KindOf(path);
      if (!taken.emplace(name, kind).second)
        throw std::runtime_error(path + ": its bundle has another " + kind + " of this name");
      assets.push_back({{name, kind, path}, std::move(data)});
    }
  }
  // Without this asset, the game would keep using any older version of the bundle that contains it.
  const std::string requiredAsset = bundle.value("requiredAsset", "");
  if (!requiredAsset.empty() &&
      std::ranges::none_of(taken, [&](const auto& asset) { return asset.first == requiredAsset; }))
    throw std::runtime_error("bundles.json: no file of this bundle is called \"" + requiredAsset + "\"");
  return Bundle::Pack(bundle.at("name"), std::move(assets));
}

}  // namespace

void MakeContent(const fs::path& content, const fs::path& out) {
  const Json plan = ReadJson(content / "bundles/bundles.json");
  const std::string address = "file://{content}/bundles/", ending(Bundle::ending);  // the game replaces {content}
  int buildType = 0;                                                                // BuildType::Normal
  Json manifest = Json::object(), entries = Json::array(), embedded = Json::object();
  for (const Json& bundle : plan.at("bundles")) {
    CheckKeys({"name", "assets", "embedded", "requiredAsset", "version", "isOnDemand", "loadPriority", "variantURIs",
               "variantHashes"},
              bundle, "bundles.json: a bundle");
    const std::string name = bundle.at("name"), data = Pack({content, out}, bundle);
    WriteFile(out / "bundles" / (name + ending), data);
    manifest[name] = ContentHash::Of(data).Text();
    Json entry = bundle;  // without the keys that only this tool reads
    entry.erase("assets");
    entry.erase("embedded");
    entry["bundleUri"] = address + name + ending;
    entries.push_back(entry);
    // BuildType::TestedSeparate. With any other build type, the game ignores variants.
    if (bundle.contains("variantURIs")) buildType = 1;
    if (!bundle.value("embedded", false)) continue;
    embedded[name] = manifest[name];
    const fs::path file = fs::path("bundles") / (name + ending), link = out / "embedded_bundles" / (name + ending);
    fs::create_directories(link.parent_path());
    fs::remove(link);
    fs::create_symlink(".." / file, link);  // a link, so that the package contains the file only once
  }
  WriteFile(out / "embedded_bundles/manifest.json", embedded.dump(1));
  WriteFile(out / "bundles" / ("manifest" + ending),
            Bundle::Pack("manifest", {{{"AssetBundleManifest", "text", ""}, manifest.dump()}}));
  const Json list = {
      {"manifest", address + "manifest" + ending}, {"version", plan.at("version")}, {"bundles", entries}};
  WriteFile(
      out / "resources/AssetBundles.json",
      Json{{"BuildType", buildType}, {"AndroidBundles", list}, {"IOSBundles", list}, {"LinuxBundles", list}}.dump(1));
}
