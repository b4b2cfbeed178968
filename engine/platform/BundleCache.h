#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/Bundle.h"
#include "engine/base/Task.h"
#include "engine/platform/WebRequest.h"

namespace engine {

// Stores downloaded bundles, which are files of packed game data, on disk by name and content hash. Only complete
// bundles are stored, and a damaged file is deleted when it is read.
class BundleCache {
 public:
  explicit BundleCache(std::filesystem::path folder) : folder(std::move(folder)) {}

  bool Has(const std::string& name, ContentHash hash) const;
  std::vector<ContentHash> Versions(const std::string& name) const;  // newest last
  std::shared_ptr<Bundle> Load(const std::string& name, ContentHash hash) const;
  bool Store(const std::string& name, ContentHash hash, std::string_view data) const;
  void DeleteOthers(const std::string& name, ContentHash keep) const;
  void Clear() const;

  // Bundles are read from all caches, but only written to the last one, which WriteTo() adds.
  static std::vector<BundleCache>& All();
  static BundleCache& Writing();
  static void WriteTo(std::filesystem::path folder);
  static bool IsCached(const std::string& name, ContentHash hash);

 private:
  std::filesystem::path FolderOf(const std::string& name) const;
  std::filesystem::path FileOf(const std::string& name, ContentHash hash) const;
  std::filesystem::path folder;
};

// Downloads a bundle. With a hash, it uses a cached bundle instead if there is one, caches what it downloads, and fails
// with a DataError if the download has a different hash. Call Done() until it returns true, because that call also
// advances the request.
class BundleRequest : public WebRequest {
 public:
  explicit BundleRequest(std::string url, std::string name = {}, ContentHash hash = {});

  void Send() override;
  void Abort() override;
  bool Done() const override;
  WebResult Result() const override;
  float Progress() const override;  // stays 1 while the bundle is unpacked
  int Code() const override;
  std::string Error() const override;
  std::shared_ptr<Bundle> Content() const;  // null if no bundle was received; throws if it is invalid

 private:
  bool Advance();
  void Unpack();
  const std::string name;
  const ContentHash hash;
  bool aborted = false, fromCache = false;
  Task<std::shared_ptr<Bundle>> unpacking;
};

}  // namespace engine
